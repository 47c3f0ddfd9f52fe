/** A clock face whose values stand on one ring, the first at the top, the others clockwise. */

export interface Point {
  x: number;
  /** Downwards. */
  y: number;
}

/** Where a value stands, seen from the middle. */
export function pointOf(value: number, count: number, radius: number): Point {
  const angle = (2 * Math.PI * value) / count;
  return { x: radius * Math.sin(angle), y: -radius * Math.cos(angle) };
}

/** The value in the direction of a point, however far from the middle it is. */
export function valueAt({ x, y }: Point, count: number): number {
  const turn = Math.atan2(x, -y) / (2 * Math.PI);
  return (Math.round(turn * count) + count) % count;
}

/** What a face shows after a digit was typed, and whether another one may follow. */
export function typeDigit(typed: string, digit: string, count: number) {
  const both = Number(typed + digit) < count ? typed + digit : digit;
  const value = Number(both);
  return { typed: both, value, isWhole: both.length === 2 || value * 10 >= count };
}
