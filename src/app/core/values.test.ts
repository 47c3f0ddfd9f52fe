import { expect, test } from 'vitest';
import { intOf, numberOf, timeOf } from './values';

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
