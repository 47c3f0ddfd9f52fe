/** Messages as they stand on the wire, and readers for what an app sent. */
import { strToU8, zlibSync } from 'fflate';

export type Message = Record<string, unknown>;

export function recordOf(value: unknown): Message {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Message)
    : {};
}

export const sentText = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Numbers often arrive as text. */
export const sentInt = (value: unknown): number => Number.parseInt(String(value), 10) || 0;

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

/** The machines that a message names, from the feeder up to its server. */
export const machinesOf = ({ feeder, vorda_feeder, api, vorda_api, ...rest }: Message): string[] =>
  [feeder, vorda_feeder, api, vorda_api, rest['pj'], rest['pvn4_taxi_id'], rest['velmora']]
    .map(sentText)
    .filter(Boolean);

/** The server does it by itself: the machine that it names may be gone for good. */
export const isAboutMachine = ({ cmd }: Message): boolean => cmd === 'REMOVE_DEVICE';

/** How the peer says no when a command has no word of its own for it. */
export function refusalOf(command: Message): Message {
  if (sentText(command['cmd']).startsWith('SOP_')) return { http_status_code: 403 };
  if (command['pj'] !== undefined) return { mqtt_return: 1 };
  const isForFeeder = command['api'] !== undefined || command['vorda_api'] !== undefined;
  if (!isForFeeder || isAboutMachine(command)) {
    return { message: 'ERROR', answer: 'ERROR' };
  }
  // A feeder answers every change under one name.
  const isChange = !sentText(command['cmd']).startsWith('GET_');
  return { type: 'answer', ...(isChange && { cmd: 'ACKNOWLEDGE' }), answer: 'ERROR' };
}

/** Big data travel as the base64 text of their packed JSON text. */
export const pack = (data: unknown): string =>
  Buffer.from(zlibSync(strToU8(JSON.stringify(data)), { level: 1 })).toString('base64');
