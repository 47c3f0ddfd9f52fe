/** Whether the powders of a mix make a whole, as the feeder mixes just what its curves say. */
import type { Curve } from '../../controls/curve/curve';
import { pointsToDays } from './points-to-days';

export interface MixGap {
  day: number;
  /** What each part has on that day, in percent. */
  shares: readonly number[];
}

/** Shares are kept in tenths. */
const leastGap = 0.05;

/** The day on which the parts are furthest from 100 %; nothing when they always make it. */
export function gapOf(parts: readonly Curve[]): MixGap | undefined {
  const byDay = parts.map(pointsToDays);
  let [worst, most]: [MixGap | undefined, number] = [undefined, leastGap];
  for (const day of byDay[0]?.keys() ?? []) {
    const shares = byDay.map((values) => values[day] ?? 0);
    const gap = Math.abs(100 - shares.reduce((sum, share) => sum + share));
    // Of days that are equal but for the last digits, the first one.
    if (gap > most + 1e-6) [worst, most] = [{ day, shares }, gap];
  }
  return worst;
}
