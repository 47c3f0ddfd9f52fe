import { expect, test } from 'vitest';
import { nextOf } from './next-box';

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
