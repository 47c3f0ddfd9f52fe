/** What a curve says for each day, not only for those that have a point. */
import type { Curve } from '../../controls/curve/curve';

/** Until here charts go on with the last value. */
const end = 300;

/** Its values by day. A curve that begins later rises from nothing on day 0. */
export function pointsToDays(curve: Curve): number[] {
  const [first] = curve;
  const points = first?.day === 0 ? curve : [{ day: 0, value: 0 }, ...curve];
  return Array.from({ length: end + 1 }, (_, day) => {
    const next = points.findIndex((point) => point.day > day);
    const [before, after] = [points.at(next < 0 ? -1 : next - 1), points[next]];
    if (!before || !after) return before?.value ?? 0;
    const slope = (after.value - before.value) / (after.day - before.day);
    return before.value + (day - before.day) * slope;
  });
}
