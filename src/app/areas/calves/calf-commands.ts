/** What the app asks feeders about their calves, and what it changes there. */
import { readHistory } from '../../core/store/calf-reader';
import type { Device } from '../../core/store/device-records';
import type { ArchiveCalf, Calf, CalfHistory } from '../../core/store/records';
import { isRecent, whether } from '../../core/transport/arrivals';
import type { Command } from '../../core/transport/ask';
import { saysNoError, type FeederAddress, type ServerMessage } from '../../core/transport/protocol';
import {
  isRecord,
  listOf,
  numbered,
  recordOf,
  textOf,
  timeOf,
  type UnknownRecord,
} from '../../core/values';

/** Changes go to feeders of the first family only, which these fields name. */
export type CalfAddress = Pick<Calf, 'CALF_iso' | 'api' | 'feeder'>;

/** Names a calf to feeders of both families. */
export type AnyCalfAddress = Pick<
  Calf,
  'CALF_iso' | 'velmora' | 'api' | 'feeder' | 'vorda_api' | 'vorda_feeder'
>;

/** A save shows its wait, so it gives up sooner than other commands. Its feeder says how it went. */
const byFeeder = {
  timeout: 10_000,
  isDone: ({ answer }: ServerMessage) => answer === 'OK',
};

const to = ({ CALF_iso, api, feeder }: CalfAddress) => ({ CALF_iso, api, feeder });

/** Both families; what the calf lacks is left out. */
export const toAny = (calf: AnyCalfAddress) => {
  const { CALF_iso, api, vorda_api, feeder, vorda_feeder, velmora } = calf;
  return { api, vorda_api, CALF_iso: String(CALF_iso ?? ''), feeder, vorda_feeder, velmora };
};

export interface CalfValues {
  CALF_number?: number;
  CALF_age?: number;
  /** Counted from 0. */
  CALF_grp?: number;
}

export const setCalfValues = (calf: CalfAddress, data: CalfValues): Command => ({
  message: { cmd: 'SET_CALF_values', ...to(calf), data },
  ...byFeeder,
});

/** Without a tag the calf loses the one that it has. */
export const setCalfLom = (calf: CalfAddress, CALF_lom?: string): Command => ({
  message: { cmd: 'SET_CALF_lom', ...to(calf), data: CALF_lom ? { CALF_lom } : {} },
  ...byFeeder,
});

/** Lets the calf drink now, whatever it has had. */
export const setCalfStatus = (calf: CalfAddress): Command => ({
  message: { cmd: 'SET_CALF_status', ...to(calf), data: { mask: { CALF_STATUS_FORCE_RIGHT: 1 } } },
  ...byFeeder,
});

/** Takes the calf off its feeder, which then forgets it. */
export const deleteCalf = ({ CALF_iso, api, feeder }: CalfAddress): Command => ({
  message: { cmd: 'CALF_remove', api, feeder, data: { CALF_iso } },
  ...byFeeder,
});

/** Takes the calf off its feeder, which keeps its record. Not every feeder says how that went. */
export const cancelCalf = ({ CALF_iso, api, feeder }: CalfAddress): Command => ({
  message: { cmd: 'CALF_chancel', api, feeder, data: { CALF_iso } },
  ...byFeeder,
  isDone: saysNoError,
});

/** The visits of the last four days. The store takes them from the reply as well. */
export const getCalfHistory = (calf: Calf): Command<CalfHistory> => ({
  message: { cmd: 'GET_CALF_history', ...toAny(calf) },
  isDone: ({ cmd, data }) =>
    cmd === 'GET_CALF_history' && readHistory(recordOf(data)['history']) !== undefined,
  read: (data) => readHistory(recordOf(data)['history']) ?? {},
});

/** One day of a calf, by its age. Old feeders send numbers as text. */
export interface CalfDetailDay {
  age?: number | string;
  /** In ml. */
  amount?: number | string;
  cons_amount?: number | string;
  speed?: number | string;
  /** In kg; absent on days without a weighing. */
  weight?: number | string | null;
  time_start?: number | string;
  boff_start?: number | string;
}

