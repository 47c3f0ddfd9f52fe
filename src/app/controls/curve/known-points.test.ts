import { expect, test } from 'vitest';
import type { Curve } from './curve';
import { forget, recognise } from './known-points';

const curveOf = (...points: [day: number, value: number][]): Curve =>
  points.map(([day, value]) => ({ day, value }));

test.each([
  { what: 'typed', now: curveOf([0, 6], [12, 5], [20, 8]), known: 'abc' },
  { what: 'added', now: curveOf([0, 6], [1, 6], [10, 8], [20, 8]), known: 'a-bc' },
  { what: 'removed', now: curveOf([0, 6], [20, 8]), known: 'ac' },
  { what: 'removed in front', now: curveOf([0, 8], [20, 8]), known: 'bc' },
  { what: 'pushed on', now: curveOf([0, 6], [10, 7], [11, 8], [20, 8]), known: 'a-bc' },
  { what: 'dragged past another', forgotten: 1, now: curveOf([0, 6], [20, 8], [30, 7]), known: 'ac-' },
  { what: 'removed by hand', forgotten: 0, now: curveOf([0, 8], [20, 8]), known: 'bc' },
])('after a point was $what the others are known', ({ now, known, forgotten = -1 }) => {
  const before = recognise(curveOf([0, 6], [10, 8], [20, 8]), []);
  const names = new Map(before.map(({ number }, at) => [number, 'abc'[at]]));
  const after = recognise(now, forget(before, forgotten));
  expect(after.map(({ number }) => names.get(number) ?? '-').join('')).toBe(known);
}); // prettier-ignore
