/** What the app asks of the farm's calendar, and the notes that it adds there. */
import {
  saysNoError,
  type CommandMessage,
  type ServerMessage,
} from '../../core/transport/protocol';
import { whether } from '../../core/transport/arrivals';
import type { Command } from '../../core/transport/ask';
import { isRecord, isSet, listOf, recordOf, textOf, timeOf } from '../../core/values';
import { idOf } from '../boxes/box-records';
import { readProcessDetail, type ProcessDetail } from '../taxis/process-detail';

export const processTypes = [
  'PVN_CLEANING_PROCESS',
  'PVN_COOLING_PROCESS',
  'PVN_FEEDING_PROCESS',
  'PVN_HEATING_PROCESS',
  'PVN_PASTEURIZATION_PROCESS',
] as const;
export type CalendarProcess = (typeof processTypes)[number];
/** What taxis did, and what users have noted. */
export type CalendarType = CalendarProcess | 'NOTIFICATION';

const states = ['STANDARD', 'ARCHIVED', 'ALARM'] as const;

/** Times are Unix seconds. */
export interface CalendarEvent {
  unique_identifier: string;
  /** Nothing where the app does not know it: such an entry is never shown. */
  type?: CalendarType;
  /** "ALARM": something went wrong. "ARCHIVED": its machine may have left the farm. */
  state?: (typeof states)[number];
  start_timestamp: number;
  end_timestamp?: number;
  text?: string;
  device_mac?: string;
  /** The request that fetches all that is known of it. */
  detail_data?: CommandMessage;
  /** Of a note. */
  calendar_note_id?: number | string;
}

/** From the midnight that begins the first day to the one that ends the last, in Unix seconds. */
export interface CalendarWindow {
  start_timestamp: number;
  end_timestamp: number;
}

/** Entries as one server has told them. */
export interface CalendarNews {
  events: readonly CalendarEvent[];
  /** The machine that the whole message is about. */
  device_mac?: string;
  /** Of an answer: the days that were asked for. */
  window?: CalendarWindow;
  /** The cloud has told them, which keeps the notes and nothing else. */
  isOfNotes?: boolean;
}

/** Whoever has told an entry is asked for its details. */
const routingFields = [
  'velmora',
  'api',
  'vorda_api',
  'feeder',
  'vorda_feeder',
  'pvn4_taxi_id',
  'device_mac',
] as const;

function readEvent(value: unknown, envelope: ServerMessage): CalendarEvent | undefined {
  const record = recordOf(value);
  const { type, state, detail_data } = record;
  const id = idOf(record['unique_identifier']);
  const start_timestamp = timeOf(record['start_timestamp']);
  // Without its time nobody knows on which day it stands.
  if (id === undefined || start_timestamp === undefined) return undefined;
  const types: readonly CalendarType[] = [...processTypes, 'NOTIFICATION'];
  const event: CalendarEvent = { unique_identifier: String(id), start_timestamp };
  // A message about a known entry may name only what has changed.
  if ('type' in record) event.type = types.find((known) => known === type);
  if ('state' in record) event.state = states.find((known) => known === state);
  if ('device_mac' in record) event.device_mac = textOf(record['device_mac']);
  if ('end_timestamp' in record) event.end_timestamp = timeOf(record['end_timestamp']);
  if ('text' in record) event.text = textOf(record['text']);
  const detail = isRecord(detail_data) ? detailRequest(detail_data, envelope) : undefined;
  if (detail) event.detail_data = detail;
  const note = idOf(recordOf(recordOf(detail_data)['data'])['calendar_note_id']);
  if (note !== undefined) event.calendar_note_id = note;
  return event;
}

