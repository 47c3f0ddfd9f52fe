import { expect, test } from 'vitest';
import { clockAfter, forecastOf, readTanks, type HeatingTask } from './heating-forecast';

/** Heats a litre by 1 °C in half a second, and cools by 1 °C in 30 s. */
const row = [40, 70, 0, 20, 200, 0, 0, 30];
const tanks = readTanks({
  100: { heat_table: [row], delta_t: '2' },
  200: {
    heat_table: [row, [60, 70, 0, 20, 200, 0.01, -0.5, 90], [0, 70, 0, 101, 200, 0, 0, 99]],
    delta_t: 2,
  },
  300: { heat_table: [row], delta_t: 0 },
});

const task: HeatingTask = { process: 0, target: 45, start: 32, litres: 100 };
const told = (change: Partial<HeatingTask> = {}, size = 100) =>
  forecastOf({ ...task, ...change }, tanks[size])
    ?.map(
      ({ place, temperature, minutes }) =>
        `${place}:${temperature} ${clockAfter('06:00', minutes)}`,
    )
    .join(', ');

test.each<[string, Partial<HeatingTask>, size: number, string | undefined]>([
  [
    'pasteurising begins to cool at its own temperature',
    ...([{}, 100] as const),
    '0:32 06:00, 5:32 06:00, 38:63.4 06:26, 82:63.4 07:01, 95:45 07:10, 100:45 07:10',
  ],
  [
    'it is never over 63 °C in the end',
    ...([{ target: 70 }, 100] as const),
    '0:32 06:00, 5:32 06:00, 43:63.4 06:26, 94:63.4 07:01, 95:63 07:01, 100:63 07:01',
  ],
  [
    'heating has neither a rest nor a way down',
    ...([{ process: 2, target: 38 }, 100] as const),
    '0:32 06:00, 5:32 06:00, 95:38 06:05, 100:38 06:05',
  ],
  [
    'milk that is warm enough takes no time to heat',
    ...([{ process: 2, target: 30 }, 100] as const),
    '0:32 06:00, 5:32 06:00, 95:30 06:00, 100:30 06:00',
  ],
  [
    'all rows that fit add their part',
    ...([{ target: 62 }, 200] as const),
    '0:32 06:00, 5:32 06:00, 40:63.4 06:26, 89:63.4 07:01, 95:62 07:05, 100:62 07:05',
  ],
  ['a tank that heats nothing has no forecast', {}, 300, undefined],
  ['nor has one that nobody knows', {}, 50, undefined],
  ['nor has one with little milk', { litres: 19 }, 100, undefined],
  ['nor has cold milk', { start: 19 }, 100, undefined],
])('%s', (_, change, size, expected) => {
  expect(told(change, size)).toBe(expected);
});

test('clock times go on around midnight', () => {
  expect(
    [
      ['06:00', -70.67],
      ['00:30', -70.67],
      ['23:30', 45],
    ].map(([time, minutes]) => clockAfter(String(time), Number(minutes))),
  ).toEqual(['04:50', '23:20', '00:15']);
});
