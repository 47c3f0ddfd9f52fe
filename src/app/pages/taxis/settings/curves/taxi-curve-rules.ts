/** How the curves of a taxi are drawn and typed, and how far one has been changed. */
import {
  findFree,
  mostDecimals,
  type Curve,
  type CurveRules,
} from '../../../../controls/curve/curve';
import type { Measures } from '../../../../core/format/measures';

/** In ml. */
const mostMilk = 50_000;
/** What becomes of one that had no points. */
export const newCurve: Curve = [{ day: 0, value: 2000 }];

/** While points move, the axes leave room around them. */
export function taxiCurveRules({ taxiMilk }: Measures, hasChanges: boolean): CurveRules {
  const measure = taxiMilk.upTo(mostDecimals);
  const litres = (count: number) => measure.shown(1000 * count) ?? 0;
  return {
    measure,
    mostValue: measure.atMost(mostMilk) ?? 0,
    spread: findFree,
    reach: (day, value) =>
      hasChanges
        ? [Math.max(30, day) + 20, Math.max(litres(5), value) + litres(10)]
        : [day + 10, value + litres(5)],
    words: { day: 'days', action: 'action' },
    mostRows: 12,
    isFirstFixed: true,
    canMeet: true,
    removesAtOnce: true,
  };
}

/** How many points are new, gone or others. */
export function changedPoints(before: Curve, now: Curve): number {
  const missing = (curve: Curve, other: Curve) =>
    curve.filter(({ day, value }) => !other.some((one) => one.day === day && one.value === value));
  return Math.max(missing(before, now).length, missing(now, before).length);
}
