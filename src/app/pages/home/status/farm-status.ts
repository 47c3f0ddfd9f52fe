/** What the start page tells of the feeders: who needs somebody, why, and how old that is. */
import type {
  Feeder,
  FeederProblem,
  StatusCode,
  SystemStatusRow,
  SystemStatusSummary,
} from '../../../core/store/device-records';

/** One thing that is wrong, or one part of a feeder that names no problems. */
export interface PartStatus {
  source: string;
  /** Number or name of the unit. */
  unit: string;
  level: number;
  /** What the machine calls its problem and its picture. */
  label?: string;
  icon?: string;
}

export interface FeederStatus {
  mac: string;
  family: 'dv_' | 'vorda_';
  number: string;
  /** 1 normal operation, 5 feeds no calf; 0 when the feeder has reported none. */
  level: number;
  /** Unix seconds of the feeder's last word, once that is old; 0 when it is not known. */
  asOf?: number;
  /** The feeder itself does not answer, while the farm does. */
  isSilent: boolean;
  parts: readonly PartStatus[];
}

export interface FarmStatus {
  level: number;
  asOf?: number;
  /** Those that need somebody, the most urgent first. */
  feeders: readonly FeederStatus[];
}

/**
 * While the app is offline (`isCurrent` false) all feeders are silent. That makes what is shown old
 * once the interruption lasts (`isOld`), and lists nobody who was not listed before.
 */
export function farmStatus(
  summary: SystemStatusSummary,
  feeders: readonly Feeder[],
  { isCurrent, isOld }: { isCurrent: boolean; isOld: boolean },
): FarmStatus {
  const rows = new Map(summary.by_device.map((row) => [row.feeder_mac, row]));
  const all = feeders
    // The other family is not asked, but what it reports by itself counts in the farm's level.
    .filter(({ api, feeder_mac }) => api || rows.has(feeder_mac))
    .map((feeder): FeederStatus => {
      const row = rows.get(feeder.feeder_mac);
      const isOffline = feeder.state !== 'ONLINE';
      return {
        mac: feeder.feeder_mac,
        family: feeder.vorda_api ? 'vorda_' : 'dv_',
        number: String(feeder.KRV_number ?? ''),
        level: row?.feeder_status.status ?? 0,
        asOf: isOffline && (isCurrent || isOld) ? (feeder.last_seen ?? 0) : undefined,
        isSilent: isOffline && isCurrent,
        parts: row ? partsOf(row) : [],
      };
    });
  const listed = all.filter(({ level, isSilent }) => level > 1 || isSilent);
  const level = summary.maximum_system_status;
  return {
    level,
    asOf: lastWordOf(all.filter((feeder) => feeder.level === level)),
    feeders: listed.sort((a, b) => urgency(b) - urgency(a)),
  };
}

/** A feeder that says nothing may feed nobody. */
function urgency({ level, isSilent }: FeederStatus): number {
  return isSilent ? Math.max(level, 4) : level;
}

/** Nothing while one of them still reports. */
function lastWordOf(feeders: readonly FeederStatus[]): number | undefined {
  const words = feeders.map(({ asOf }) => asOf);
  if (words.length === 0 || words.includes(undefined)) return undefined;
  return Math.max(...words.map((word) => word ?? 0));
}

/**
 * The newest feeders name what is wrong. Of older ones every part is listed, whatever its level, and the
 * feeder itself where something is wrong with it.
 */
function partsOf(row: SystemStatusRow): PartStatus[] {
  if (row.problems) return row.problems.map(partWithProblem);
  const parts = (source: string, codes: readonly StatusCode[] = []) =>
    codes.map(({ id, status }) => ({ source, unit: String(id).trim(), level: status }));
  return [
    ...parts('MIXER', row.mixer_status),
    ...parts('STATION', row.station_status),
    ...parts('MILKJUG', row.milkjug_status && [row.milkjug_status]),
    ...parts('FEEDER', row.own_status && row.own_status.status > 1 ? [row.own_status] : []),
  ];
}

function partWithProblem(problem: FeederProblem): PartStatus {
  const { source, identifier, station_label, status, label, icon } = problem;
  const name = source.endsWith('STATION') ? station_label || identifier : identifier;
  return { source, unit: String(name ?? ''), level: status, label, icon };
}
