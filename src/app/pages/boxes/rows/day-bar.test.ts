import { expect, test } from 'vitest';
import { dayBarOf, type Day } from './day-bar';

interface Amounts {
  consumed?: number;
  validated?: number;
  remaining?: number;
  target?: number;
}

const boxWith = (day: Day, { consumed, validated, remaining, target }: Amounts) => ({
  taxi_id: 'A',
  box_number: 1,
  [`amount_consumed${day}`]: consumed,
  [`amount_consumed_validated${day}`]: validated,
  [`amount_remaining${day}`]: remaining,
  [`amount_target${day}`]: target,
});

/** Widths from the left: confirmed, given, still to come, left or missed. */
type Widths = [green: number, yellow: number, grey: number, red: number];

test.each<[Day, Amounts, number | undefined, Widths]>([
  ['', { validated: 800, remaining: 300, consumed: 200, target: 1000 }, 700, [50, 20, 0, 30]],
  ['', { validated: 100, remaining: 300, consumed: 500, target: 1000 }, 300, [0, 30, 40, 30]],
  ['', { consumed: 1500, target: 1000 }, 1500, [0, 100, 0, 0]],
  ['', { remaining: 300 }, undefined, [0, 100, 0, 0]],
  ['', { consumed: 0, remaining: 300, target: 0 }, 0, [0, 0, 0, 100]],
  ['_yesterday', { validated: 600, consumed: 200, target: 1000 }, 800, [60, 20, 0, 20]],
  ['_yesterday', { validated: 900, consumed: 300, target: 1000 }, 1200, [90, 10, 0, 0]],
  ['_yesterday', { consumed: 300 }, 300, [0, 0, 0, 0]],
])('of the milk%s %o was drunk %s, drawn as %j', (day, amounts, consumed, widths) => {
  const bar = dayBarOf(boxWith(day, amounts), day);
  const { width_green, width_yellow, width_grey, width_red } = bar ?? {};
  expect(bar?.consumed).toBe(consumed);
  expect([width_green, width_yellow, width_grey, width_red]).toEqual(widths);
});

test('a taxi that tells no amounts gives no bar', () => {
  expect(dayBarOf(boxWith('', {}), '')).toBeUndefined();
});
