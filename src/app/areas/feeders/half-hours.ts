/** What a feeder's calves did in each half hour of a day. */
import { numberOf, recordOf } from '../../core/values';

const kinds = [
  'consumed',
  /** Broken off before the portion was drunk. */
  'aborted',
  'no_feeding_possible',
  'without_credit',
  'without_consum',
] as const;

export type VisitKind = (typeof kinds)[number];
export type HalfHour = Partial<Record<VisitKind, number>>;
/** By number, from 0 at midnight to 47. */
export type HalfHours = Readonly<Record<number, HalfHour>>;

export function readHalfHour(value: unknown): HalfHour {
  const slot = recordOf(value);
  return Object.fromEntries(
    kinds.flatMap((kind) => {
      const height = numberOf(slot[kind]);
      return height === undefined ? [] : [[kind, height]];
    }),
  );
}
