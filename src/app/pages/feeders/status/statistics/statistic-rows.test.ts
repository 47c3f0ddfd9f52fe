import { expect, test } from 'vitest';
import type { DayStatistics } from '../../../../areas/feeders/day-statistics';
import { sumsForAllFeeders } from './all-feeders';
import {
  getVisitsPerCalf,
  oldRowsOf,
  rowsOf,
  type StatisticName,
  type StatisticRow,
} from './statistic-rows';

const read = (rows: readonly StatisticRow[], name: StatisticName) =>
  rows.find((row) => row.name === name)?.items;
const share = 'NAV_HELP_status_amount_speed_perc_corr';

test.each([
  [[3, 2, 9], '1.5 / 5'],
  [[1, 3, 10], '0.3 / 3'],
  [[1, 0, 10], '0 / 0'],
  [[undefined, 2, 9], '0 / 5'],
] as const)('visits per calf of %j read %s', (counts, text) => {
  expect(getVisitsPerCalf(...counts)).toBe(text);
});

test('a day of the first feeders; of the others nothing is known', () => {
  const today = {
    CALVES: 4,
    DAY_CONSUMED: 900,
    DAY_AMOUNT: 1000,
    ALARM_CALVES: 2,
    DAY_VISIT_BRK: 3.4,
    DAY_VISIT_TOTAL: 61,
  };
  const rows = oldRowsOf({ 0: today });
  const first = (name: StatisticName) => read(rows, name)?.[0];
  expect(first(share)).toBe(90);
  expect(first('NAV_HELP_status_amount_act')).toBe(225);
  expect(first('count_visits')).toBe('3 / 61');
  expect(first('NAV_HELP_status_amount_alarms')).toBe('2 / 4');
  expect(read(rows, share)?.slice(1)).toEqual(Array(5).fill(undefined));
  expect(read(rows, 'STATUS_consumed')).toEqual([]);
});

test.each<[DayStatistics, old: unknown, newer: unknown]>([
  [{ DAY_CONSUMED: 0, DAY_AMOUNT: 800 }, 0, '–'],
  [{ DAY_CONSUMED: 0, DAY_AMOUNT: 0 }, '–', '–'],
  [{ DAY_AMOUNT: 800 }, '–', '–'],
])('of %j the first feeders make %s, later ones %s', (day, old, newer) => {
  expect(read(oldRowsOf({ 0: day }), share)?.[0]).toBe(old);
  expect(read(rowsOf({ 0: day }, 'DAY_VISIT_2'), share)?.[0]).toBe(newer);
});

test('a later feeder marks missing days, and counts aborted visits in its own field', () => {
  const day = { CALVES: 2, DAY_VISIT_2: 2.6, DAY_VISIT_BRK: 9, DAY_VISIT_TOTAL: 40.4 };
  const rows = rowsOf({ 0: day, 2: day }, 'DAY_VISIT_2');
  expect(read(rows, 'count_visits')).toEqual(['3 / 40', '–', '3 / 40', '–', '–', '–']);
});

test('all feeders together: means are weighed by milk and by calves, of those who know them', () => {
  const [a, b, c] = [
    { CALVES: 10, DAY_CONSUMED: 60000, DAY_AMOUNT: 80000, DAY_SPEED: 800, WEIGHT_avg: 60 },
    { CALVES: 30, DAY_CONSUMED: 180000, DAY_AMOUNT: 200000, DAY_SPEED: 600, WEIGHT_avg: 80 },
    // Without a scale, and its meter has failed.
    { CALVES: 40, DAY_CONSUMED: 240000, DAY_AMOUNT: 280000, DAY_SPEED: 0, WEIGHT_avg: 0 },
  ];
  const today = (name: StatisticName, ...days: DayStatistics[]) =>
    read(
      sumsForAllFeeders(days.map((day) => ({ total: { 0: day }, aborted: 'DAY_VISIT_2' }))),
      name,
    );
  expect(today(share, a, b)).toEqual([85.7, '–', '–', '–', '–', '–']);
  expect(today('NAV_HELP_status_amount_act', a, b)?.[0]).toBe(6000);
  expect(today('NAV_HELP_status_amount_est', a, b)?.[0]).toBe(7000);
  for (const all of [
    [a, b],
    [a, b, c],
  ]) {
    expect(today('consumption_speed', ...all)?.[0]).toBe(650);
    expect(today('weight', ...all)?.[0]).toBe(75);
  }
  const gains = [
    { ...a, DWG_avg: 900 },
    { ...b, DWG_avg: 0 },
    { ...c, DWG_avg: 0 },
  ];
  expect(today('weight_dwg', ...gains)?.[0]).toBe(225);
  expect(today('weight', c)?.[0]).toBe(0);
});

test('all feeders together: of each controller those visits are aborted that it counts as such', () => {
  const rows = sumsForAllFeeders([
    { total: { 0: { DAY_VISIT_2: 4, DAY_VISIT_TOTAL: 50 } }, aborted: 'DAY_VISIT_2' },
    { total: { 0: { DAY_VISIT_BRK: 7, DAY_VISIT_TOTAL: 30 } }, aborted: 'DAY_VISIT_BRK' },
  ]);
  expect(read(rows, 'count_visits')?.[0]).toBe('11 / 80');
});
