/** The time on a farm. Feeders count it as if their wall clock showed UTC. */
import { daySeconds } from './drinking.ts';

export interface Clock {
  /** Unix seconds. */
  now: number;
  /** Days since 1970, and seconds since midnight, on the wall clock. */
  day: number;
  seconds: number;
  /** The last midnight of the wall clock. */
  midnight: number;
}

/** Building one takes thirty times as long as reading it. */
const clocks = new Map<string, Intl.DateTimeFormat>();

/** What a wall clock shows at a moment, as if it were UTC. */
function shownAt(moment: number, timeZone: string): number {
  // The Swedish form is the ISO form.
  const clock =
    clocks.get(timeZone) ??
    new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
  clocks.set(timeZone, clock);
  return Date.parse(`${clock.format(moment * 1000).replace(' ', 'T')}Z`) / 1000;
}

export function clockAt(now: number, timeZone: string): Clock {
  const shown = shownAt(now, timeZone);
  const day = Math.floor(shown / daySeconds);
  const midnight = day * daySeconds;
  return { now, day, seconds: shown - midnight, midnight };
}

/** The moment at which a wall clock shows that, both in Unix seconds. */
export function whenShown(shown: number, timeZone: string): number {
  const offsetAt = (moment: number) => shownAt(moment, timeZone) - moment;
  // The clocks may be changed between that moment and the same time in UTC.
  return shown - offsetAt(shown - offsetAt(shown));
}

/** The beginnings of the periods that have begun between two moments, in Unix seconds. */
export function* beginnings(every: number, before: Clock, { now }: Clock): Generator<number> {
  for (let at = (Math.floor(before.now / every) + 1) * every; at <= now; at += every) yield at;
}
