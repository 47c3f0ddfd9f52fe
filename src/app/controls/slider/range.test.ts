import { expect, test } from 'vitest';
import { fixLength, hasDots, round, scaleOf, toNumber, valueAt } from './range';

test.each([
  [2.25, '0.5', 2],
  [2.26, '0.5', 2.5],
  [-2.26, '0.5', -2.5],
  [0.3, '0.1', 0.3],
  [7, '5', 5],
])('%d in steps of %s is %d', (value, step, rounded) => {
  expect(round(value, step)).toBe(rounded);
});

test.each([
  [0, 10, '3', 0, 9],
  [5, 10, '2', 6, 10],
  [-3, 3, '2', -2, 2],
  [5, 12, '4', 8, 12],
  [0, 1.2, '0.4', 0, 1.2],
  [0.1, 0.9, '0.25', 0.1, 0.9],
])('from %d to %d in steps of %s it reaches from %d to %d', (min, max, step, first, last) => {
  expect(scaleOf({ min, max, step })).toEqual({ min: first, max: last, step });
});

test('a finger beside the line means its end, and one on it the nearest value', () => {
  const scale = { min: 0, max: 10, step: '1' };
  const values = [-50, 10, 109, 121, 210, 900].map((x) => valueAt(x, 220, scale));
  expect(values).toEqual([0, 0, 5, 6, 10, 10]);
  expect(valueAt(100, 220, { min: 0, max: 0, step: '1' })).toBe(0);
});

test('values have dots where a finger can tell them apart', () => {
  const scale = { min: 0, max: 10, step: '1' };
  expect([220, 190].map((width) => hasDots(width, scale))).toEqual([true, false]);
});

test('long names are cut, and numbers read without their unit', () => {
  expect(fixLength('x'.repeat(45))).toBe(`${'x'.repeat(36)} ...`);
  expect(fixLength('x'.repeat(40))).toHaveLength(40);
  expect(toNumber('-12.5 l')).toBe(-12.5);
});
