/*
 * Checks filterTest with a table of cases, then how several rows work together and how days and
 * months become whole numbers and back. A case names the field's type, the sign and the wanted
 * value, followed by the values that have to pass and those that must not. Moments are built from
 * local dates, because the filters go by the device's calendar.
 */
import { expect, test } from 'vitest';
import { operators, type FilterField, type OperatorSign } from './filters';
import { createDayFilter, createMonthFilter, filterTest, timeOfFilter } from './match-filter';

/**
 * Takes the month as people count it, 3 for March, and gives seconds. Noon is also what
 * timeOfFilter returns, so the results can be compared directly.
 */
const noon = (year: number, month: number, day: number) =>
  new Date(year, month - 1, day, 12).getTime() / 1000;

/**
 * The key matches the records { field } that the tests build. Label and value stay empty, as
 * filterTest does not read them.
 */
const row = (type: FilterField['type'], sign: OperatorSign, filter_value: string | number) => ({
  selected_filter: { key: 'field', type, label: '', value: '' },
  selected_operator: operators.find(({ key }) => key === sign) ?? { key: sign, value: sign },
  filter_value,
});

const march = noon(2024, 3, 5);

test.each([
  ['number', '=', '12', [12, '12abc', 12.9, '012'], [13, 'ab', null, undefined]],
  ['number', '=', 'ab', [], [12, 'ab']],
  ['number', '>', '12,5', [13, 12.6, 'ab'], [12.1, 11, null]],
  ['number', '<', '0,5', [0.4, 0], [0.5, 1]],
  ['number', '>', 'ab', [1, 'ab'], [undefined]],
  ['number', '<', '12.5', [12.4], [12.5]],
  ['string', '=', 'ab', ['cab', 'ab'], ['AB', '', null]],
  ['string', '=', '12', [3124], [21]],
  ['ear_tag', '=', '3000', ['7 276000121300026 DE 0121300026'], ['7 276000000000001', null]],
  [
    'ear_tag',
    '=',
    'DE 0121',
    ['7 276000121300026 DE 0121300026'],
    ['8 276000012100001 DE 0012100001'],
  ],
  ['ear_tag', '=', 'de01213 0', ['7 276000121300026 DE 0121300026'], ['7 ']],
  ['date', '=', 0, [0], [20240201, undefined]],
  ['date', '=', 20240201, [20240201], [20240202]],
  ['date', '>', 20241131, [20250001], [20241131]],
  ['time', '=', 25500, [25500], [25560, undefined]],
  ['time', '=', 0, [25500, 0], [undefined]],
  ['month', '=', 202402, [march, noon(2024, 3, 31)], [noon(2024, 4, 1), noon(2023, 3, 5)]],
  ['month', '=', 0, [march], [undefined]],
  ['month', '>', 202402, [noon(2024, 4, 1), noon(2025, 1, 1)], [march]],
  ['month', '<', 202402, [noon(2024, 2, 29)], [march]],
  ['number', '=', '', [undefined, 5], []],
] as const)('a %s field %s %j keeps %j, not %j', (type, sign, value, kept, left) => {
  const keeps = filterTest([row(type, sign, value)]);
  // Collects the values that went wrong instead of stopping at the first, so a failure names them
  // all.
  expect(kept.filter((field) => !keeps({ field }))).toEqual([]);
  expect(left.filter((field) => keeps({ field }))).toEqual([]);
});

test('a record has to pass every row', () => {
  // Both rows test the same field, so together they make a range: 1 and 3 each fail one of them.
  const keeps = filterTest([row('number', '>', '1'), row('number', '<', '3')]);
  expect([1, 2, 3].filter((field) => keeps({ field }))).toEqual([2]);
});

test('days and months count from January as 0', () => {
  // December 31, 2024 gives (2024 * 100 + 11) * 100 + 31 = 20241131, and the next day 20250001, so
  // the numbers keep the order of the days.
  expect([march, noon(2024, 12, 31), noon(2025, 1, 1)].map(createDayFilter)).toEqual([
    20240205, 20241131, 20250001,
  ]);
  expect(createMonthFilter(march)).toBe(202402);
  expect(createDayFilter()).toBeNaN();
  // The way back is exact only because march is itself at noon; another hour of that day would
  // also come back as noon.
  expect(timeOfFilter(createDayFilter(march))).toBe(march);
  expect(timeOfFilter(createMonthFilter(march), 'month')).toBe(noon(2024, 3, 1));
  expect(timeOfFilter(0)).toBeUndefined();
});
