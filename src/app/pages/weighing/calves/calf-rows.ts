/**
 * The calves that a scale has weighed, as its table lists them: with all that one can sort and filter
 * by, in the farm's units, as the cells show it.
 */
import type {
  AnalysedCalf,
  AnalysedPeriod,
  Gain,
  WeighingAnalysis,
} from '../../../areas/weighing/weighing-records';
import { numberOf } from '../../../core/values';
import { createDayFilter } from '../../../widgets/filters/match-filter';
import type { Figures } from '../figures';

/** Of a weighing by its number, of a control day by the age, and of a weight cluster by its place. */
type Derived =
  | `weighing_${number}_${'age' | 'weight' | 'dwg'}_sort`
  | `weighing_${number}_age_filter`
  | `control_${number}_${'time' | 'weight' | 'weight_dwg'}_sort`
  | `control_${number}_time_filter`
  | `cluster_${number}_${'time' | 'weight' | 'dwg'}_sort`
  | `cluster_${number}_time_filter`;

export interface CalfRow extends Partial<Record<Derived, number>> {
  /** Ear tag as 15 digits. */
  iso: string;
  iso_visible_value: string;
  /** Its digits alone. */
  iso_sort_filter: string;
  /** Unix seconds. */
  birth?: number;
  birth_filter?: number;
  /** Daily gain over all weighings; before there are two it is sorted as 0, and no filter finds it. */
  increase_sort: number;
  increase_filter?: number;
  calf: AnalysedCalf;
  /** By control day: how much more it weighed than the others of that month, in kg. */
  differences: Record<string, number>;
}

type Weighing = NonNullable<AnalysedCalf['weighings']>[number];
type Split = NonNullable<NonNullable<AnalysedCalf['analyse']>['dwg_split']>[number];

export const secondsPerDay = 86400;

const dayOf = (time?: number) => (time ? createDayFilter(time) : undefined);

/** One column for each weighing, as many as the calf with the most of them needs. */
export function countWeighings(calves: Iterable<AnalysedCalf> = []): number {
  const longest = Math.max(0, ...[...calves].map(({ analyse }) => analyse?.dwg_split?.length ?? 0));
  return longest > 0 ? longest + 1 : 0;
}

export function calfRow(
  iso: string,
  calf: AnalysedCalf,
  averages: Averages,
  figures: Figures,
): CalfRow {
  const { birth, analyse = {} } = calf;
  const iso_visible_value = figures.earTag(iso);
  const blank = iso_visible_value.indexOf(' ');
  const gain = figures.gain(analyse.dwg_total) ?? 0;
  const row: CalfRow = {
    iso,
    iso_visible_value,
    calf,
    iso_sort_filter: blank < 0 ? ' ' : iso_visible_value.slice(blank + 1),
    birth: birth || undefined,
    birth_filter: dayOf(birth),
    increase_sort: gain,
    increase_filter: gain || undefined,
    differences: {},
  };
  // There are thousands of them, each with dozens of fields: copying these would take longest.
  addWeighings(row, calf, figures);
  addClusters(row, analyse.cluster, figures);
  addControls(row, analyse.control, averages, figures);
  return row;
}

function addWeighings(row: CalfRow, calf: AnalysedCalf, figures: Figures): void {
  const splits = calf.analyse?.dwg_split ?? [];
  for (const { wNo, time, weight } of calf.weighings ?? []) {
    if (!wNo) continue;
    // Of the later ones the weight stands with the gain.
    if (!splits[wNo - 2]) row[`weighing_${wNo}_weight_sort`] = figures.weight(weight, 2);
    if (splits.length === 0) continue;
    row[`weighing_${wNo}_age_sort`] = time;
    row[`weighing_${wNo}_age_filter`] = dayOf(time);
  }
  const first = row.weighing_1_age_sort;
  splits.forEach((split, at) => {
    const number = at + 2;
    row[`weighing_${number}_weight_sort`] = figures.exactWeight(split.weight);
    row[`weighing_${number}_dwg_sort`] = figures.gain(split.dwg, 0);
    row[`weighing_${number}_age_sort`] =
      !calf.birth && first && split.time
        ? Math.round((split.time - first) / secondsPerDay)
        : numberOf(split.age);
  });
}

function addClusters(row: CalfRow, clusters: readonly Gain[] = [], figures: Figures): void {
  clusters.forEach((entry, at) => {
    if (!entry.weight) return;
    row[`cluster_${at}_weight_sort`] = figures.weight(entry.weight);
    row[`cluster_${at}_time_sort`] = entry.time;
    row[`cluster_${at}_time_filter`] = dayOf(entry.time);
    row[`cluster_${at}_dwg_sort`] = figures.gain(entry.dwg, 0);
  });
}

