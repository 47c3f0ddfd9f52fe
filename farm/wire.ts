/** Messages as they stand on the wire, and readers for what an app sent. */
import { strToU8, zlibSync } from 'fflate';

export type Message = Record<string, unknown>;

export function recordOf(value: unknown): Message {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Message)
    : {};
}

export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Numbers often arrive as text. */
export const intOf = (value: unknown): number => Number.parseInt(String(value), 10) || 0;

/** Fields that say which machine, calf or station a command is for; the reply carries them too. */
const addressFields = [
  'velmora',
  'api',
  'feeder',
  'vorda_api',
  'vorda_feeder',
  'CALF_iso',
  'STATION',
  'GROUP_nr',
  'pj',
  'pvn4_taxi_id',
  'lumora_id',
];

export function replyTo(command: Message, answer: Message): Message {
  const reply: Message = { cmd: command['cmd'] };
  for (const field of ['token', ...addressFields]) {
    if (command[field] !== undefined) reply[field] = command[field];
  }
  return { ...reply, ...answer };
}

/** Big data travel as the base64 text of their packed JSON text. */
export const pack = (data: unknown): string =>
  Buffer.from(zlibSync(strToU8(JSON.stringify(data)), { level: 1 })).toString('base64');
