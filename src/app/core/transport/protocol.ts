/** The envelope of every message between the app and the farm server or the cloud relay. */
import { isRecord, isSet, type UnknownRecord } from '../values';

/** A feeder is named by its controller and its own MAC, in the fields of its family. */
export interface FeederAddress {
  /** Id of the on-farm server that serves the feeder. */
  velmora?: string;
  api?: string;
  feeder?: string;
  vorda_api?: string;
  vorda_feeder?: string;
}

/** What the app sends: one JSON object per frame. Commands may carry fields of their own. */
export interface CommandMessage extends FeederAddress {
  cmd: string;
  /** Echoed by the server in its reply; absent on messages that nobody waits for. */
  token?: string;
  data?: unknown;
  /** Changes name it as text. */
  STATION?: number | string;
  CALF_iso?: string;
  GROUP_nr?: number;
  /** The scale addressed: its MAC, or "CLOUD". */
  pj?: string;
  pvn4_taxi_id?: string;
  lumora_id?: string;
  /** What a file is made of, and which one. */
  export_device?: FeederAddress & { pj?: string; export_type?: string };
  farm_id?: number | string;
  [field: string]: unknown;
}

/** What arrives. `data` stays unknown until the file that owns the command has read it. */
export interface ServerMessage extends FeederAddress {
  /** The command answered, or the name of a broadcast; many events travel here too. */
  cmd?: string;
  event_type?: string;
  token?: string;
  /** Result word of a reply; which of the two a command uses is its own. */
  message?: string;
  answer?: string;
  /** What a server behind the farm server has answered it, when that failed. */
  http_status_code?: unknown;
  data?: unknown;
  /** Set by the relay; echoed in the confirmation. */
  response_farm?: unknown;
  STATION?: number | string;
  CALF_iso?: string;
  GROUP_nr?: number | string;
  KRV_number?: number | string;
  api_mac?: string;
  pvn4_taxi_id?: string;
  /** Whose file the state of an export is about. */
  export_device?: unknown;
  /** The statistics are those of several controllers together. */
  all?: unknown;
  pj?: string;
  /** What a scale says of its answer: 0 is done, 1 asks to try again. */
  mqtt_return?: unknown;
  /** The data are packed: as the farm server marks them, and as the relay does. */
  zip?: boolean;
  packed?: string;
  /** What the answers to a login and to the choice of a farm carry beside their data. */
  privacy_agreement?: unknown;
  products?: unknown;
  user_access?: unknown;
  user_name?: unknown;
}

/** It changes nothing, and can be sent as often as one likes. */
export const isQuestion = ({ cmd }: CommandMessage): boolean => /^(GET_|SOP_GET)/.test(cmd);

/** The result words with which most commands say that they did what was asked. */
export function saysDone({ message, answer }: ServerMessage): boolean {
  return message === 'SUCCESS' || answer === 'OK' || answer === 'SUCCESS';
}

/**
 * For commands of which a reply tells enough. Many name no result word, or repeat the command in its
 * place; any other word is a refusal.
 */
export function saysNoError({ cmd, message, answer }: ServerMessage): boolean {
  const words = [message, answer].filter(Boolean);
  return words.every((word) => word === 'SUCCESS' || word === 'OK' || word === cmd);
}

/** For lists: a server that has nothing to list may leave the empty one out. */
export const bringsList = (reply: ServerMessage): boolean =>
  isSet(reply.data) || saysNoError(reply);

/** With which a reply refuses. The status of a server behind it says more than its own "ERROR". */
export function refusalWord({ http_status_code, message, answer }: ServerMessage): string {
  const status = String(http_status_code);
  if (['404', '503'].includes(status)) return status;
  // The farm server may have done its part, and the machine not.
  return (message === 'SUCCESS' ? answer : (message ?? answer)) ?? '';
}

export type ResponseState = 'SUCCESS' | 'TIMEOUT' | 'OFFLINE' | 'ABORTED';

/**
 * Called once per request: with the reply and "SUCCESS" whatever the reply says, without a reply
 * when none came in time ("TIMEOUT"), the app was not logged in long enough ("OFFLINE"), or its user or
 * farm was left meanwhile ("ABORTED").
 */
export type ResponseCallback = (reply: ServerMessage | undefined, state: ResponseState) => void;

/** "L" (farm network), "N" (cloud) or "O" (offline buffer) and a counter. */
export type Token = string;

/** Commands that wait in storage until the server has answered them. */
export interface OfflineBuffer {
  /** The last number given. */
  token: number;
  buffer: Record<Token, CommandMessage>;
}

export type ConnectionType = 'NONE' | 'CLOUD' | 'LOCAL' | 'DEMO';
export type ServerState = 'CLOSED' | 'IDLE' | 'CONNECTED';

/** Fields that the app reads as text, and those that the server also writes as numbers. */
const texts = [
  'cmd',
  'event_type',
  'token',
  'message',
  'answer',
  'velmora',
  'pvn4_taxi_id',
  'api',
  'feeder',
  'vorda_api',
  'vorda_feeder',
  'CALF_iso',
  'api_mac',
  'pj',
] satisfies (keyof ServerMessage)[];
const textsOrNumbers = ['STATION', 'GROUP_nr', 'KRV_number'] satisfies (keyof ServerMessage)[];

/** Fields of a wrong type are left out; a text that is no JSON object has no fields. */
export function readServerMessage(text: string): ServerMessage {
  let message: unknown;
  try {
    message = JSON.parse(text);
  } catch {
    return {};
  }
  if (!isRecord(message)) return {};
  // Ear-tag codes are digits, and some feeders send them as a number. Calves are kept by text.
  if (typeof message['CALF_iso'] === 'number') message['CALF_iso'] = String(message['CALF_iso']);
  for (const field of texts) keepIf(message, field, typeof message[field] === 'string');
  for (const field of textsOrNumbers) {
    keepIf(message, field, ['string', 'number'].includes(typeof message[field]));
  }
  return message;
}

function keepIf(message: UnknownRecord, field: string, wellTyped: boolean): void {
  if (!wellTyped && message[field] !== undefined) delete message[field];
}
