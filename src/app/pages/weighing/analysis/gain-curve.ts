/** How the daily gains of some months are spread, and which months are compared. */
import type { DateRange } from '../../../controls/pickers/calendar';
import { standardDeviation } from '../../../core/format/numbers';
import { secondsPerDay } from '../calves/calf-rows';
import type { PeriodRow } from './period-rows';

/** Both ends are the first day of a month, in Unix seconds. */
export type MonthRange = Required<DateRange>;

type FirstDayOfMonth = (time: number) => number;

/** The last months, and as many again or more before them: the month between them belongs to both. */
export function firstRanges(now: number, firstDay: FirstDayOfMonth): [MonthRange, MonthRange] {
  const start = firstDay(now - 90 * secondsPerDay);
  return [
    { start: firstDay(start - 180 * secondsPerDay), end: start },
    { start, end: firstDay(now) },
  ];
}

export function periodsIn(
  { start, end }: MonthRange,
  periods: readonly PeriodRow[],
  firstDay: FirstDayOfMonth,
): PeriodRow[] {
  return periods.filter(({ identifier_sort: middle }) => {
    const month = middle && firstDay(middle);
    return month && start <= month && month <= end;
  });
}

/** The first and the last month; nothing where there is none. */
export function rangeName(periods: readonly PeriodRow[]): string {
  return [...new Set([periods[0]?.month, periods.at(-1)?.month])].filter(Boolean).join(' - ');
}

/**
 * The normal curve through daily gains in g: at each of them the percentage of calves that gain as much,
 * to within 50 g. Where all gain alike there is no curve.
 */
export function gainCurve(gains: readonly number[]): [gain: number, percent: number][] {
  const mean = gains.reduce((sum, gain) => sum + gain, 0) / gains.length;
  const deviation = standardDeviation(gains);
  if (!(deviation > 0)) return [];
  const highest = 10_000 / (deviation * Math.sqrt(2 * Math.PI));
  return [...new Set(gains)]
    .sort((a, b) => a - b)
    .map((gain) => [gain, highest * Math.exp(-((gain - mean) ** 2) / (2 * deviation ** 2))]);
}
