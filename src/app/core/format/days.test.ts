import { afterEach, expect, test, vi } from 'vitest';
import { toldDay } from './days';

afterEach(() => vi.unstubAllEnvs());

test.each(['America/Los_Angeles', 'UTC', 'Europe/Berlin', 'Pacific/Auckland'])(
  'in %s a day told by its midnight in UTC is that day, and any other moment stands for itself',
  (zone) => {
    vi.stubEnv('TZ', zone);
    const read = (utc: number) => new Date((toldDay(utc / 1000) ?? NaN) * 1000);
    expect(read(Date.UTC(2026, 2, 10))).toEqual(new Date(2026, 2, 10, 12));
    const moment = Date.UTC(2026, 2, 10, 0, 1);
    expect(read(moment).getTime()).toBe(moment);
  },
);
