/** The calendar of the date picker, in the device's own time zone. Times are Unix seconds. */
import { midnight, startOfDay } from '../../core/format/days';

const secondsPerDay = 86400;
const daysShown = 42;

export interface Month {
  year: number;
  /** 0 to 11. */
  month: number;
}

export interface DateRange {
  start?: number;
  end?: number;
}

/** What a page lets its users pick. */
export interface DateLimits {
  allow_past_dates?: boolean;
  allow_future_dates?: boolean;
  allow_today?: boolean;
  allowed_days_past?: number;
  allowed_days_future?: number;
  /** So many days from now on are still refused. Goes before `allowed_days_past`. */
  not_allowed_days_future?: number;
}

export interface DatepickerDay {
  /** The local midnight that begins it. */
  day_timestamp: number;
  date: number;
  is_today: boolean;
  not_in_month: boolean;
  can_be_picked: boolean;
  /** Only days that the page has expressly ruled out are drawn so. */
  looks_refused: boolean;
}

export const unixNow = () => Math.floor(Date.now() / 1000);

export function monthOf(time: number): Month {
  const day = new Date(time * 1000);
  return { year: day.getFullYear(), month: day.getMonth() };
}

export function startOfMonth({ year, month }: Month): number {
  return midnight(year, month, 1);
}

/** The moment that stands for a whole day, so that no time zone near by makes it another one. */
export function noonOf(time: number, later = 0): number {
  return startOfDay(time, later) + secondsPerDay / 2;
}

/** The same day of the month in another one, or its last day where it is shorter. */
export function sameDayIn({ year, month }: Month, time: number): number {
  const lastDate = new Date(year, month + 1, 0).getDate();
  return midnight(year, month, Math.min(new Date(time * 1000).getDate(), lastDate));
}

/** The first and the last allowed moment, where there is one. */
function allowedTime(limits: DateLimits, now: number): DateRange {
  const { allowed_days_past, allowed_days_future, not_allowed_days_future } = limits;
  const fromNow = (days?: number) => (days === undefined ? undefined : now + days * secondsPerDay);
  return {
    start: fromNow(not_allowed_days_future ?? (allowed_days_past && -allowed_days_past)),
    end: fromNow(allowed_days_future),
  };
}

/** Six weeks from Monday on, with the first of the month in the first of them. */
export function daysInMonth(shown: Month, limits: DateLimits, now: number): DatepickerDay[] {
  const first = startOfMonth(shown);
  const weekday = (new Date(first * 1000).getDay() + 6) % 7;
  const today = startOfDay(now);
  const { start = -Infinity, end = Infinity } = allowedTime(limits, now);

  return Array.from({ length: daysShown }, (_, index) => {
    const day_timestamp = startOfDay(first, index - weekday);
    const is_today = day_timestamp === today;
    const isOutside = day_timestamp < start || day_timestamp > end;
    const allowed = is_today
      ? (limits.allow_today ?? true)
      : day_timestamp < today
        ? limits.allow_past_dates
        : limits.allow_future_dates;
    return {
      day_timestamp,
      date: new Date(day_timestamp * 1000).getDate(),
      is_today,
      not_in_month: monthOf(day_timestamp).month !== shown.month,
      can_be_picked: allowed === true && !isOutside,
      looks_refused: !is_today && (allowed === false || isOutside),
    };
  });
}

/** The years to choose from, without a gap. `shown` are dates whose years are offered in any case. */
export function offeredYears(limits: DateLimits, now: number, ...shown: number[]): number[] {
  const current = monthOf(now).year;
  const { start, end } = allowedTime(limits, now);
  const years = [now, start, end, ...shown].flatMap((time) => (time ? monthOf(time).year : []));
  const isOpen = start === undefined && end === undefined;
  if (isOpen) years.push(current - 10);
  if (limits.allow_future_dates && (isOpen || limits.not_allowed_days_future !== undefined)) {
    years.push(current + 10);
  }
  const first = Math.min(...years);
  return Array.from({ length: Math.max(...years) - first + 1 }, (_, index) => first + index);
}

/** One month on or back. At the ends of the offered years it goes round within the year. */
export function stepMonth({ year, month }: Month, step: 1 | -1, years: readonly number[]): Month {
  const next = (month + step + 12) % 12;
  const isOtherYear = next !== month + step && years.includes(year + step);
  return { year: isOtherYear ? year + step : year, month: next };
}

/**
 * What a pick makes of a range of days. A pick inside moves the nearer end, and a pick on an end
 * makes the range of that one day longer, or the longer one shorter, by a day.
 */
export function extendRange({ start, end }: DateRange, pick: number): DateRange {
  if (start === undefined) return { start: pick };
  if (end === undefined) return ordered(start, pick);
  let day = pick;
  if (day === start) day = noonOf(day, 1);
  if (day === end) day = noonOf(day, -1);
  if (day < start) return { start: day, end };
  if (day > end || day - start > end - day) return { start, end: day };
  return ordered(day, end);
}

export function ordered(one: number, other: number): DateRange {
  return { start: Math.min(one, other), end: Math.max(one, other) };
}
