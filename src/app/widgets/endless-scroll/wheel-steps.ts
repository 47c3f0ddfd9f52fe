/**
 * Turns what wheels and touchpads tell into steps of a list. A wheel tells each notch as a whole; a
 * touchpad tells a swipe in dozens of small parts, which add up to rows.
 */
import type { StepDirection } from './touch-scroll';

export class WheelSteps {
  /** Px that were no whole step yet. */
  private way = 0;

  constructor(private readonly stepHeight: number) {}

  /** One step at most for each event, however far the wheel was turned. */
  take(event: Pick<WheelEvent, 'deltaMode' | 'deltaX' | 'deltaY'>): StepDirection | undefined {
    // Firefox tells notches in lines, but only to those who read the mode before the distance.
    const { deltaMode, deltaX, deltaY } = event;
    // Nobody swipes quite straight to the side.
    if (Math.abs(deltaX) >= Math.abs(deltaY)) return undefined;
    const direction = deltaY > 0 ? 1 : -1;
    const isWhole = deltaMode > 0 || Math.abs(deltaY) > this.stepHeight;
    // Whoever turns back begins anew.
    if (this.way * direction < 0) this.way = 0;
    this.way += isWhole ? direction * this.stepHeight : deltaY;
    if (Math.abs(this.way) < this.stepHeight) return undefined;
    this.way -= direction * this.stepHeight;
    return direction;
  }
}
