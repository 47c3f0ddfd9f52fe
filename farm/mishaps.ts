/**
 * What a test can let happen to single commands, so that it sees how the app takes a machine that
 * refuses in the middle, is slow, or answers in another order.
 */
import { recordOf } from './wire.ts';
import type { Message } from './wire.ts';

export interface Mishap {
  /** Name of the command. */
  cmd: string;
  /** Befalls only the commands with these fields, in the message or in its data: one calf, one feeder. */
  only?: Message;
  /** Befalls only the nth of them, from 1, counted since the mishap was set. */
  nth?: number;
  /** It is not done, and the reply says so: in the words of the machine, or with these fields. */
  refuse?: true | Message;
  /** Nobody answers, and nothing is done. */
  drop?: true;
  /** Milliseconds before it is done and answered. Whatever comes later may overtake it. */
  delay?: number;
  /** It is done and answered only after the next command of this name has been. */
  after?: string;
}

const fields = new Set(['cmd', 'only', 'nth', 'refuse', 'drop', 'delay', 'after']);

/** Says why nobody could play this mishap, or nothing if somebody can. */
export function faultOf(mishap: unknown): string | undefined {
  const { cmd, ...rest } = recordOf(mishap);
  if (typeof cmd !== 'string') return 'A mishap names its command as "cmd".';
  const unknown = Object.keys(rest).find((field) => !fields.has(field));
  return unknown && `A mishap has no field "${unknown}".`;
}

const counts = new WeakMap<Mishap, number>();

const concerns = ({ cmd, only = {} }: Mishap, command: Message): boolean =>
  cmd === command['cmd'] &&
  Object.entries(only).every(
    ([field, value]) =>
      String(command[field] ?? recordOf(command['data'])[field]) === String(value),
  );

/** The first mishap that befalls this command. Asked once for each, as it counts. */
export function mishapOf(mishaps: readonly Mishap[], command: Message): Mishap | undefined {
  let found: Mishap | undefined;
  for (const mishap of mishaps) {
    if (!concerns(mishap, command)) continue;
    const count = (counts.get(mishap) ?? 0) + 1;
    counts.set(mishap, count);
    if (mishap.nth === undefined || mishap.nth === count) found ??= mishap;
  }
  return found;
}