/** Only what asks: a server cannot make the app change something with its user's rights. */
function detailRequest(
  detail: Record<string, unknown>,
  envelope: ServerMessage,
): CommandMessage | undefined {
  const cmd = textOf(detail['cmd']);
  if (!cmd?.startsWith('GET_')) return undefined;
  const request: CommandMessage = { ...detail, cmd };
  for (const field of routingFields) {
    const value = textOf((envelope as Record<string, unknown>)[field]);
    if (value === undefined) delete request[field];
    else request[field] = value;
  }
  return request;
}

export function readCalendar(message: ServerMessage, window?: CalendarWindow): CalendarNews {
  return {
    events: listOf(message.data).flatMap((value) => readEvent(value, message) ?? []),
    device_mac: textOf((message as Record<string, unknown>)['device_mac']),
    window,
    isOfNotes: message.cmd === 'GET_calendar_velnet',
  };
}

const asked = (cmd: string, window: CalendarWindow, velmora?: string): Command<CalendarNews> => ({
  message: { cmd, data: window, ...(velmora && { velmora }) },
  read: (_, reply) => readCalendar(reply, window),
  isDone: (reply) => saysNoError(reply) && Array.isArray(reply.data),
});

/** Of one farm server. On the farm's own network there is only one, which nobody names. */
export const getCalendar = (window: CalendarWindow, velmora?: string) =>
  asked('GET_calendar', window, velmora);

/** Of the cloud, which keeps the notes. */
export const getCalendarVelnet = (window: CalendarWindow) => asked('GET_calendar_velnet', window);

/**
 * All that is known of a piece of work; nothing where the entry does not say how to ask. The demo has one
 * of each kind, and moves it to the time of the entry.
 */
export function getProcessDetail(
  { detail_data, start_timestamp }: CalendarEvent,
  isDemo: boolean,
): Command<ProcessDetail> | undefined {
  if (!detail_data) return undefined;
  const data = { ...recordOf(detail_data.data), start_timestamp };
  return {
    message: isDemo ? { ...detail_data, data } : detail_data,
    read: readProcessDetail,
    isDone: (reply) => saysNoError(reply) && isRecord(reply.data),
  };
}

export interface CalendarDevice {
  device_mac: string;
  device_name: string;
  /** False where its entries are hidden until a user ticks it. */
  active?: boolean;
}

/** The machines whose work can stand in the calendar. */
export const getCalendarDevices = (): Command<CalendarDevice[]> => ({
  message: { cmd: 'GET_calendar_devices' },
  isDone: ({ data }) => isRecord(data),
  read: (data) => readDevices(data) ?? [],
});

export function readDevices(data: unknown): CalendarDevice[] | undefined {
  const { devices } = recordOf(data);
  if (!devices) return undefined;
  return listOf(devices).flatMap((value) => {
    const { type, device_mac, device_name, active = true } = recordOf(value);
    const mac = textOf(device_mac);
    const isKnown = ['PVN4', 'VORDA', 'API', 'PJ'].includes(textOf(type) ?? '');
    return mac && (isKnown || mac === cloudDevice)
      ? { device_mac: mac, device_name: textOf(device_name) || mac, active: isSet(active) }
      : [];
  });
}

/** What the cloud keeps goes by this name in place of a machine's. */
export const cloudDevice = 'Velnet';

export const setCalendarNote = (timestamp: number, note: string): Command => ({
  message: { cmd: 'SET_calendar_note', data: { timestamp, note } },
  isDone: saysNoError,
  arrived: whether(
    getCalendarVelnet({ start_timestamp: timestamp, end_timestamp: timestamp + 1 }),
    ({ events }) => events.some(({ text }) => text === note),
  ),
});

/** Nothing where the entry names no note. */
export function deleteCalendarNote(event: CalendarEvent): Command | undefined {
  const { start_timestamp, end_timestamp, calendar_note_id } = event;
  if (!calendar_note_id) return undefined;
  const data = { calendar_note_id, start_timestamp, end_timestamp };
  return { message: { cmd: 'DELETE_calendar_note', data }, isDone: saysNoError };
}
