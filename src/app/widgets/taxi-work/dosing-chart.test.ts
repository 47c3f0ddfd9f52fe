import { expect, test } from 'vitest';
import { testMeasures } from '../../testing/test-measures';
import { dosingChart } from './dosing-chart';

test('each dosing has its own column, also within one second, and what happened stands above the highest', () => {
  const converters = {
    getLabel: (key: string) => key,
    measures: testMeasures(),
    calcDateTime: (time: number, format: string) => `${format} ${time}`,
  };
  const dosings = [
    { timestamp: 10, box_number: 3, amount: 2000, target_amount: 4000, temperature: 39 },
    { timestamp: 10, amount: 1000, target_amount: 0 },
  ];
  const events_and_notes = [
    { timestamp: 10, type: 'event', label: 'refused' },
    { timestamp: 10, type: 'single_note', label: 'drinks slowly' },
    { timestamp: 12, type: 'single_note', label: 'coughs' },
  ] as const;
  const options = { converters, columnWidth: 8, hasTitles: true };
  const chart = dosingChart({ dosings, events_and_notes }, options);
  expect(chart.places.map(chart.placeText)).toEqual([
    '3\nshorttime 10',
    'shorttime 10',
    'shorttime 12',
  ]);
  expect(chart.series.map(({ name, values }) => [name, ...values])).toEqual([
    ['sum_milk_day', 2, null, null],
    ['soll_milk_day', 2, null, null],
    ['amount_without_box', null, 1, null],
    ['NAV_Temperaturen', 39, 39, null],
    ['events_and_notes', 4, null, 4],
  ]);
  expect(chart.strip?.values).toEqual([2, 1, null]);
  expect(chart.facts(0).map(([name]) => name)).toEqual([
    ...['moment', 'box', 'soll_milk_day', 'sum_milk_day', 'NAV_Temperaturen', 'events_and_notes'],
  ]);
  // A table has one cell for both.
  expect(new Map(chart.facts(0)).get('events_and_notes')).toBe('refused\ndrinks slowly');
  expect(chart.facts(1).map(([name]) => name)).toEqual([
    ...['moment', 'sum_milk_day', 'NAV_Temperaturen'],
  ]);
});

test('the columns of one box reach up to what was due, with what was left in them', () => {
  const converters = {
    getLabel: (key: string) => key,
    measures: testMeasures(),
    calcDateTime: () => '',
  };
  const dosings = [
    { timestamp: 10, box_number: 3, amount: 2000, remaining_amount: 500, target_amount: 4000 },
    { timestamp: 20, box_number: 3, amount: 4500, target_amount: 4000 },
  ];
  const ofBox = (time: number) => `day ${time}`;
  const options = { converters, columnWidth: 8, hasTitles: true };
  const chart = dosingChart({ dosings, events_and_notes: [], ofBox }, options);
  expect(chart.places.map(chart.placeText)).toEqual(['day\n10', 'day\n20']);
  expect(chart.series.slice(0, 3).map(({ name, values }) => [name, ...values])).toEqual([
    ['actual_drunk', 2, 4.5],
    ['rest', 0.5, 0],
    ['soll_milk_day', 1.5, 0],
  ]);
});
