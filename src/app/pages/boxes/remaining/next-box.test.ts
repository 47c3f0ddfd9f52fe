import { expect, test } from 'vitest';
import { followRows, nextOf, rowOf } from './next-box';

test.each([
  ['-----', 0],
  ['xx---', 2],
  ['xx--x', 2],
  ['x-x-', 3],
  ['xxx', undefined],
  ['', undefined],
])('of the boxes %j the next one is %j', (boxes, next) => {
  const list = [...boxes].map((sign, at) => ({
    at,
    remaining_amount: sign === 'x' ? 0 : undefined,
  }));
  expect(nextOf(list)?.at).toBe(next);
});

test('what was entered stays in its place until the box is fed anew', () => {
  const row = (box_id: number, dosing_id: number, remaining_amount?: number) =>
    rowOf({ taxi_id: 'Nord', box_id, dosing_id, remaining_amount });
  const known = [row(1, 1, 500), row(2, 1), row(3, 1, 0), row(4, 1)];
  // Somebody else has entered box 4, and the answer was on its way when box 3 was entered.
  expect(followRows(known, [row(2, 1), row(3, 1)])).toEqual(known.slice(0, 3));
  expect(followRows(known, [row(1, 2), row(2, 2)])).toEqual([row(3, 1, 0), row(1, 2), row(2, 2)]);
});