function addControls(
  row: CalfRow,
  control: Readonly<Record<string, Gain>> = {},
  averages: Averages,
  figures: Figures,
): void {
  for (const [day, average] of averages) {
    const { time, weight = 0, dwg } = control[day] ?? {};
    row.differences[day] = weight - average;
    row[`control_${day}_time_sort`] = time;
    row[`control_${day}_time_filter`] = dayOf(time);
    row[`control_${day}_weight_sort`] = figures.weight(weight);
    row[`control_${day}_weight_dwg_sort`] = figures.gain(dwg, 1);
  }
}

/** What all calves weighed on a control day, in the month in which this one was weighed; in kg. */
export type Averages = readonly (readonly [day: number, weight: number])[];

/** Only of the days on which the calf was weighed. */
export function averagesFor(
  { analyse: { control = {} } = {} }: AnalysedCalf,
  days: readonly number[],
  { overview_absolute = {} }: WeighingAnalysis = {},
): Averages {
  const periods = Object.values(overview_absolute);
  return days.flatMap((day) => {
    const { time, weight } = control[day] ?? {};
    if (!time || !weight) return [];
    const month = periods.findLast((period) => isOf(period, day, time));
    const average = month?.analyse?.control?.[day]?.weight_avg;
    return average ? [[day, average] as const] : [];
  });
}

const isOf = ({ start, end, analyse }: AnalysedPeriod, day: number, time: number) =>
  Boolean(start && end && start <= time && time <= end && analyse?.control?.[day]?.weight_avg);

// Cells

/** A part of a cell, below the icon of the column's head by which one sorts by it. */
export interface CellPart {
  text: string;
  /** Stands after it: more or less than others. */
  difference?: { text: string; isGood?: boolean };
}

const isThere = (value: unknown) => value !== undefined && value !== null;

const isWhole = ({ id, mac, time, weight }: Weighing) =>
  isThere(id) && isThere(mac) && Boolean(time) && isThere(weight);

const isWholeSplit = ({ time, weight, dwg, age }: Split) => [time, weight, dwg, age].every(isThere);

/** The age or the day, the weight and, from the second weighing on, the gain since the last one. */
export function weighingCell(row: CalfRow, number: number, figures: Figures): CellPart[] {
  const { weighings = [], analyse } = row.calf;
  const weighing = weighings.find(({ wNo }) => wNo === number);
  if (!weighing || !isWhole(weighing)) return [];
  if (number === 1) {
    const weight = row.weighing_1_weight_sort;
    if (!weight) return [];
    const age = row.birth ? figures.days(Math.abs(weighing.age ?? 0)) : figures.date(weighing.time);
    return [{ text: age }, { text: figures.weightText(weight) }];
  }
  const splits = analyse?.dwg_split ?? [];
  const at = splits.findIndex(
    (split) =>
      isWholeSplit(split) &&
      split.time === weighing.time &&
      numberOf(split.weight) === numberOf(weighing.weight),
  );
  const split = splits[at];
  if (!split) return [];
  return [
    { text: figures.days(row[`weighing_${at + 2}_age_sort`]) },
    { text: figures.weightText(figures.exactWeight(split.weight)) },
    { text: `∅ ${figures.gainText(split.dwg, 0)}` },
  ];
}

/** Nothing for a calf that was not weighed on that day. */
export function controlCell(
  row: CalfRow,
  day: number,
  figures: Figures,
  dateFormat = 'date',
): CellPart[] {
  const { time, weight, dwg } = row.calf.analyse?.control?.[day] ?? {};
  if (!time && !weight && !dwg) return [];
  const difference = figures.weight(row.differences[day]);
  return [
    { text: figures.date(time, dateFormat) },
    {
      text: weight ? figures.weightText(figures.weight(weight)) : '',
      difference: difference === undefined ? undefined : differenceOf(difference, figures),
    },
    { text: dwg ? `∅ ${figures.gainText(dwg, 1)}` : '' },
  ];
}

function differenceOf(value: number, figures: Figures): CellPart['difference'] {
  if (value === 0) return { text: '±0' };
  const isGood = value > 0;
  return { text: `${isGood ? '+' : ''}${figures.plainWeight(value)}`, isGood };
}

/** Nothing for a calf that was not weighed between these bounds. */
export function clusterCell(row: CalfRow, cluster: number, figures: Figures): CellPart[] {
  const { time, dwg } = row.calf.analyse?.cluster?.[cluster] ?? {};
  const weight = row[`cluster_${cluster}_weight_sort`];
  if (!weight) return [];
  const parts = [{ text: figures.date(time) }, { text: figures.weightText(weight) }];
  return cluster === 0 ? parts : [...parts, { text: dwg ? figures.gainText(dwg, 0) : '' }];
}
