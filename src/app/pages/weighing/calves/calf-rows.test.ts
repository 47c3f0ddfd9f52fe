import { expect, test } from 'vitest';
import type { AnalysedCalf, WeighingAnalysis } from '../../../areas/weighing/weighing-records';
import { filterTest } from '../../../widgets/filters/match-filter';
import { uniform } from '../figures';
import { testFigures } from '../test-figures';
import { controlDaysOf } from './calf-columns';
import {
  averagesFor,
  calfRow,
  clusterCell,
  controlCell,
  countWeighings,
  secondsPerDay,
  weighingCell,
  type CellPart,
} from './calf-rows';

const lom = '276000121300026';
const day = (number: number) => number * secondsPerDay;

/** Weighed on the days 30 and 40 of its life, which began on day 100. */
const calf: AnalysedCalf = {
  birth: day(100),
  weighings: [
    { wNo: 2, id: 8, mac: 'A1', time: day(140), weight: 58.3, age: 40 },
    { wNo: 1, id: 5, mac: 'A1', time: day(130), weight: 52.3, age: 30 },
  ],
  analyse: {
    dwg_total: 600,
    dwg_split: [{ time: day(140), weight: 58.3, dwg: 600, age: 40 }],
    cluster: [
      { time: day(130), weight: 52.3, dwg: 0 },
      { time: 0, weight: 0, dwg: 0 },
    ],
    control: { 28: { time: day(130), weight: 52.3, dwg: 0 } },
  },
};

const month = (weight_avg: number, start = 120): WeighingAnalysis => ({
  overview_absolute: {
    may: { start: day(start), end: day(start + 30), analyse: { control: { 28: { weight_avg } } } },
  },
});

const read = (parts: CellPart[]) =>
  parts.map(({ text, difference }) => `${text}${difference?.text ?? ''}`.replace(/\s/g, ' '));

test('a calf reads by its weighings, weight clusters and control days', () => {
  const figures = testFigures();
  const row = calfRow(lom, calf, averagesFor(calf, [28], month(51.1)), figures);
  expect(row).toMatchObject({ iso_visible_value: 'DE 0121300026', iso_sort_filter: '0121300026' });
  expect(read(weighingCell(row, 1, figures))).toEqual(['30 unit_d', ' 52.4 kg']);
  expect(read(weighingCell(row, 2, figures))).toEqual(['40 unit_d', ' 58.3 kg', '∅  600 g']);
  expect(weighingCell(row, 3, figures)).toEqual([]);
  expect(read(clusterCell(row, 0, figures))).toEqual([`date ${day(130)}`, ' 52.4 kg']);
  expect(clusterCell(row, 1, figures)).toEqual([]);
  expect(read(controlCell(row, 28, figures))).toEqual([`date ${day(130)}`, ' 52.4 kg+1.2 kg', '']);
  expect(controlCell(row, 56, figures)).toEqual([]);
});

test.each([
  ['as heavy as the others', month(52.3), '±0'],
  ['lighter', month(53.3), '-1 kg'],
  ['weighed in a month without average', month(50, 10), undefined],
])('a calf that is %s on its control day', (_, analysis, text) => {
  const figures = testFigures();
  const row = calfRow(lom, calf, averagesFor(calf, [28], analysis), figures);
  expect(controlCell(row, 28, figures)[1]?.difference?.text?.replace(/\s/g, ' ')).toBe(text);
  expect(row.control_28_weight_sort).toBe(text && 52.4);
});

test('without a day of birth, days count from the first weighing', () => {
  const figures = testFigures();
  const row = calfRow(lom, { ...calf, birth: 0 }, [], figures);
  expect(read(weighingCell(row, 1, figures))[0]).toBe(`date ${day(130)}`);
  expect(read(weighingCell(row, 2, figures))[0]).toBe('10 unit_d');
});

test('filters compare what the cells show, in every unit', () => {
  const pounds = testFigures({ weight: 3 });
  const row = calfRow(lom, calf, [], pounds);
  expect(weighingCell(row, 2, pounds)[1]?.text).toMatch(/^128\.5\s/);
  const passes = (number: number, filter_value: string) =>
    filterTest([
      {
        selected_filter: {
          key: `weighing_${number}_weight_sort`,
          type: 'number',
          label: '',
          value: '',
        },
        selected_operator: { key: '>', value: '>' },
        filter_value,
      },
    ])(row);
  expect([passes(1, '115'), passes(2, '128'), passes(2, '129')]).toEqual([true, true, false]);
});

test('a calf without a daily gain is found by none', () => {
  const gains = [600, 0, undefined].map((dwg_total) => {
    const { increase_filter, increase_sort } = calfRow(
      lom,
      { ...calf, analyse: { dwg_total } },
      [],
      testFigures(),
    );
    return [increase_filter, increase_sort];
  });
  expect(gains).toEqual([
    [600, 600],
    [undefined, 0],
    [undefined, 0],
  ]);
});

test('there are as many columns as the calf with the most weighings needs, and none before', () => {
  const once: AnalysedCalf = { weighings: calf.weighings?.slice(1), analyse: { dwg_split: [] } };
  expect([countWeighings([once, calf]), countWeighings([once]), countWeighings()]).toEqual([
    2, 0, 0,
  ]);
});

test('control days are those that the scale has set, each once', () => {
  const setting = (value: number, valid = 1) => ({ valid, value });
  const data = {
    v_Control1_active: setting(1),
    v_Control1_age: setting(56),
    v_Control2_active: setting(0),
    v_Control2_age: setting(28),
    v_Control3_active: setting(1),
    v_Control3_age: setting(56),
    v_Control4_active: setting(1),
    v_Control4_age: setting(0),
    v_Control5_active: setting(1),
    v_Control5_age: setting(84, 0),
    v_Control6_age: setting(90),
  };
  expect(controlDaysOf({ data })).toEqual([56, 28]);
});

test.each([
  ['12.4', undefined, '\u200212.4'],
  ['8', undefined, '\u2002\u20028.0'],
  ['850', '0000', '\u2002850'],
  ['1234.5', '0000', '1234.5'],
])('%s is as wide as others of the form %s', (text, format, wide) => {
  expect(uniform(text, format)).toBe(wide);
});

test.each([
  [15, 850, '\u2002850 g'],
  [16, 30, '30.00 oz'],
  [16, 29.11, '29.11 oz'],
])('gains in unit %d stand under each other by their points: %d', (smallweight, gain, text) => {
  const shown = testFigures({ smallweight }).shownGainText(gain);
  expect(shown.replace('\u00a0', ' ')).toBe(text);
});
