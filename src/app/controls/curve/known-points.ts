/** Tells the points of a curve apart while they move: the curve itself is only days and values. */
import type { Curve, CurvePoint } from './curve';

export interface KnownPoint extends CurvePoint {
  /** Its own for as long as it is in the curve. */
  readonly number: number;
  /** It has nothing in common with the one that stood here. */
  readonly isNew?: true;
}

let count = 0;

/** The points of a curve that has changed, each with the number that it had before. */
export function recognise(curve: Curve, before: readonly KnownPoint[]): KnownPoint[] {
  const left = [...before];
  const take = (isSame: (old: KnownPoint) => boolean) => {
    const at = left.findIndex(isSame);
    return at < 0 ? undefined : left.splice(at, 1)[0]?.number;
  };
  const still = curve.map(({ day, value }) =>
    take((old) => !old.isNew && old.day === day && old.value === value),
  );
  // One that others have pushed on keeps its amount.
  const pushed = curve.map(
    ({ value }, at) => still[at] ?? take((old) => !old.isNew && old.value === value),
  );
  return curve.map((point, at) => ({
    ...point,
    number: pushed[at] ?? take(() => true) ?? ++count,
  }));
}

/** The same points, of which this one is a new one from now on. */
export const forget = (points: readonly KnownPoint[], index: number): KnownPoint[] =>
  points.map((point, at) => (at === index ? { ...point, number: ++count, isNew: true } : point));
