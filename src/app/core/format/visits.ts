/** Prepares a calf's visits to the feeder for the bar that shows its day. */
import type { CalfHistoryDay, HistoryVisit } from '../store/records';
import { isRecord } from '../values';

export interface DecoratedVisit extends HistoryVisit {
  /** Where on the day the visit began, with two decimals; false outside of the day. */
  percent_boff_start?: string | false;
  color?: string;
  /** The calf drank nothing. */
  is_red?: boolean;
  /** It came before its next feeding right and got nothing. */
  is_grey?: boolean;
  half_hour?: {
    val: number;
    consumed: number;
    /** Seconds in the feeder of a calf that might have drunk. */
    without_consum: number;
    /** Seconds in the feeder of a calf without a feeding right. */
    without_credit: number;
  };
}

/** One day of a calf table row. */
export interface CalfDay {
  history?: CalfHistoryDay;
  sum_consumptions?: number;
  successful_visits?: number;
  average_speed?: number;
  visits_is_object?: boolean;
}

/** `dayStart` is midnight as the feeder's own clock tells it. */
export function decorateVisit(
  visit: HistoryVisit,
  dayStart: number,
  dayLength: number,
  halfHour: number,
): DecoratedVisit {
  const { time_start = NaN, time_end = NaN, time_next_right, consumed, visit_amount } = visit;
  const percent = (100 * (time_start - dayStart)) / dayLength;
  const is_red = !consumed;
  const is_grey =
    is_red && !visit_amount && Boolean(time_next_right && time_start < time_next_right);
  const wasted = is_red ? time_end - time_start : 0;
  const hadRight = Boolean(time_next_right && time_next_right < time_start);
  return Object.assign(visit, {
    percent_boff_start: percent >= 0 && percent <= 100 && percent.toFixed(2),
    color: is_grey ? '#808080' : is_red ? '#ff0000' : '#00ff00',
    is_red,
    is_grey,
    half_hour: {
      val: halfHour,
      consumed: consumed ?? 0,
      without_consum: hadRight ? wasted : 0,
      without_credit: hadRight ? 0 : wasted,
    },
  });
}

export function sumVisits<Day extends CalfDay>(day: Day, dayStart: number, dayLength: number): Day {
  const visits = Object.values(day.history?.visits ?? {});
  for (const visit of visits) decorateVisit(visit, dayStart, dayLength, 0);
  const sum = (amount: (visit: HistoryVisit) => number) =>
    visits.reduce((total, visit) => total + amount(visit), 0);

  const consumed = sum((visit) => visit.consumed ?? 0);
  const weighted = sum((visit) => (visit.consumed ?? 0) * (visit.speed ?? 0));
  day.sum_consumptions = Math.round(consumed * 10) / 10;
  day.successful_visits = visits.filter((visit) => visit.consumed).length;
  if (consumed !== 0) day.average_speed = Math.floor(weighted / consumed);
  day.visits_is_object = isRecord(day.history?.visits);
  return day;
}
