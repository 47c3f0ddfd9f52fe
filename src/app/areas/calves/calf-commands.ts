/** What the app asks a feeder about a single calf, and what it changes there. */
import type { Command } from '../../core/transport/ask';
import type { FeederAddress } from '../../core/transport/protocol';
import { readHistory } from '../../core/store/calf-reader';
import type { Calf, CalfHistory } from '../../core/store/records';
import { isRecord, recordOf } from '../../core/values';

/** Changes go to feeders of the first family only, which these fields name. */
export type CalfAddress = Pick<Calf, 'CALF_iso' | 'api' | 'feeder'>;

/** Names a calf to feeders of both families. */
export type AnyCalfAddress = Pick<
  Calf,
  'CALF_iso' | 'velmora' | 'api' | 'feeder' | 'vorda_api' | 'vorda_feeder'
>;

/** A save shows its wait, so it gives up sooner than other commands. */
const timeout = 10_000;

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
  timeout,
});

/** Without a tag the calf loses the one that it has. */
export const setCalfLom = (calf: CalfAddress, CALF_lom?: string): Command => ({
  message: { cmd: 'SET_CALF_lom', ...to(calf), data: CALF_lom ? { CALF_lom } : {} },
  timeout,
});

/** Lets the calf drink now, whatever it has had. */
export const setCalfStatus = (calf: CalfAddress): Command => ({
  message: { cmd: 'SET_CALF_status', ...to(calf), data: { mask: { CALF_STATUS_FORCE_RIGHT: 1 } } },
  timeout,
});

/** Takes the calf off its feeder, which then forgets it. */
export const deleteCalf = ({ CALF_iso, api, feeder }: CalfAddress): Command => ({
  message: { cmd: 'CALF_remove', api, feeder, data: { CALF_iso } },
  timeout,
});

/** Takes the calf off its feeder, which keeps its record. Not every feeder says how that went. */
export const cancelCalf = ({ CALF_iso, api, feeder }: CalfAddress): Command => ({
  message: { cmd: 'CALF_chancel', api, feeder, data: { CALF_iso } },
  isDone: ({ answer }) => answer === undefined || answer === 'OK' || answer === 'SUCCESS',
  timeout,
});

/** The settings of a feeder's controller, each named `api_config_…`. */
export const getApiConfig = ({
  api,
  feeder,
  velmora,
}: FeederAddress): Command<Record<string, unknown>> => ({
  message: { cmd: 'GET_API_config', api, feeder, velmora },
  isDone: ({ data }) => isRecord(data),
  read: recordOf,
  timeout: 15_000,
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
  return { days: recordOf(days) as CalfDetail['days'], alarm, stats };
};

export const getCalfDetail = (calf: Calf): Command<CalfDetail> => ({
  message: { cmd: 'GET_CALF_detail', ...toAny(calf) },
  isDone: ({ data }) => isRecord(data),
  read: readDetail,
});

/** Which calves stand in the stations of a controller right now. */
export const getStations = ({ api, feeder }: FeederAddress): Command<Set<string>> => ({
  message: { cmd: 'GET_STATIONS', api, feeder },
  isDone: ({ data }) => isStations(data),
  read: readStations,
});

/** A list, or a record by the station's number. */
export const isStations = (data: unknown): data is object =>
  data !== null && typeof data === 'object';

export function readStations(data: unknown): Set<string> {
  const stations = isStations(data) ? (Object.values(data) as unknown[]) : [];
  return new Set(stations.map((station) => String(recordOf(station)['CALF_iso'])));
}
