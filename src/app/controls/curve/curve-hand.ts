/** A hand in the drawing of a curve: whether it holds a point, taps, or only scrolls the page. */
import type { Plot } from '../chart/chart.component';
import { lastDay, type Curve, type CurveRules, type Spot } from './curve';

/** Ends of the axes, which begin at 0. */
export interface Axes {
  day: number;
  value: number;
}

/** The next number that an axis can end with and still be marked evenly. */
export function roundUp(value: number): number {
  const unit = 10 ** Math.floor(Math.log10(value));
  const steps = [1, 1.2, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10];
  return (steps.find((step) => step * unit >= value) ?? 10) * unit;
}

/** `leastDay`: what else is drawn needs room until then. */
export function axesFor(
  curve: Curve,
  { measure, mostValue, reach }: CurveRules,
  leastDay = 10,
): Axes {
  const highest = Math.max(0, ...curve.map(({ value }) => measure.shown(value) ?? 0));
  const [day, value] = reach(curve.at(-1)?.day ?? 0, highest);
  return {
    day: Math.min(lastDay, roundUp(Math.max(day, leastDay))),
    // A curve without amounts needs room to be pulled up, and a machine may have more than one can type.
    value: Math.max(highest, Math.min(mostValue, roundUp(Math.max(value, mostValue / 10)))),
  };
}

/** The same, with more room where a point is taken to their end. */
export function grownFor({ day, value }: Spot, axes: Axes, curve: Curve, rules: CurveRules): Axes {
  if (day < axes.day - 5 && value < 0.95 * axes.value) return axes;
  const wanted = axesFor(curve, rules);
  return { day: Math.max(wanted.day, axes.day), value: Math.max(wanted.value, axes.value) };
}

/** From the drawing's corner. */
interface Pixel {
  x: number;
  y: number;
}

export interface Position extends Pixel {
  /** In ms. */
  time: number;
}

export const pixelOf = ({ day, value }: Spot, plot: Plot): Pixel => ({
  x: plot.left + day * plot.placeWidth,
  y: plot.top - value * plot.valueHeight,
});
const spotAt = ({ x, y }: Pixel, plot: Plot): Spot => ({
  day: (x - plot.left) / plot.placeWidth,
  value: (plot.top - y) / plot.valueHeight,
});

const distance = (a: Pixel, b: Pixel) => Math.hypot(a.x - b.x, a.y - b.y);

/** A finger that comes down this close to a point means it. */
const grasp = 22;
/** Nobody holds a finger quite still. */
const tremble = 6;
const longestTap = 500;

export class CurveHand {
  /** Of the point that it holds. */
  readonly index?: number;
  private isDragging = false;
  private last: Position;
  /** Where the point is. It keeps its distance to the finger, and so does not jump when that moves. */
  private spot: Spot = { day: 0, value: 0 };

  constructor(
    private readonly start: Position,
    spots: readonly Spot[],
    private plot: Plot,
  ) {
    this.last = start;
    const distances = spots.map((spot) => distance(pixelOf(spot, plot), start));
    const index = distances.indexOf(Math.min(...distances));
    const [spot, away = Infinity] = [spots[index], distances[index]];
    if (!spot || away > grasp) return;
    this.index = index;
    this.spot = spot;
  }

  /** Where the point is taken; nothing while none is. */
  drag(position: Position, plot: Plot): Spot | undefined {
    if (this.index === undefined) return undefined;
    this.isDragging ||= distance(position, this.start) > tremble;
    if (!this.isDragging) return undefined;
    // Axes that have grown since leave the point its value: it does not run away under a still hand.
    const { x, y } = pixelOf(this.spot, plot);
    this.spot = spotAt({ x: x + position.x - this.last.x, y: y + position.y - this.last.y }, plot);
    this.last = position;
    return this.spot;
  }

  /** Where it has tapped; nothing if it did something else, or beside the curve's room. */
  tap(position: Position, axes: Axes): Spot | undefined {
    const isShort = position.time - this.start.time < longestTap;
    if (this.isDragging || !isShort || distance(position, this.start) > tremble) return undefined;
    const spot = spotAt(position, this.plot);
    const isInside =
      spot.day >= 0 && spot.day <= axes.day && spot.value >= 0 && spot.value <= axes.value;
    return isInside || this.index !== undefined ? spot : undefined;
  }
}
