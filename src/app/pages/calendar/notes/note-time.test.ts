import { afterEach, expect, test, vi } from 'vitest';
import { midnight } from '../../../core/format/days';
import { timeOnDay } from './note-time';

afterEach(() => void vi.unstubAllEnvs());

test('a note stands at its time by the clock on the wall, also on the day when clocks are changed', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const spring = midnight(2027, 2, 28);
  expect(timeOnDay(spring, 0, 0)).toBe(spring);
  expect(new Date(timeOnDay(spring, 7, 5) * 1000).toISOString()).toBe('2027-03-28T05:05:00.000Z');
});
