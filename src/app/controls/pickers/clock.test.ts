import { expect, test } from 'vitest';
import { pointOf, typeDigit, valueAt } from './clock';

test.each([
  ['top', 0, -1, 0, 0],
  ['right', 1, 0, 6, 15],
  ['bottom', 0, 1, 12, 30],
  ['left', -1, 0, 18, 45],
  ['a little left of the top', -0.01, -1, 0, 0],
  ['between top and right, near the middle', 0.1, -0.1, 3, 8],
  ['outside', 40, -1, 6, 15],
])('%s', (_, x, y, hour, minute) => {
  expect([valueAt({ x, y }, 24), valueAt({ x, y }, 60)]).toEqual([hour, minute]);
});

test('every value lies where it is found again', () => {
  for (const count of [24, 60]) {
    const values = Array.from({ length: count }, (_, value) => value);
    expect(values.map((value) => valueAt(pointOf(value, count, 88), count))).toEqual(values);
  }
});

test.each([
  ['07', 24, [0, 7], [false, true]],
  ['23', 24, [2, 23], [false, true]],
  ['7', 24, [7], [true]],
  ['29', 24, [2, 9], [false, true]],
  ['45', 60, [4, 45], [false, true]],
])('typing %s on a face of %i', (digits, count, values, ends) => {
  let typed = '';
  const steps = [...digits].map((digit) => {
    const step = typeDigit(typed, digit, count);
    typed = step.typed;
    return step;
  });
  expect(steps.map(({ value }) => value)).toEqual(values);
  expect(steps.map(({ isWhole }) => isWhole)).toEqual(ends);
});
