/** A calf's life on the feeder day by day, as its curve shows it. */
import { intOf, isRecord, numbered, numberOf, recordOf, timeOf } from '../../../core/values';
import type { CalfRow } from '../rows/calf-row';

export interface CalfDay {
  /** In days. */
  age: number;
  /** When the day began, in Unix seconds. */
  start: number;
  /** In ml: what the calf was to drink, what it drank, and what it left. */
  target: number;
  drunk: number;
  missing: number;
  /** In ml/min. */
  speed: number | null;
  /** In kg, on days when the calf was weighed. */
  weight: number | null;
}

/** The days of an answer, by the calf's age; numbers may come as text. */
type SentDays = Readonly<Record<string, unknown>>;

const daySeconds = 86400;
/** Whatever is older is no calf, but a number that stands in the wrong place. */
const oldest = 1000;

/** Days that the feeder left out are filled in: the calf drank nothing and was to drink nothing. */
export function daysOf(sent: unknown): CalfDay[] {
  const days: SentDays = numbered(sent) ?? {};
  const ages = Object.keys(days)
    .map(Number)
    .filter((age) => Number.isInteger(age) && age >= 0 && age <= oldest && isRecord(days[age]))
    .sort((a, b) => a - b);
  const [youngest = 0] = ages;
  const result: CalfDay[] = [];
  for (let age = youngest; age <= (ages.at(-1) ?? -1); age++) {
    const day = recordOf(days[age]);
    const start = timeOf(day['time_start']) ?? (result.at(-1)?.start ?? 0) + daySeconds;
    const target = intOf(day['amount']) ?? 0;
    const drunk = intOf(day['cons_amount']) ?? 0;
    result.push({
      age: intOf(day['age']) ?? age,
      start,
      target,
      drunk,
      missing: Math.max(0, target - drunk),
      speed: intOf(day['speed']) || null,
      weight: numberOf(day['weight']) ?? null,
    });
  }
  return result;
}

/**
 * The archive counts days from the birth, and shows no more than the calf was to drink. `birth` is
 * that of a calf whose feeder does not count them itself.
 */
export function archivedDaysOf(sent: unknown, birth?: number): CalfDay[] {
  const days: SentDays = numbered(sent) ?? {};
  return daysOf(sent).map((day) => {
    const since = birth
      ? day.start - birth
      : (intOf(recordOf(days[day.age])['boff_start']) ?? day.age * daySeconds);
    const age = Math.floor(since / daySeconds);
    return {
      ...day,
      age: age >= 0 && age <= oldest ? age : day.age,
      drunk: Math.min(day.drunk, day.target),
    };
  });
}

/** What the calf has left today can still be drunk. */
export function isOpenToday(
  { CALF_impossible_amount, local_time }: Pick<CalfRow, 'CALF_impossible_amount' | 'local_time'>,
  days: readonly CalfDay[],
): boolean {
  const today = days.at(-1);
  if (CALF_impossible_amount !== 0 || !today) return false;
  return today.start === local_time - (local_time % daySeconds) && today.missing > 0;
}
