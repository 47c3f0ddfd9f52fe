/**
 * A clock that stands somewhere else: all that is known of it is by how much it is ahead of the device's
 * own. So it goes on through midnight and while a phone sleeps, and needs no counting.
 */

/** Its date and time, in two texts as the server writes them. */
export interface Reading {
  readonly date: string;
  readonly time: string;
}

/** Milliseconds by which "2027-01-02 07:12:33" is ahead of the device's UTC; nothing for other texts. */
export function aheadOf(reading: string | undefined, now: number): number | undefined {
  const [date, time] = reading?.trim().split(/\s+/) ?? [];
  const then = Date.parse(`${date}T${time}Z`);
  return Number.isNaN(then) ? undefined : then - now;
}

export function readingOf(ahead: number, now: number): Reading {
  const [date = '', time = ''] = new Date(now + ahead).toISOString().split(/[T.]/);
  return { date, time };
}
