import { expect, test } from 'vitest';
import { cursorHeight, progressOf, rowAt } from './scroll-bar';

test.each([
  ['a thousand rows', { area: 600, rows: 1000, capacity: 12, first: 495, last: 506 }, 50, 275],
  ['few more than fit', { area: 600, rows: 20, capacity: 12, first: 1, last: 12 }, 360, 0],
  ['one more than fits', { area: 600, rows: 13, capacity: 12, first: 2, last: 13 }, 540, 60],
  ['a low list', { area: 50, rows: 100, capacity: 1, first: 100, last: 100 }, 45, 5],
  ['no row beside the view', { area: 600, rows: 12, capacity: 12, first: 1, last: 12 }, 540, 0],
])('with %s the cursor has its place', (_rows, position, height, top) => {
  expect(cursorHeight(position)).toBeCloseTo(height);
  expect(progressOf(position) * (position.area - height)).toBeCloseTo(top);
});

test.each([
  [-20, 0],
  [0, 0],
  [275, 499],
  [550, 999],
  [900, 999],
])('a cursor held at %i px leads to row %i', (top, row) => {
  expect(rowAt(top, { area: 600, rows: 1000, capacity: 12, first: 1, last: 12 })).toBe(row);
});
