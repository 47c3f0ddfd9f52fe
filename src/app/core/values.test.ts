import { expect, test } from 'vitest';
import { intOf, listOf, numbered, numberOf, timeOf } from './values';

test.each([
  ['12.7', 12.7, 12, 12],
  [-0.5, -0.5, 0, 0],
  [1e21, 1e21, 1e21, undefined],
  ['1e400', undefined, undefined, undefined],
  ['', undefined, undefined, undefined],
  [[5], undefined, undefined, undefined],
  [253_402_300_800, 253_402_300_800, 253_402_300_800, undefined],
])('%j is read as the number %s, the integer %s and the time %s', (value, ...expected) => {
  expect([numberOf(value), intOf(value), timeOf(value)]).toEqual(expected);
});

test.each([
  [{ 0: 'a', 2: 'c' }, { 0: 'a', 2: 'c' }, ['a', 'c']],
  [['a', 'b'], { 0: 'a', 1: 'b' }, ['a', 'b']],
  [[], {}, []],
  [null, undefined, []],
  ['ab', undefined, []],
])(
  '%j holds the same by number, whether it came as a list or as a record',
  (sent, byNumber, list) => {
    expect([numbered(sent), listOf(sent)]).toEqual([byNumber, list]);
  },
);
