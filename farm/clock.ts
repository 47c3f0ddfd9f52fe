/** The time on a farm. Feeders count it as if their wall clock showed UTC. */
import { daySeconds } from './drinking.ts';

export interface Clock {
  /** Unix seconds. */
  now: number;
  /** Seconds by which the farm's time zone is ahead of UTC. */
  offset: number;
  /** Days since 1970, and seconds since midnight, on the wall clock. */
  day: number;
  seconds: number;
  /** The last midnight of the wall clock. */
  midnight: number;
}

export function clockAt(now: number, timeZone: string): Clock {
  // The Swedish form is the ISO form.
  const wall = new Date(now * 1000).toLocaleString('sv-SE', { timeZone }).replace(' ', 'T');
  const local = Date.parse(`${wall}Z`) / 1000;
  const day = Math.floor(local / daySeconds);
  const midnight = day * daySeconds;
  return { now, offset: local - now, day, seconds: local - midnight, midnight };
}

/** The day of a moment near this one, in days since 1970 on the wall clock. */
export const dayAt = ({ offset }: Clock, time: number): number =>
  Math.floor((time + offset) / daySeconds);

/** The beginnings of the periods that have begun between two moments, in Unix seconds. */
export function* beginnings(every: number, before: Clock, { now }: Clock): Generator<number> {
  for (let at = (Math.floor(before.now / every) + 1) * every; at <= now; at += every) yield at;
}
