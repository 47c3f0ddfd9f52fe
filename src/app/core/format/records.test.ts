/*
 * Pins the results of the number, record, sorting and text helpers with small literal inputs. No
 * state is shared between cases, so they may run in any order. Most cases are table rows whose
 * values fill both the title and the test's parameters, so a new edge case is just another row.
 */
import { describe, expect, it, test } from 'vitest';
import { compareVersions, divide, standardDeviation, writeFloat } from './numbers';
import { copyFields, copyOf, search } from './records';
import { sortByRules } from './sorting';
import { withoutTrailingBlanks } from './texts';

describe('records', () => {
  it('are copied as JSON writes them', () => {
    // `toEqual` overlooks keys that are undefined, so this line proves the null for NaN but not
    // that `a` is gone.
    expect(copyOf({ a: undefined, b: NaN, c: [{ d: 1 }] })).toEqual({ b: null, c: [{ d: 1 }] });
    const cycle: Record<string, unknown> = {};
    cycle['self'] = cycle;
    expect(copyOf(cycle)).toBeUndefined();
  });

  it('take over fields and lose their own only when asked', () => {
    const target = { a: 1, b: 2 };
    copyFields(target, { b: 3 });
    expect(target).toEqual({ a: 1, b: 3 });
    copyFields(target, { c: 4 }, true);
    expect(target).toEqual({ c: 4 });
  });

  // Each row gives key and text pairs, then the positions expected in the list. A missing key is
  // passed over: the record with 12 has no name, yet stays because "12" contains "1". The last row
  // shows that the text is no pattern.
  it.each([
    [
      ['CALF_number', '1'],
      [0, 3],
    ],
    [
      ['CALF_number', undefined],
      [0, 1, 3],
    ],
    [
      ['name', 'ELSA (', 'CALF_number', 1],
      [0, 3],
    ],
    [['name', '.*'], []],
  ])('searched for %j are numbers %j', (pairs, found) => {
    const list = [
      { CALF_number: 12 },
      { CALF_number: 3 },
      {},
      { CALF_number: 1, name: 'Elsa (2)' },
    ];
    expect(search(list, pairs).map((record) => list.indexOf(record))).toEqual(found);
  });
});

describe('sorting', () => {
  const sorted = (values: unknown[], rule: object) =>
    sortByRules(
      values.map((value) => ({ value })),
      [{ key: 'value', ...rule }],
    ).map(({ value }) => value);

  // What is no number ranks as -Infinity, which the sign of DESC turns into Infinity, so undefined
  // and 'x' come last in their old order.
  it.each([
    [{}, [3, null, 10, '2'], [null, '2', 3, 10]],
    [{ order: 'DESC' }, [3, undefined, 10, 'x', 1], [10, 3, 1, undefined, 'x']],
    [{ datatype: 'string' }, ['b', undefined, 'B', 'a'], [undefined, 'B', 'a', 'b']],
    [{ datatype: 'boolean' }, [2, 1], [2, 1]],
  ])('with %j turns %j into %j', (rule, values, expected) => {
    expect(sorted(values, rule)).toEqual(expected);
  });

  it('goes on to the next rule where records are equal', () => {
    const list = [
      { a: 1, b: 'y' },
      { a: 2, b: 'z' },
      { a: 2, b: 'x' },
    ];
    const rules = [
      { key: 'a', order: 'DESC' },
      { key: 'b', datatype: 'string' },
    ];
    expect(sortByRules(list, rules)).toBe(list);
    expect(list.map(({ a, b }) => a + b)).toEqual(['2x', '2z', '1y']);
  });
});

describe('numbers', () => {
  test.each([
    [0, 'ceil', 4],
    [0, 'round', 4],
    [0, undefined, 3],
    [0, 'text', undefined],
    [1, 'text', '3.5'],
    [2, undefined, 3.5],
  ])('7 / 2 with %i decimals and mode %s is %j', (decimals, mode, result) => {
    expect(divide(7, 2, decimals, mode)).toBe(result);
  });

  test('get decimals only when they are whole', () => {
    const written = [writeFloat(3), writeFloat(3, 2), writeFloat(3.25), writeFloat(null)];
    expect(written).toEqual(['3.0', '3.00', '3.25', '']);
  });

  test('deviate from their mean', () => {
    // The mean is 5 and the squares add up to 32, so the result is the root of 32 / 7.
    expect(standardDeviation([2, 4, 4, 4, 5, 5, 7, 9])).toBeCloseTo(2.138, 3);
    expect([standardDeviation([5]), standardDeviation([])]).toEqual([0, 0]);
  });

  // Parts count as numbers: 9 - 17 is negative, though as text "9" would follow "17".
  test.each([
    ['1.5.17', '1.5.9', 'COMPARE_IS_OLDER'],
    ['1.5.17', '2.0.0', 'COMPARE_IS_NEWER'],
    ['1.5.17', '1.5.17', 'EQUAL'],
    ['1.5', '1.5.0', 'INVALID'],
  ])('of versions: to %s, %s is %s', (a, b, result) => {
    expect(compareVersions(a, b)).toBe(result);
  });
});

test('blanks go from the end of a text, but not the only one', () => {
  expect(['abc  ', ' a b ', '   ', ''].map(withoutTrailingBlanks)).toEqual([
    'abc',
    ' a b',
    ' ',
    '',
  ]);
});
