/** The four charts of a scale's months, in the farm's units like the table beside them. */
import {
  marksBetween,
  type Chart,
  type ChartFact,
  type ChartSeries,
} from '../../../controls/chart/chart';
import type { Words } from '../figures';
import { gainCurve, rangeName } from './gain-curve';
import type { GroupAverages, PeriodRow } from './period-rows';

const colors = ['#e30613', '#5EA7EB', '#307d62', '#3C85C9'] as const;
const colorOf = (at: number) => colors[at] ?? colors[0];
/** So lines differ also for those who do not tell their colours. */
const points = ['circle', 'diamond', 'triangle', 'rect'] as const;
const pointOf = (at: number) => points[at % points.length];

const twoDecimals = (value: number) => Math.round(value * 100) / 100;

/** The months stand side by side, whatever lies between them. */
function overMonths(
  months: readonly PeriodRow[],
  { converters }: Words,
  factsOf: (month: PeriodRow) => readonly ChartFact[],
): Pick<Chart, 'below' | 'facts' | 'hasLegend' | 'hasStrip' | 'places' | 'placeText'> {
  const title = converters.getLabel('month');
  return {
    places: months.map((_, at) => at),
    placeText: (place) => months[place]?.month ?? '',
    facts: (index) => {
      const month = months[index];
      return month ? [[title, month.month], ...factsOf(month)] : [];
    },
    below: { title },
    hasStrip: false,
    hasLegend: 'above',
  };
}

/** Nothing until calves have gained weight. */
export function monthlyChart(periods: readonly PeriodRow[], words: Words): Chart | undefined {
  const { converters, figures } = words;
  const months = periods.filter(
    ({ identifier_sort, increase_avg, increase_std }) =>
      identifier_sort && (increase_avg || increase_std),
  );
  if (!months.some(({ increase_avg }) => increase_avg)) return undefined;
  const [increase, tolerance] = [
    converters.getLabel('increase'),
    converters.getLabel('increase_tolerance'),
  ];
  const rangeOf = ({ increase_avg, increase_std }: PeriodRow) =>
    increase_avg !== undefined && increase_std
      ? ([increase_avg - increase_std, increase_avg + increase_std].map(twoDecimals) as [
          number,
          number,
        ])
      : null;
  const range: ChartSeries = {
    name: tolerance,
    kind: 'range',
    axis: 0,
    color: '#7FC9FD',
    isJoined: true,
    values: months.map(rangeOf),
  };
  return {
    name: converters.getLabel('dwg_total_all'),
    ...overMonths(months, words, (month) => {
      const ends = rangeOf(month)?.map((end) => converters.writeDecimals(end));
      return [
        [increase, month.increase_avg ? figures.plainGain(month.increase_avg) : '-'],
        [
          tolerance,
          ends ? `${ends.join(' - ')}\u00a0${converters.measures.smallWeight.unit}` : '-',
        ],
      ];
    }),
    axes: [{ side: 'left', title: titleOf('gain', words) }],
    series: [
      {
        name: increase,
        kind: 'line',
        axis: 0,
        color: '#3C85C9',
        isJoined: true,
        point: 'circle',
        values: months.map(({ increase_avg }) => increase_avg || null),
      },
      ...(range.values.some(Boolean) ? [range] : []),
    ],
  };
}

export type Measured = 'weight' | 'gain';

function titleOf(measured: Measured, { converters }: Words): string {
  const { weight, smallWeight } = converters.measures;
  return measured === 'weight'
    ? `${converters.getLabel('absolute_weight')} (${weight.unit})`
    : `${converters.getLabel('daily_increase')} (${smallWeight.unit})`;
}

/** Of weight clusters or of control days, each with a line of its own. */
export function averagesChart(
  name: string,
  periods: readonly PeriodRow[],
  groupsOf: (month: PeriodRow) => readonly (GroupAverages | undefined)[],
  names: readonly string[],
  measured: Measured,
  words: Words,
): Chart | undefined {
  const { figures } = words;
  const valueOf = (month: PeriodRow, at: number) => groupsOf(month)[at]?.[measured];
  const months = periods.filter(
    (month) => month.identifier_sort && names.some((_, at) => valueOf(month, at)),
  );
  if (months.length === 0) return undefined;
  const textOf = (value: number) =>
    `Ø ${measured === 'weight' ? figures.plainWeight(value) : figures.plainGain(value)}`;
  return {
    name,
    ...overMonths(months, words, (month) =>
      names.flatMap((name, at) => {
        const value = valueOf(month, at);
        return value ? [[name, textOf(value)] as const] : [];
      }),
    ),
    axes: [{ side: 'left', title: titleOf(measured, words) }],
    series: names
      .map((name, at): ChartSeries => ({
        name,
        kind: 'line',
        axis: 0,
        color: colorOf(at),
        isJoined: true,
        isSmooth: true,
        point: pointOf(at),
        values: months.map((month) => valueOf(month, at) ?? null),
      }))
      .filter(({ values }) => values.some(Boolean)),
  };
}

/** How gains are spread in two ranges of months, the earlier one first. */
export function distributionChart(
  ranges: readonly (readonly PeriodRow[])[],
  words: Words,
): Chart | undefined {
  const { converters, figures } = words;
  const percent = converters.getLabel('percent');
  const curves = ranges
    .map((months, at) => ({
      name: rangeName(months),
      color: ['#5EA7EB', '#e30613'][at] ?? colors[0],
      point: pointOf(at),
      percents: new Map(
        gainCurve(months.flatMap(({ gains }) => gains)).map(([gain, percent]) => [
          figures.gain(gain) ?? 0,
          twoDecimals(percent),
        ]),
      ),
    }))
    .filter(({ percents }) => percents.size > 0);
  const places = [...new Set(curves.flatMap(({ percents }) => [...percents.keys()]))].sort(
    (a, b) => a - b,
  );
  const [first = 0, last = 0] = [places[0], places.at(-1)];
  // Closer where the farm's unit makes small figures of all gains.
  const step = [100, 10].find((step) => last - first >= 2 * step) ?? 1;
  const marks = marksBetween(first, last, step);
  if (curves.length === 0) return undefined;
  return {
    name: converters.getLabel('dwg_total_by_date'),
    places,
    placeText: (place) => converters.writeDecimals(place),
    facts: (index) => {
      const gain = places[index] ?? 0;
      return [
        [converters.getLabel('daily_increase'), figures.plainGain(gain)],
        ...curves.flatMap(({ name, percents }) => {
          const value = percents.get(gain);
          return value === undefined
            ? []
            : [[name, `${converters.writeDecimals(value)}\u00a0${percent}`] as const];
        }),
      ];
    },
    below: { title: titleOf('gain', words), marks, from: marks[0], to: marks.at(-1) },
    axes: [{ side: 'left', title: `${converters.getLabel('amount_vm')} (${percent})` }],
    series: curves.map(({ name, color, point, percents }) => ({
      name,
      color,
      point,
      kind: 'line',
      axis: 0,
      isJoined: true,
      isSmooth: true,
      values: places.map((place) => percents.get(place) ?? null),
    })),
    hasStrip: false,
    hasLegend: 'above',
  };
}
