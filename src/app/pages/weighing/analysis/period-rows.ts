/** The months of a scale, as the table lists them and the charts draw them. */
import type {
  AnalysedPeriod,
  Averages,
  WeighingAnalysis,
} from '../../../areas/weighing/weighing-records';
import type { Figures } from '../figures';

/** Averages of a group of weighings, in the farm's units; nothing where the scale has none. */
export interface GroupAverages {
  weight?: number;
  /** Daily gain. */
  gain?: number;
  /** How many weighings each is made of. */
  weightCount?: number;
  gainCount?: number;
}

/** Of a weight cluster and of a control day, by their places. */
type Derived = `cluster_${number}_sort` | `control_${number}_sort`;

export interface PeriodRow extends Partial<Record<Derived, number>> {
  identifier: string;
  /** The middle of the period, in Unix seconds. */
  identifier_sort?: number;
  /** The same: no column has it, so that the first order has no mark. */
  latest?: number;
  month: string;
  cnt_overview_sort?: number;
  /** In the farm's units, like all that follows. */
  min_overview_sort?: number;
  max_overview_sort?: number;
  increase_avg?: number;
  increase_std?: number;
  increase_sort: number;
  clusters: readonly (GroupAverages | undefined)[];
  controls: readonly (GroupAverages | undefined)[];
  /** Single daily gains, in g. */
  gains: readonly number[];
}

const rounded = (value: number | undefined) =>
  value === undefined ? undefined : Math.round(value * 10) / 10;

/** The ages at which calves were looked at, in days. */
export function controlDaysOf({ overview_absolute = {} }: WeighingAnalysis = {}): number[] {
  const days = Object.values(overview_absolute).flatMap(({ analyse }) =>
    Object.keys(analyse?.control ?? {}).map(Number),
  );
  return [...new Set(days)].sort((a, b) => a - b);
}

function averagesOf(group: Averages | undefined, figures: Figures): GroupAverages | undefined {
  return (
    group && {
      weight: figures.exactWeight(rounded(group.weight_avg)) || undefined,
      gain: figures.gain(rounded(group.dwg_avg)) || undefined,
      weightCount: group.weight_cnt,
      gainCount: group.dwg_cnt,
    }
  );
}

/** The earliest first; one that does not say when it was comes last. */
export function periodRows(analysis: WeighingAnalysis = {}, figures: Figures): PeriodRow[] {
  const days = controlDaysOf(analysis);
  return Object.entries(analysis.overview_absolute ?? {})
    .map(([identifier, period]) => periodRow(identifier, period, days, figures))
    .sort((a, b) => (a.identifier_sort ?? Infinity) - (b.identifier_sort ?? Infinity));
}

function periodRow(
  identifier: string,
  { start, end, analyse = {}, data }: AnalysedPeriod,
  days: readonly number[],
  figures: Figures,
): PeriodRow {
  const { overview = {}, dwg_total = {} } = analyse;
  const middle = start && end ? (start + end) / 2 : undefined;
  const [average, deviation] = [rounded(dwg_total.avg), rounded(dwg_total.std)];
  const [increase_avg, increase_std] = [figures.gain(average), figures.gain(deviation)];
  const clusters = (analyse.cluster ?? []).map((group) => averagesOf(group, figures));
  const controls = days.map((day) => averagesOf(analyse.control?.[day], figures));
  const fields: Partial<Record<Derived, number>> = {};
  // A group without weights goes by its gain.
  clusters.forEach((group, at) => (fields[`cluster_${at}_sort`] = group?.weight ?? group?.gain));
  controls.forEach((group, at) => (fields[`control_${at}_sort`] = group?.weight ?? group?.gain));
  return {
    identifier,
    identifier_sort: middle,
    latest: middle,
    clusters,
    controls,
    increase_avg,
    increase_std,
    ...fields,
    month: figures.month(middle ?? start),
    cnt_overview_sort: rounded(overview.cnt),
    min_overview_sort: figures.weight(rounded(overview.min)),
    max_overview_sort: figures.weight(rounded(overview.max)),
    increase_sort:
      increase_avg !== undefined && increase_std !== undefined ? increase_avg + increase_std : 0,
    gains: data?.dwg_total ?? [],
  };
}
