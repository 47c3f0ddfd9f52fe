import { expect, it } from 'vitest';
import { roundWeight } from './weight-display';

it.each([
  [1, 35.3, 35.4],
  [1, 35.9, 36],
  [1, 35.2, 35.2],
  [1, 35.25, 35.3],
  [1, 1.1, 1.2],
  [1, 64.1, 64.2],
  ['1', 35.3, 35.4],
  [2, 35, 40],
  [2, 40, 40],
  [2, 1234, 1240],
  [2, 0.3, 0],
  [3, 88.54, 88.5],
  [3, 88.2, 88.5],
  [3, 88.7, 89],
  [9, 35.33, 35.33],
])('in unit %s, %s reads %s', (weight, value, shown) => {
  expect(roundWeight(value, { weight })).toBe(shown);
});