/** The calf's whole life, day by day. */
export interface CalfDetail {
  days: Record<string, CalfDetailDay>;
  alarm?: unknown;
  stats?: unknown;
}

const readDetail = (data: unknown): CalfDetail => {
  const { days, alarm, stats } = recordOf(data);
  return { days: (numbered(days) ?? {}) as CalfDetail['days'], alarm, stats };
};

export const getCalfDetail = (calf: Calf): Command<CalfDetail> => ({
  message: { cmd: 'GET_CALF_detail', ...toAny(calf) },
  isDone: ({ data }) => isRecord(data),
  read: readDetail,
});

/** Which calves stand in the stations of a controller right now. */
export const getStations = ({ api, feeder }: FeederAddress): Command<Set<string>> => ({
  message: { cmd: 'GET_STATIONS', api, feeder },
  isDone: ({ data }) => numbered(data) !== undefined,
  read: readStations,
});

export const readStations = (data: unknown): Set<string> =>
  new Set(listOf(data).map((station) => String(recordOf(station)['CALF_iso'])));

export interface CalfNote {
  time: number;
  user: string;
  text: string;
}

export function readNotes(data: unknown): CalfNote[] {
  return listOf(data)
    .filter(isRecord)
    .map((note) => ({
      time: timeOf(note['time_start']) ?? 0,
      user: textOf(recordOf(note['user'])['user_name']) || '-',
      text: textOf(note['text']) ?? '',
    }));
}

export const getNotes = (calf: AnyCalfAddress): Command<CalfNote[]> => ({
  message: { cmd: 'GET_NOTES', ...toAny(calf) },
  read: readNotes,
  isDone: ({ cmd, data }) => cmd === 'GET_NOTES' && Array.isArray(data),
});

/** The list follows when the server tells of the note. */
export const setNote = (
  calf: AnyCalfAddress,
  user: { user_name: string; user_id?: number },
  text: string,
): Command => ({
  message: { cmd: 'SET_NOTE', ...toAny(calf), data: { user, text } },
  isDone: saysNoError,
  arrived: whether(getNotes(calf), (notes) =>
    notes.some((note) => note.text === text && isRecent(note.time)),
  ),
});

/** Sums over the calf's life; which of them are shown is a setting of the farm server. */
export const getSummary = (calf: AnyCalfAddress): Command<UnknownRecord> => ({
  message: { cmd: 'GET_CALF_summaries', ...toAny(calf) },
  read: (data) => recordOf(recordOf(data)[calf.CALF_iso ?? '']),
  isDone: ({ data }) => isRecord(recordOf(data)[calf.CALF_iso ?? '']),
});

export const archiveCalf = (calf: AnyCalfAddress): Command => ({
  message: { cmd: 'SET_ARCHIVE_CALF', ...toAny(calf) },
  isDone: ({ message }) => message === 'OK',
});

/** What a feeder kept of a calf that has left it. */
export interface ArchiveCalfDetail {
  days?: unknown;
  health?: unknown;
  notes?: unknown;
}

/** All calves that have left the feeders of one controller. The store takes them from the reply. */
export function getArchiveCalves({ type, device_mac, feeder = {}, velmora }: Device): Command {
  const [first = device_mac] = Object.keys(feeder);
  const address =
    type === 'VORDA'
      ? { vorda_api: device_mac, vorda_feeder: first }
      : { api: device_mac, feeder: first };
  return {
    message: { cmd: 'GET_ARCHIVE_CALVES', ...address, velmora },
    // One that has none may leave them out.
    isDone: (reply) =>
      reply.data === undefined ? saysNoError(reply) : numbered(reply.data) !== undefined,
  };
}

/** What the feeder kept of one calf: its days, health checks and notes. */
export const getArchiveCalfDetail = (calf: ArchiveCalf): Command<ArchiveCalfDetail> => {
  const { api, vorda_api, feeder, vorda_feeder, calf_archiv_filename, velmora } = calf;
  const address = { api, vorda_api, feeder, vorda_feeder, calf_archiv_filename, velmora };
  return {
    message: { cmd: 'GET_ARCHIVE_CALF_detail', ...address },
    read: recordOf,
    isDone: ({ data }) => isRecord(data),
  };
};
