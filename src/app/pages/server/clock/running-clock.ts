/**
 * A clock that hangs somewhere else: all that is known of it is its time zone, and by how much it is
 * ahead of the device's own. So it goes on through midnight, through the nights in which clocks change,
 * and while a phone sleeps.
 */
import { utcOffset } from '../../../core/format/dates';

/** Its date and time, in two texts as the server writes them. */
export interface Reading {
  readonly date: string;
  readonly time: string;
}

const offsetAt = (time: number, zone: string) => utcOffset(time / 1000, zone) * 1000;
const day = 86_400_000;

/**
 * Milliseconds by which a clock that shows "2027-01-02 07:12:33" is ahead; nothing for other texts. An
 * hour that comes twice is the one that is nearer to the device's time.
 */
export function aheadOf(
  reading: string | undefined,
  zone: string,
  now: number,
): number | undefined {
  const [date, time] = reading?.trim().split(/\s+/) ?? [];
  const shown = Date.parse(`${date}T${time}Z`);
  if (Number.isNaN(shown)) return undefined;
  const times = [shown - day, shown + day].map((near) => shown - offsetAt(near, zone));
  const isShown = (time: number) => time + offsetAt(time, zone) === shown;
  const differences = (times.some(isShown) ? times.filter(isShown) : times).map(
    (time) => time - now,
  );
  return differences.reduce((one, other) => (Math.abs(other) < Math.abs(one) ? other : one));
}

export function readingOf(ahead: number, zone: string, now: number): Reading {
  const then = now + ahead;
  const [date = '', time = ''] = new Date(then + offsetAt(then, zone)).toISOString().split(/[T.]/);
  return { date, time };
}
