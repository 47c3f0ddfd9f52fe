import { expect, test } from 'vitest';
import type { AnalysedPeriod, WeighingAnalysis } from '../../../areas/weighing/weighing-records';
import type { Chart } from '../../../controls/chart/chart';
import { firstDayOfMonth } from '../../../core/format/dates';
import { testWords } from '../test-figures';
import { averagesChart, distributionChart, monthlyChart } from './analysis-charts';
import { firstRanges, gainCurve, periodsIn } from './gain-curve';
import { periodRows } from './period-rows';

const firstDay = (time: number) => firstDayOfMonth(time, 'UTC');
const time = (date: string) => Date.parse(date) / 1000;

const month = (
  start: string,
  end: string,
  avg: number,
  std: number,
  gains: number[] = [],
): AnalysedPeriod => ({
  start: time(start),
  end: time(end),
  data: { dwg_total: gains },
  analyse: {
    dwg_total: { avg, std },
    cluster: [{ weight_avg: 50.26, dwg_avg: avg }],
    control: { 56: { weight_avg: 80, dwg_avg: 0 }, 7: { weight_avg: 0, dwg_avg: 500 } },
  },
});

/** The later month comes first, as scales order nothing. */
const analysis: WeighingAnalysis = {
  overview_absolute: {
    june: month('2024-06-01', '2024-07-01', 798, 98, [700, 800, 900]),
    may: month('2024-05-01', '2024-06-01', 0, 40, [500, 500]),
    unknown: month('', '2024-06-01', 600, 50),
  },
};

const read = ({ axes, places, facts }: Chart) => [
  axes[0]?.title,
  ...places.map((_, at) =>
    facts(at)
      .slice(1)
      .map((fact) => fact.join(' ').replace(/\s+/g, ' '))
      .join(', '),
  ),
];

test.each([
  [{}, '(g)', '-40 - 40 g', 'increase 798 g, increase_tolerance 700 - 896 g'],
  [
    { smallweight: 16 },
    '(oz)',
    '-1.41 - 1.41 oz',
    'increase 28.15 oz, increase_tolerance 24.69 - 31.61 oz',
  ],
])('the gain of each month, with settings %j', (settings, unit, may, june) => {
  const words = testWords(settings);
  const chart = monthlyChart(periodRows(analysis, words.figures), words);
  expect(chart && read(chart)).toEqual([
    `daily_increase ${unit}`,
    `increase -, increase_tolerance ${may}`,
    june,
  ]);
  expect(chart?.series[0]?.values[0]).toBeNull();
});

test('without any gain there is no chart of months', () => {
  const words = testWords();
  const none = { overview_absolute: { may: month('2024-05-01', '2024-06-01', 0, 40) } };
  expect(monthlyChart(periodRows(none, words.figures), words)).toBeUndefined();
});

test.each([
  [{}, 'weight', 'absolute_weight (kg)', 'light Ø 50.3 kg'],
  [{}, 'gain', 'daily_increase (g)', 'light Ø 798 g'],
  [{ weight: 3 }, 'weight', 'absolute_weight (lb)', 'light Ø 110.9 lb'],
] as const)('weight groups with settings %j by %s', (settings, measured, title, june) => {
  const words = testWords(settings);
  const periods = periodRows(analysis, words.figures);
  const groups = ['light'] as const;
  const chart = averagesChart('', periods, ({ clusters }) => clusters, groups, measured, words);
  const lines = chart ? read(chart) : [];
  expect([lines[0], lines.at(-1)]).toEqual([title, june]);
});

test('control days stand in the order of the ages, each with the averages that it has', () => {
  const { figures } = testWords();
  expect(periodRows(analysis, figures)[0]).toMatchObject({
    control_0_sort: 500,
    control_1_sort: 80,
  });
});

test('two ranges of months are compared, which share the month between them', () => {
  const ranges = firstRanges(time('2024-06-15'), firstDay);
  expect(ranges).toEqual([
    { start: time('2023-09-01'), end: time('2024-03-01') },
    { start: time('2024-03-01'), end: time('2024-06-01') },
  ]);
  const words = testWords();
  const periods = periodRows(analysis, words.figures);
  const compared = ranges.map((range) => periodsIn(range, periods, firstDay));
  expect(compared.map(({ length }) => length)).toEqual([0, 2]);
  const chart = distributionChart(compared, words);
  expect(chart?.series.length).toBe(1);
  expect(chart?.below?.marks).toEqual([500, 600, 700, 800, 900]);
});

test('gains spread around their mean, and equal ones make no curve', () => {
  const curve = gainCurve([800, 700, 900, 800]);
  expect(curve.map(([gain, percent]) => [gain, Math.round(percent * 10) / 10])).toEqual([
    [700, 23.1],
    [800, 48.9],
    [900, 23.1],
  ]);
  expect([gainCurve([500, 500]), gainCurve([500]), gainCurve([])]).toEqual([[], [], []]);
});

test('one absurd gain sets the marks further apart, and makes no more of them', () => {
  const words = testWords();
  const absurd = month('2024-06-01', '2024-07-01', 798, 98, [700, 800, 1e9]);
  const periods = periodRows({ overview_absolute: { june: absurd } }, words.figures);
  const { marks = [] } = distributionChart([periods], words)?.below ?? {};
  expect([marks.length, marks[1], marks.at(-1)]).toEqual([11, 1e8, 1e9]);
});
