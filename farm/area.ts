/**
 * What an area of the farm is: the commands that it answers, what it remembers, and what happens in
 * it by itself. An area stands in one file of its own in `areas/` and has a row in `commands.ts`.
 */
import type { User } from './areas/accounts.ts';
import type { Barn } from './barn.ts';
import type { Clock } from './clock.ts';
import type { Connection } from './connection.ts';
import type { Message } from './wire.ts';

/** A command of a user who is logged in, and the farm that he looks at. */
export interface Request {
  barn: Barn;
  command: Message;
  user: User;
  connection: Connection;
}

/** Gives the fields of the reply; nothing when no machine answers. */
export type Answer = (request: Request) => Message | undefined;
export type Commands = Record<string, Answer>;

export interface Area {
  /** In several tables where they are for different users: see `managed` in `rights.ts`. */
  commands: readonly Commands[];
  /** Tells what has happened since that moment, and changes what it has changed. */
  live?(barn: Barn, before: Clock): void;
}

/**
 * What an area remembers of each farm: `const notesOf = stateOf((barn) => …)`. It is made when
 * somebody first looks, so it may look at what other areas remember. Whatever depends on the time
 * starts from `barn.began`, so that it does not matter when that was.
 */
export function stateOf<State>(begin: (barn: Barn) => State): (barn: Barn) => State {
  const states = new WeakMap<Barn, { state: State }>();
  return (barn) => {
    const known = states.get(barn) ?? { state: begin(barn) };
    states.set(barn, known);
    return known.state;
  };
}
