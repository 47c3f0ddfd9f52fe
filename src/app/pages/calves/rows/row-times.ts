/**
 * How long ago a calf drank and how soon it may drink again. Feeders tell times by their own clock,
 * and a minute is added to each wait, so that a right that is due in seconds does not read 00:00.
 */
import type { Calf } from '../../../core/store/records';
import { intOf } from '../../../core/values';
import type { FarmView } from './farm-view';

const minute = 60;
export const day = 86_400;

/** Stands for "none" among the waits, and sorts before all of them. */
const noRight = -100_000;

export interface RowTimes {
  /** Now, on the feeder's clock. */
  local_time: number;
  /** Seconds until the calf may drink; negative once it may. */
  next_right: number;
  next_right_normalized_day?: number;
  next_right_concentrate: number;
  next_right_concentrate_normalized_day?: number;
  /** Seconds since the last visit: 0 when there was none, absent when the calf is no longer fed. */
  last_visit_timestamp?: number;
  last_visit_normalized_day?: number;
  /** Unix seconds. */
  last_visit_time?: number;
}

/** What the time filters compare. */
function wholeMinutes(seconds: number): number | undefined {
  return seconds ? minute * Math.floor(seconds / minute) : undefined;
}

function nextRightOf(calf: Calf, { local_time }: FarmView, difference: number, last: number) {
  const { CALF_next_right: right, CALF_day_amount: amount = Infinity } = calf;
  if (right === undefined || amount <= 300) return noRight;
  return Math.max(right, last) - local_time + difference + minute;
}

function nextMealOf(calf: Calf, { local_time }: FarmView, difference: number): number {
  const empty = calf.CALF_concentrate_stomach_empty_time;
  if (empty === undefined) return noRight;
  if (intOf(calf.CALF_STATUS_HAS_CONCENTRATE_RIGHT) !== 1) return empty - local_time + difference;
  const lastMeal = calf.last_visit?.[11];
  return (lastMeal || empty) - local_time + difference + minute;
}

export function timesOf(calf: Calf, farm: FarmView, isFinished: boolean): RowTimes {
  const difference = farm.isDemo ? 0 : (calf.time_diff ?? 0);
  const lastVisit = calf.CALF_last_visit_pj || calf.last_visit?.[1] || 0;
  const next_right = nextRightOf(calf, farm, difference, lastVisit);
  const next_right_concentrate = nextMealOf(calf, farm, difference);
  // A calf may have come since this minute has begun.
  const since = lastVisit && Math.max(farm.local_time - lastVisit - difference, 0) + minute;
  return {
    local_time: farm.local_time,
    next_right,
    next_right_normalized_day: wholeMinutes(next_right),
    next_right_concentrate,
    next_right_concentrate_normalized_day: wholeMinutes(next_right_concentrate),
    last_visit_timestamp: isFinished ? undefined : since,
    last_visit_normalized_day: wholeMinutes(since),
    last_visit_time: since ? farm.now - since : undefined,
  };
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

export function hoursAndMinutes(seconds: number): string {
  const minutes = Math.floor(Math.abs(seconds) / minute);
  return `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

/** Empty for a right that has been there for a while, unless the feeder lets it grow older. */
export function waitText(seconds: number, isAging: boolean): string {
  if (seconds === noRight) return '';
  if (Math.abs(seconds) > day) return '> 24';
  return isAging || seconds >= 0 ? hoursAndMinutes(seconds) : '';
}
