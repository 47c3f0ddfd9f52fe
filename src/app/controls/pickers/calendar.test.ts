import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  daysInMonth,
  extendRange,
  noonOf,
  offeredYears,
  sameDayIn,
  stepMonth,
  type DateLimits,
} from './calendar';

beforeEach(() => vi.stubEnv('TZ', 'Europe/Berlin'));
afterEach(() => vi.unstubAllEnvs());

const at = (text: string) => new Date(text).getTime() / 1000;
const day = (date: number) => at(`2024-05-${String(date).padStart(2, '0')}T12:00`);
const now = at('2024-05-15T10:00+02:00');

test.each([
  ['begins on a Monday', { year: 2024, month: 0 }, '2024-01-01', 0, 11],
  ['begins on a Sunday', { year: 2024, month: 8 }, '2024-08-26', 6, 6],
  ['changes to summer time', { year: 2024, month: 2 }, '2024-02-26', 4, 7],
])('a month that %s has six whole weeks', (_, month, first, before, after) => {
  const days = daysInMonth(month, {}, now);
  expect(days).toHaveLength(42);
  expect(days[0]?.day_timestamp).toBe(at(`${first}T00:00`));
  const inMonth = days.map((day) => !day.not_in_month);
  expect(inMonth.indexOf(true)).toBe(before);
  expect(41 - inMonth.lastIndexOf(true)).toBe(after);
  expect(
    new Set(days.map(({ day_timestamp }) => new Date(day_timestamp * 1000).getHours())),
  ).toEqual(new Set([0]));
});

test('noon is twelve hours after midnight, also when the clock goes forward that day', () => {
  expect(noonOf(at('2024-03-15T23:59'))).toBe(at('2024-03-15T12:00'));
  expect(noonOf(at('2024-03-31T08:00'))).toBe(at('2024-03-31T13:00'));
  expect(noonOf(at('2024-03-30T08:00'), 2)).toBe(at('2024-04-01T12:00'));
});

describe('which days can be picked (P), and which look refused (r)', () => {
  test.each<[string, DateLimits]>([
    // 13 to 17 May; today is the 15th.
    ['- - P - -', {}],
    ['P P P - -', { allow_past_dates: true }],
    ['r r P P P', { allow_past_dates: false, allow_future_dates: true }],
    ['P P - r r', { allow_past_dates: true, allow_future_dates: false, allow_today: false }],
    ['r P P - -', { allow_past_dates: true, allowed_days_past: 2 }],
    ['- - P P r', { allow_future_dates: true, allowed_days_future: 1 }],
    ['r r - r P', { allow_past_dates: true, allow_future_dates: true, not_allowed_days_future: 1 }],
  ])('%s with %o', (expected, limits) => {
    const days = daysInMonth({ year: 2024, month: 4 }, limits, now)
      .filter((day) => !day.not_in_month)
      .slice(12, 17);
    expect(
      days.map((day) => (day.looks_refused ? 'r' : day.can_be_picked ? 'P' : '-')).join(' '),
    ).toBe(expected);
    expect(days.some((day) => day.looks_refused && day.can_be_picked)).toBe(false);
  });
});

test.each<[DateLimits, number, number]>([
  [{}, 2014, 2024],
  [{ allow_future_dates: true }, 2014, 2034],
  [{ allowed_days_past: 800 }, 2022, 2024],
  [{ allowed_days_future: 800, allow_future_dates: true }, 2024, 2026],
  [{ not_allowed_days_future: 1 }, 2024, 2024],
  [{ not_allowed_days_future: 1, allow_future_dates: true }, 2024, 2034],
])('%o offers the years from %i to %i', (limits, first, last) => {
  const years = offeredYears(limits, now);
  expect([years[0], years.at(-1), years.length]).toEqual([first, last, last - first + 1]);
});

test('the year of a date on show is offered in any case', () => {
  expect(offeredYears({}, now, at('2010-01-01T00:00'))[0]).toBe(2010);
});

test.each([
  [2023, 11, 1, 2024, 0],
  [2024, 0, -1, 2023, 11],
  [2024, 4, 1, 2024, 5],
  [2024, 11, 1, 2024, 0],
  [2023, 0, -1, 2023, 11],
] as const)('from %i/%i a step of %i leads to %i/%i', (year, month, step, toYear, toMonth) => {
  expect(stepMonth({ year, month }, step, [2023, 2024])).toEqual({ year: toYear, month: toMonth });
});

test('the last of a long month becomes the last of a short one', () => {
  expect(sameDayIn({ year: 2024, month: 1 }, at('2024-01-31T00:00'))).toBe(at('2024-02-29T00:00'));
});

test.each([
  ['the first', [5], [5, undefined]],
  ['the second before the first', [10, 5], [5, 10]],
  ['the same day twice', [5, 5], [5, 5]],
  ['the same day three times', [5, 5, 5], [5, 6]],
  ['inside, nearer to the start', [5, 10, 7], [7, 10]],
  ['inside, nearer to the end', [5, 10, 9], [5, 9]],
  ['before', [5, 10, 3], [3, 10]],
  ['after', [5, 10, 12], [5, 12]],
  ['the start again', [5, 10, 5], [6, 10]],
  ['the end again', [5, 10, 10], [5, 9]],
])('a range takes a pick: %s', (_, picks, [start, end]) => {
  const range = picks.map(day).reduce(extendRange, {});
  expect(range).toEqual({ start: start && day(start), ...(end && { end: day(end) }) });
});
