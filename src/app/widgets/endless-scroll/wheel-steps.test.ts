import { expect, test } from 'vitest';
import { WheelSteps } from './wheel-steps';

const [pixels, lines] = [0, 1];
/** So many events, each with the same way to the side and down. */
const turn = (count: number, deltaX: number, deltaY: number, deltaMode = pixels) =>
  Array.from({ length: count }, () => ({ deltaMode, deltaX, deltaY }));

test.each([
  ['the parts of a swipe add up', turn(30, 0, 4), [1, 1]],
  ['those of a quick one as well', turn(5, 2, 40), [1, 1, 1, 1]],
  ['a notch is one row, however far it goes', turn(3, 0, 700), [1, 1, 1]],
  ['a notch in lines, too', turn(3, 0, -3, lines), [-1, -1, -1]],
  [
    'a notch after a swipe the other way is a whole one',
    [...turn(9, 0, 5), ...turn(1, 0, -50)],
    [-1],
  ],
  ['a swipe to the side moves nothing', turn(30, -40, 30), []],
  ['nor does one that stays where it is', [...turn(9, 0, 5), ...turn(9, 0, -5)], []],
])('%s', (_, events, expected) => {
  const wheel = new WheelSteps(50);
  expect(events.map((event) => wheel.take(event)).filter(Boolean)).toEqual(expected);
});
