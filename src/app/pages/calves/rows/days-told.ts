/**
 * What a calf drinks stays under the day for which its feeder told it: of a feeder that is silent since
 * yesterday nobody knows what was drunk today.
 */
import type { Calf } from '../../../core/store/records';
import { intOf } from '../../../core/values';
import type { FeederTime } from './farm-view';
import { day } from './row-times';

/** Seconds that a message may be on its way. */
const wayTime = 5;

/** By the feeder's calendar. */
export function daysSinceTold({ told, time = 0, time_diff = 0 }: Calf, farm: FeederTime): number {
  if (told === undefined || farm.isDemo) return 0;
  // What came with a list was told at the time that the list names: the new day may have begun on its way.
  const heard = told - time_diff;
  const last = time - heard < wayTime ? Math.max(time, heard) : heard;
  const date = (wallClock: number) => Math.floor(wallClock / day);
  return Math.max(date(farm.local_time - time_diff) - date(farm.localTimeOf(last)), 0);
}

/** The calf as its feeder would describe it today, as far as that is known. */
export function movedBy(days: number, calf: Calf): Calf {
  if (days === 0) return calf;
  const yesterday: Calf = days === 1 ? calf : {};
  const age = intOf(calf.CALF_age);
  return Object.assign({}, calf, {
    CALF_age: age === undefined ? undefined : age + days,
    CALF_day_amount: undefined,
    CALF_day_consumed: undefined,
    CALF_impossible_amount: undefined,
    CALF_day_speed: undefined,
    CALF_prev_day_amount: yesterday.CALF_day_amount,
    CALF_prev_day_consumed: yesterday.CALF_day_consumed,
    CALF_prev_day_speed: yesterday.CALF_day_speed,
    CALF_concentrate_day_amount: undefined,
    CALF_concentrate_day_consumed: undefined,
    CALF_concentrate_prev_day_amount: yesterday.CALF_concentrate_day_amount,
    CALF_concentrate_prev_day_consumed: yesterday.CALF_concentrate_day_consumed,
    // Its visits begin with those of today.
    has_history: false,
  });
}
