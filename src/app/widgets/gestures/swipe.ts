/** Tells a swipe to the side from a scroll and from a tap. */

export interface Point {
  x: number;
  y: number;
}

/** Names what the content does: it goes right, to the next column, when the finger goes left. */
export type SwipeDirection = 'right' | 'left';

const leastDistance = 200;
const mostDrift = 150;

/** The first finger's place in the window; nothing when the event has none. */
export function fingerOf({ touches }: TouchEvent): Point | undefined {
  const [touch] = touches;
  return touch && { x: touch.clientX, y: touch.clientY };
}

export class Swipe {
  private done = false;

  constructor(private readonly start: Point) {}

  /**
   * A swipe takes more than half the width or 200 px, and is over once it was told. While the finger
   * is far above or below where it began, it scrolls.
   */
  follow({ x, y }: Point, width: number): SwipeDirection | undefined {
    const distance = this.start.x - x;
    const isFar = Math.abs(distance) > Math.min(width / 2, leastDistance);
    if (this.done || !isFar || Math.abs(this.start.y - y) >= mostDrift) return undefined;
    this.done = true;
    return distance > 0 ? 'right' : 'left';
  }
}
