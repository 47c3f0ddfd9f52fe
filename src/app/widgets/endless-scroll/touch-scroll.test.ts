import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Swipe } from '../gestures/swipe';
import { TouchScroll, type StepDirection } from './touch-scroll';

let steps: StepDirection[];
let scroll: TouchScroll;

beforeEach(() => {
  vi.useFakeTimers();
  steps = [];
  scroll = new TouchScroll(50, (direction) => steps.push(direction));
});
afterEach(() => vi.useRealTimers());

/** A finger that begins at 500 px, and goes so far in so many ms. */
function flick(distance: number, duration: number): void {
  scroll.begin({ x: 0, y: 500 });
  for (let time = 10; time <= duration; time += 10) {
    vi.advanceTimersByTime(10);
    scroll.follow({ x: 0, y: 500 + (distance * time) / duration });
  }
}

test('a finger moves one row for each height of one', () => {
  scroll.begin({ x: 0, y: 500 });
  const ways = [450, 449, 430, 400, 399, 470, 501].map((y) => {
    scroll.follow({ x: 0, y });
    return steps.join();
  });
  expect(ways).toEqual(['', '1', '1', '1', '1,1', '1,1,-1', '1,1,-1,-1']);
});

test.each([
  ['100 px upward in a tenth of a second', -100, 110, 19, 1],
  ['a long way down', 2000, 200, 48, -1],
  ['a slow drag', -40, 110, 0, 0],
  ['a short tap that slipped', -300, 90, 0, 0],
])('after %s the list rolls on', (_way, distance, duration, count, direction) => {
  flick(distance, duration);
  steps = [];
  scroll.end();
  vi.advanceTimersByTime(10_000);
  expect(steps).toHaveLength(count);
  expect(steps.every((step) => step === direction)).toBe(true);
});

test('a rolling list slows down, and stops under the next finger', () => {
  flick(-2000, 200);
  steps = [];
  scroll.end();
  vi.advanceTimersByTime(14 * 20);
  expect(steps).toHaveLength(14);
  vi.advanceTimersByTime(280);
  expect(steps.length).toBeLessThan(25);
  expect(scroll.begin({ x: 0, y: 0 })).toBe(true);
  const stopped = steps.length;
  vi.advanceTimersByTime(10_000);
  expect(steps).toHaveLength(stopped);
  expect(scroll.begin({ x: 0, y: 0 })).toBe(false);
});

test.each([
  [[[-196, 0]], 390, ['right']],
  [[[-195, 0]], 390, [undefined]],
  [[[196, 149]], 390, ['left']],
  [[[200, 0]], 1024, [undefined]],
  // Once a touch, however often it is told, and none while the finger is far above or below.
  [
    [
      [-201, 150],
      [-201, 0],
      [-201, 0],
      [300, 0],
    ],
    1024,
    [undefined, 'right', undefined, undefined],
  ],
])('the way %j over %i px is told as %j', (way, width, expected) => {
  const swipe = new Swipe({ x: 500, y: 500 });
  const told = way.map(([x = 0, y = 0]) => swipe.follow({ x: 500 + x, y: 500 + y }, width));
  expect(told).toEqual(expected);
});
