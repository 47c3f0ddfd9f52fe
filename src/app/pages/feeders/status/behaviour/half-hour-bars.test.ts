import { expect, test } from 'vitest';
import { barLooks, barsOf } from './half-hour-bars';

const slot = {
  consumed: 0.5,
  aborted: 0.25,
  no_feeding_possible: 0.2,
  without_credit: 0.1,
  without_consum: 0.3,
};

test.each([
  [
    'first',
    [
      ['#00ff00', 10, 49, 50],
      ['#808080', 10, 100, 10],
      ['#ff0000', 10, 110, 30],
    ],
  ],
  [
    'generation110',
    [
      ['#00ff00', 11.75, 49, 50],
      ['#0000ff', 11.75, 101, 20],
      ['#808080', 11.75, 121, 10],
      ['#ff0000', 11.75, 131, 30],
    ],
  ],
  [
    'generation116',
    [
      ['#00ff00', 11.75, 49, 50],
      ['#ff0000', 11.75, 24, 25],
      ['#0000ff', 11.75, 101, 20],
      ['#808080', 11.75, 121, 10],
      ['#ffff00', 11.75, 131, 30],
    ],
  ],
] as const)('feeders of the kind %s draw a half hour', (look, expected) => {
  const bars = barsOf({ 1: slot }, barLooks[look], 500, 200);
  expect(bars.map(({ color, x, y, height }) => [color, x, y, height])).toEqual(expected);
});
