import { expect, test } from 'vitest';
import { followRows, nextOf, rowOf } from './next-box';

test.each([
  ['-----', 0],
  ['xx---', 2],
  ['xx--x', 2],
  ['x-x-', 3],
  // Whoever begins at the other end does not call anybody away from his own row.
  ['xx--oo-', 2],
  ['xxoo-', 4],
  ['xxx', undefined],
  ['', undefined],
])('of the boxes %j the next one is %j', (boxes, next) => {
  const list = [...boxes].map((sign, at) => ({
    at,
    remaining_amount: sign === 'x' ? 0 : undefined,
    isByOthers: sign === 'o',
  }));
  expect(nextOf(list)?.at).toBe(next);
});

const row = (box_id: number, dosing_id: number, remaining_amount?: number, velmora = 'Nord') =>
  rowOf({ taxi_id: 'A', box_id, dosing_id, remaining_amount, velmora });
const answer = (...boxes: ReturnType<typeof row>[]) => [{ velmora: 'Nord', boxes }];

test('what was entered stays in its place until the box is fed anew', () => {
  const known = [row(1, 1, 500), row(2, 1), row(3, 1, 0)];
  // The answer was on its way when box 3 was entered.
  expect(followRows(known, answer(row(2, 1), row(3, 1)))).toEqual(known);
  expect(followRows(known, answer(row(1, 2), row(2, 2)))).toEqual([
    row(3, 1, 0),
    row(1, 2),
    row(2, 2),
  ]);
});

test('what a server misses no more was entered by others, unless it comes from here', () => {
  const unanswered = { ...row(3, 1), sent: 700 };
  const elsewhere = row(1, 1, undefined, 'Sued');
  const known = [row(1, 1), row(2, 1), unanswered, elsewhere];
  const followed = followRows(known, answer(row(2, 1)));
  expect(followed).toEqual([
    { ...row(1, 1), isByOthers: true },
    row(2, 1),
    { ...unanswered, remaining_amount: 700 },
    elsewhere,
  ]);
  // Once its box is fed anew, nobody asks for the last round any more.
  expect(followRows(followed, answer(row(1, 2), row(2, 1)))).toEqual([
    ...followed.slice(1),
    row(1, 2),
  ]);
});
