/** What calves drank together on one day, as feeders and the farm server sum it up. */
import { numbered, numberOf, recordOf } from '../../core/values';

const fields = [
  'CALVES',
  /** Amounts in ml, powder in g. */
  ...(['DAY_CONSUMED', 'DAY_AMOUNT', 'MAT_1', 'MAT_3', 'milk'] as const),
  /** ml a minute. */
  'DAY_SPEED',
  /** Visits broken off: feeders count them in one of two fields, by their version. */
  ...(['DAY_VISIT_BRK', 'DAY_VISIT_2', 'DAY_VISIT_TOTAL'] as const),
  'ALARM_CALVES',
  /** In the farm's own units already. */
  ...(['WEIGHT_avg', 'DWG_avg'] as const),
] as const;

export type DayField = (typeof fields)[number];
export type DayStatistics = Partial<Record<DayField, number>>;
/** By how many days ago it was. */
export type DayMap = Readonly<Record<number, DayStatistics>>;

/** Today and the five days before. */
export const shownDays = 6;

function readDay(value: unknown): DayStatistics {
  const day = recordOf(value);
  return Object.fromEntries(
    fields.flatMap((field) => {
      const number = numberOf(day[field] ?? day[`MIXTURE_${field}`]);
      return number === undefined ? [] : [[field, number]];
    }),
  );
}

export function readDays(value: unknown): DayMap {
  const days = Object.entries(numbered(value) ?? {}).filter(([day]) => Number(day) < shownDays);
  return Object.fromEntries(days.map(([day, statistics]) => [day, readDay(statistics)]));
}

/** What was told some days ago, by how many days ago each of its days is now. */
export const movedBy = <Day>(days: number, told: Readonly<Record<number, Day>>) =>
  Object.fromEntries(Object.entries(told).map(([day, one]) => [Number(day) + days, one]));

/** Of a feeding group, a pen or a station, by its number. */
export type DayMaps = readonly (readonly [id: string, days: DayMap])[];

export interface ControllerStatistics {
  total: DayMap;
  by_group: DayMaps;
  by_pen: DayMaps;
  by_station: DayMaps;
}

/** `daysAgo`: when they were told. */
export function readStatistics(data: unknown, daysAgo = 0): ControllerStatistics {
  const { total, by_group, by_pen, by_station } = recordOf(data);
  const read = (value: unknown) => movedBy(daysAgo, readDays(value));
  const maps = (value: unknown) =>
    Object.entries(numbered(value) ?? {}).map(([id, days]) => [id, read(days)] as const);
  return {
    total: read(total),
    by_group: maps(by_group),
    by_pen: maps(by_pen),
    by_station: maps(by_station),
  };
}
