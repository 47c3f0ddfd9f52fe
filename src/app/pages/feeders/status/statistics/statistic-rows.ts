/** The rows of a table of statistics: which there are, and what each says of a day. */
import type { LabelKey } from '../../../../core/format/label-keys';
import {
  shownDays,
  type DayMap,
  type DayStatistics,
} from '../../../../areas/feeders/day-statistics';

/** In the order of the table, each with its title; two of them hold two counts. */
export const statisticLabels = {
  STATUS_consumed: ['STATUS_consumed'],
  NAV_HELP_status_amount_speed_perc_corr: ['NAV_HELP_status_amount_speed_perc_corr'],
  NAV_HELP_status_amount_act: ['NAV_HELP_status_amount_act'],
  NAV_HELP_status_amount_est: ['NAV_HELP_status_amount_est'],
  NAV_HELP_status_amount_mat: ['NAV_HELP_status_amount_mat'],
  NAV_HELP_status_amount_mat2: ['mat_extern_sum'],
  NAV_HELP_status_amount_milk: ['NAV_HELP_status_amount_milk'],
  consumption_speed: ['consumption_speed'],
  count_visits: ['count_visits', 'visits'],
  count_visits_per_calf: ['count_visits_per_calf', 'visits'],
  NAV_HELP_status_amount_alarms: ['NAV_HELP_status_amount_alarms'],
  weight: ['weight'],
  weight_dwg: ['STATUS_weight_dwg'],
} satisfies Record<string, readonly LabelKey[]>;

export type StatisticName = keyof typeof statisticLabels;
const names = Object.keys(statisticLabels) as StatisticName[];

/** Text where two counts stand together, or where a figure cannot be told. */
export type StatisticValue = number | string | undefined;
export type DayValues = Partial<Record<StatisticName, StatisticValue>>;

export interface StatisticRow {
  name: StatisticName;
  /** One for each day, today first; none where the feeder says nothing at all. */
  items: readonly StatisticValue[];
}

export const noDay = '–';
export const noValue = '-';

const round1 = (value: number) => Math.round(value * 10) / 10;
const finite = (value: number, otherwise: string) => (Number.isFinite(value) ? value : otherwise);

/** Aborted visits with one decimal, and all visits. */
export function getVisitsPerCalf(aborted = NaN, calves = NaN, visits = NaN): string {
  const orNone = (value: number) => (Number.isFinite(value) ? value : 0);
  return `${orNone(round1(aborted / calves))} / ${orNone(Math.round(visits / calves))}`;
}

/** Which field counts the visits that were broken off. */
export type AbortedVisits = 'DAY_VISIT_BRK' | 'DAY_VISIT_2';

export function valuesOf(day: DayStatistics, aborted: AbortedVisits): DayValues {
  const { CALVES = 0, DAY_CONSUMED, DAY_AMOUNT, DAY_SPEED, DAY_VISIT_TOTAL = 0 } = day;
  const share = DAY_CONSUMED && DAY_AMOUNT ? Math.round((DAY_CONSUMED / DAY_AMOUNT) * 100) : noDay;
  const perCalf = (amount = NaN) => finite(round1(amount / CALVES), noValue);
  const broken = day[aborted] ?? 0;
  return {
    STATUS_consumed: finite(round1(DAY_CONSUMED ?? NaN), noValue),
    NAV_HELP_status_amount_speed_perc_corr: share,
    NAV_HELP_status_amount_act: perCalf(DAY_CONSUMED),
    NAV_HELP_status_amount_est: perCalf(DAY_AMOUNT),
    NAV_HELP_status_amount_mat: day.MAT_1 ?? noValue,
    NAV_HELP_status_amount_mat2: day.MAT_3 ?? noValue,
    NAV_HELP_status_amount_milk: day.milk ?? noValue,
    consumption_speed: finite(round1(DAY_SPEED ?? NaN), noValue),
    count_visits: `${Math.round(broken)} / ${Math.round(DAY_VISIT_TOTAL)}`,
    count_visits_per_calf: getVisitsPerCalf(broken, CALVES, DAY_VISIT_TOTAL),
    NAV_HELP_status_amount_alarms: `${day.ALARM_CALVES ?? 0} / ${CALVES}`,
    weight: day.WEIGHT_avg ?? noValue,
    weight_dwg: day.DWG_avg ?? noValue,
  };
}

/** The first feeders tell of no visits on a day without calves, and nothing drunk is 0 %. */
export function oldValuesOf(day: DayStatistics): DayValues {
  const { CALVES = 0, DAY_CONSUMED = NaN, DAY_AMOUNT = NaN, DAY_VISIT_TOTAL = 0 } = day;
  const [broken, visits] = CALVES ? [day.DAY_VISIT_BRK ?? 0, DAY_VISIT_TOTAL] : [0, 0];
  return {
    ...valuesOf(day, 'DAY_VISIT_BRK'),
    STATUS_consumed: undefined,
    NAV_HELP_status_amount_speed_perc_corr: finite(
      Math.round((DAY_CONSUMED / DAY_AMOUNT) * 100),
      noDay,
    ),
    count_visits: `${Math.round(broken)} / ${visits}`,
    count_visits_per_calf: getVisitsPerCalf(broken, CALVES, visits),
  };
}

/** `missing` stands for a day of which nothing is known. */
export function getRows(
  days: Readonly<Record<number, DayValues>>,
  missing?: StatisticValue,
): StatisticRow[] {
  return names.map((name) => {
    const items = Array.from({ length: shownDays }, (_, day) => {
      const values = days[day];
      return values ? values[name] : missing;
    });
    const isKnown = Object.values(days).some((values) => values[name] !== undefined);
    return { name, items: isKnown ? items : [] };
  });
}

export const rowsOf = (days: DayMap, aborted: AbortedVisits): StatisticRow[] =>
  getRows(
    mapDays(days, (day) => valuesOf(day, aborted)),
    noDay,
  );

export const oldRowsOf = (days: DayMap): StatisticRow[] => getRows(mapDays(days, oldValuesOf));

const mapDays = (days: DayMap, read: (day: DayStatistics) => DayValues) =>
  Object.fromEntries(Object.entries(days).map(([day, statistics]) => [day, read(statistics)]));
