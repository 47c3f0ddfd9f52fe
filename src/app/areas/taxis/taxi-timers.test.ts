import { expect, test } from 'vitest';
import { nextTimers, programmeOf, readTimers } from './taxi-timers';

const hour = 3600;

test.each([
  { now: 12, order: ['14:00', '20:00', '05:30', '06:00'], tomorrow: 2 },
  { now: 0, order: ['05:30', '06:00', '14:00', '20:00'], tomorrow: 0 },
  { now: 6, order: ['06:00', '14:00', '20:00', '05:30'], tomorrow: 1 },
  { now: 23, order: ['05:30', '06:00', '14:00', '20:00'], tomorrow: 4 },
])('at $now o’clock the timers come in the order $order', ({ now, order, tomorrow }) => {
  const timer = (time: string, seconds: number, state: unknown = 1) => ({
    time,
    state,
    utc_timestamp: String(seconds),
  });
  const sent = [
    timer('20:00', 20 * hour),
    timer('06:00', 6 * hour, '2'),
    timer('09:00', 9 * hour, 0),
    timer('14:00', 14 * hour),
    timer('05:30', 5.5 * hour),
  ];
  const next = nextTimers(readTimers({ timer: sent }), now * hour);
  expect(next.map(({ time }) => time)).toEqual(order);
  expect(next.filter(({ isTomorrow }) => isTomorrow)).toHaveLength(tomorrow);
});

test('a programme has the name that fits the unit in which the farm measures milk', () => {
  expect([0, 1, 3, 4].map((process) => programmeOf(process, '9'))).toEqual([
    ...['pa_63_35', 'wb_60_60', 'wb_60_70'],
    undefined,
  ]);
  expect(programmeOf(0, 7)).toBe('pa_146_35');
});
