/** How the curves of a taxi are drawn and typed, and how far one has been changed. */
import { findFree, type Curve, type CurveRules, type Spot } from '../../../../controls/curve/curve';
import type { Measures } from '../../../../core/format/measures';

/** Of the farm's unit, whichever that is. */
const mostMilk = 50;
/** With which a curve begins that had none. */
export const firstPoint: Spot = { day: 0, value: 2 };

/** While points move, the axes leave room around them. */
export const taxiCurveRules = ({ taxiMilk }: Measures, hasChanges: boolean): CurveRules => ({
  measure: taxiMilk.to(1),
  mostValue: mostMilk,
  spread: findFree,
  reach: (day, value) =>
    hasChanges ? [Math.max(30, day) + 20, Math.max(5, value) + 10] : [day + 10, value + 5],
  words: { day: 'days', action: 'action' },
  field: { digits: 1 },
  mostRows: 12,
  isFirstFixed: true,
  canMeet: true,
  removesAtOnce: true,
});

/** How many points are new, gone or others. */
export function changedPoints(before: Curve, now: Curve): number {
  const missing = (curve: Curve, other: Curve) =>
    curve.filter(({ day, value }) => !other.some((one) => one.day === day && one.value === value));
  return Math.max(missing(before, now).length, missing(now, before).length);
}
