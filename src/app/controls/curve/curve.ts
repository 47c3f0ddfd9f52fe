/**
 * A curve over the days of a calf's life, as its machine stores it, and what a hand or a keyboard does
 * to it. Each function gives a curve that the machine can take as it is.
 */
import type { LabelKey } from '../../core/format/label-keys';
import type { Measure } from '../../core/format/measures';
import type { InputType } from '../input/input-rules';

export interface CurvePoint {
  readonly day: number;
  /** As stored: what nobody has touched keeps it, whatever the unit on screen. */
  readonly value: number;
}
export type Curve = readonly CurvePoint[];

export const lastDay = 255;
const mostPoints = 16;
/** Amounts are typed and shown to the ml or gram. */
export const mostDecimals = 3;

/** What machines differ in. All values are as shown, in the farm's unit. */
export interface CurveRules {
  measure: Measure;
  mostValue: number;
  /** Gives each point a day of its own, the first one day 0. Until then they stood in this order. */
  spread: <Point extends CurvePoint>(points: readonly Point[]) => Point[];
  /** How far the axes reach for the last day and the highest value. */
  reach: (day: number, value: number) => readonly [day: number, value: number];
  /**
   * Headings of the table. The day's also stands below the drawing. `rest` names what gets the
   * remainder, where the curve is the share of one part of a mix.
   */
  words: { day: LabelKey; action: LabelKey; rest?: LabelKey };
  /** What the first point says can change, but not that it is there. */
  isFirstFixed?: true;
  /** A typed day can be that of a neighbour, which then moves on. */
  canMeet?: true;
  /** The table adds no points beyond these. */
  mostRows?: number;
  /** The table removes a point without a question. */
  removesAtOnce?: true;
  /** Brings a value to one that the machine knows, where it does not know all of them. */
  snapDrawn?: (value: number) => number;
  snapTyped?: (value: number) => number;
  /** How values are typed. */
  field?: {
    type?: InputType;
    forbidden_numbers?: readonly number[];
    /** 0 or between these two. */
    display_allowed_range?: readonly [number, number];
  };
}

/** Where a hand is in the drawing. */
export interface Spot {
  day: number;
  value: number;
}

const clamp = (value: number, most: number) => Math.min(most, Math.max(0, value));
const asItIs = (value: number) => value;

/**
 * The nearest whole day and tenth that a point can have. One that was at `height` stays there until it
 * is taken up or down: gallons have hundredths.
 */
function settle(
  { day, value }: Spot,
  { mostValue, snapDrawn = asItIs }: CurveRules,
  height = Infinity,
): Spot {
  const isLevel = Math.abs(value - height) < 0.05;
  const settled = isLevel ? height : clamp(Math.round(value * 10) / 10, mostValue);
  return { day: clamp(Math.round(day), lastDay), value: snapDrawn(settled) };
}

/** Also gives the point as it is now: others may stand in its old place. */
export function dragPoint(
  curve: Curve,
  index: number,
  spot: Spot,
  rules: CurveRules,
): { curve: Curve; point?: CurvePoint } {
  const before = curve[index];
  if (!before) return { curve };
  const { day, value } = settle(spot, rules, rules.measure.shown(before.value));
  const moved: CurvePoint = {
    day: index === 0 && rules.isFirstFixed ? before.day : day,
    value: rules.measure.stored(value, before.value) ?? before.value,
  };
  const points = curve.with(index, moved).map((point) => ({ point, ...point }));
  const spread = rules.spread(points);
  return {
    curve: spread.map(({ day, value }) => ({ day, value })),
    point: spread.find(({ point }) => point === moved),
  };
}

export function addPoint(curve: Curve, spot: Spot, rules: CurveRules): Curve {
  const { day, value } = settle(spot, rules);
  const stored = rules.measure.stored(value);
  if (stored === undefined || curve.length >= mostPoints) return curve;
  return rules.spread([...curve, { day, value: stored }]);
}

/** The first and the last day that can be typed for a point: it stays between its neighbours. */
export function daysFor(curve: Curve, index: number, { canMeet }: CurveRules): [number, number] {
  const distance = canMeet ? 0 : 1;
  const [before, after] = [curve[index - 1], curve[index + 1]];
  return [before ? before.day + distance : 0, after ? after.day - distance : lastDay];
}

export function typePoint(
  curve: Curve,
  index: number,
  typed: Partial<Spot>,
  rules: CurveRules,
): Curve {
  const before = curve[index];
  if (!before) return curve;
  const { measure, snapTyped = asItIs } = rules;
  const { day = before.day, value } = typed;
  const stored = value === undefined ? undefined : measure.stored(snapTyped(value), before.value);
  return rules.spread(curve.with(index, { day, value: stored ?? before.value }));
}

/** Whether there is a free day behind a point, and room for one more. */
export function canAddBehind(curve: Curve, index: number, rules: CurveRules): boolean {
  const { mostRows = mostPoints } = rules;
  const [day = lastDay, next = lastDay + 1] = [curve[index]?.day, curve[index + 1]?.day];
  return curve.length < mostRows && next > day + 1;
}

export function addBehind(curve: Curve, index: number, rules: CurveRules): Curve {
  const point = curve[index];
  if (!point) return curve;
  return rules.spread(curve.toSpliced(index + 1, 0, { ...point, day: point.day + 1 }));
}

export function canRemove(curve: Curve, index: number, { isFirstFixed }: CurveRules): boolean {
  return curve.length > 1 && !(index === 0 && isFirstFixed);
}

export function removePoint(curve: Curve, index: number, rules: CurveRules): Curve {
  return rules.spread(curve.toSpliced(index, 1));
}

const byDay = <Point extends CurvePoint>(points: readonly Point[]) =>
  points.toSorted((a, b) => a.day - b.day);

/** A point on the day of another one goes on to the next day, and pushes those behind it. */
export function pushOn<Point extends CurvePoint>(points: readonly Point[]): Point[] {
  let free = 0;
  const pushed = byDay(points).map((point, at) => {
    const day = Math.max(point.day, free);
    free = day + 1;
    return { ...point, day: at === 0 ? 0 : day };
  });
  // Where the last ones have no room left, those before them make some.
  let last = lastDay;
  const moved = pushed.toReversed().map((point) => {
    const day = Math.min(point.day, last);
    last = day - 1;
    return { ...point, day };
  });
  return moved.toReversed();
}

/** From here on upwards, all days could be taken. */
const crowded = lastDay - mostPoints - 2;

/** A point on the day of another one takes the next free day, near the end the last one before it. */
export function findFree<Point extends CurvePoint>(points: readonly Point[]): Point[] {
  const sorted = byDay(points).map((point, at) => (at === 0 ? { ...point, day: 0 } : point));
  const held = new Set(sorted.map(({ day }) => day));
  const spread = sorted.map((point, at) => {
    let { day } = point;
    if (day !== sorted[at - 1]?.day) return point;
    const step = day > crowded ? -1 : 1;
    while (held.has(day)) day += step;
    held.add(day);
    return { ...point, day };
  });
  return byDay(spread);
}
