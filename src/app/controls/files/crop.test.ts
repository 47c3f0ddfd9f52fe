import { expect, test } from 'vitest';
import { frameIn, limitedOffset, placeOn, shownSize, smallestZoom } from './crop';

const ratio = 19 / 9;
const frame = frameIn({ width: 1000, height: 800 }, ratio);
const square = { width: 1000, height: 1000 };

test('the frame leaves a margin where the window is short of room', () => {
  expect(frame).toEqual({ width: 950, height: 450 });
  const wide = frameIn({ width: 2000, height: 800 }, ratio);
  expect(wide.height).toBe(750);
  expect(wide.width).toBeCloseTo(1583.3, 1);
});

test('a picture covers the frame, and shrinks until it is inside', () => {
  expect(shownSize(square, frame, 1)).toEqual({ width: 950, height: 950 });
  const zoom = smallestZoom(square, frame);
  expect(zoom).toBeCloseTo(9 / 19);
  expect(shownSize(square, frame, zoom).height).toBeCloseTo(450);
});

test.each([
  ['up to its edge', { x: 0, y: 900 }, { x: 0, y: 250 }],
  ['down to its edge', { x: 0, y: -251 }, { x: 0, y: -250 }],
  ['not sideways', { x: 30, y: 20 }, { x: 0, y: 20 }],
])('it can be moved %s', (_, wanted, offset) => {
  const { x, y } = limitedOffset(wanted, { width: 950, height: 950 }, frame);
  expect([x, y]).toEqual([offset.x, offset.y]);
});

test('the result shows what the frame shows', () => {
  const surface = { width: 1520, height: 720 };
  const moved = placeOn(surface, { width: 950, height: 950 }, { x: 0, y: 250 }, frame);
  expect(moved).toEqual({ x: 0, y: 0, width: 1520, height: 1520 });
  const inside = placeOn(surface, { width: 450, height: 450 }, { x: 0, y: 0 }, frame);
  expect(inside).toEqual({ x: 400, y: 0, width: 720, height: 720 });
});
