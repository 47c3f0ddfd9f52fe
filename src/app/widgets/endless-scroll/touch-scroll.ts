/** Turns the way of a finger into steps of a list, and a quick flick into a series that slows down. */
import type { Point } from '../gestures/swipe';

interface Sample {
  time: number;
  y: number;
}

/** 1 leads to later rows. */
export type StepDirection = 1 | -1;

/** Px per second, taken over the last tenth of one. */
const leastSpeed = 400;
const longestWait = 200;

export class TouchScroll {
  private reference?: number;
  private samples: Sample[] = [];
  private fling?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly stepHeight: number,
    private readonly step: (direction: StepDirection) => void,
  ) {}

  /** Tells whether the finger has stopped a list that still rolled. */
  begin({ y }: Point): boolean {
    const wasRolling = this.fling !== undefined;
    this.stop();
    this.reference = y;
    this.samples = [{ time: Date.now(), y }];
    return wasRolling;
  }

  /** One step at most for each move, and none before the finger has gone its height. */
  follow({ y }: Point): void {
    if (this.reference === undefined) return;
    this.samples.push({ time: Date.now(), y });
    if (this.samples.length > 100) this.samples.shift();
    const distance = this.reference - y;
    if (Math.abs(distance) <= this.stepHeight) return;
    const direction = distance > 0 ? 1 : -1;
    this.reference -= direction * this.stepHeight;
    this.step(direction);
  }

  end(): void {
    const { samples } = this;
    const isTouched = this.reference !== undefined;
    this.stop();
    const now = Date.now();
    const earlier = samples.findLast(({ time }) => time < now - 100);
    const latest = samples.at(-1);
    if (!isTouched || !earlier || !latest) return;
    const speed = 10 * (latest.y - earlier.y);
    if (Math.abs(speed) <= leastSpeed) return;
    const steps = Math.floor(Math.abs(speed) / this.stepHeight);
    this.roll(speed > 0 ? -1 : 1, steps);
  }

  private roll(direction: StepDirection, steps: number, done = 1): void {
    const wait = Math.max(20, (0.3 * done) ** 2);
    this.fling = setTimeout(() => {
      this.fling = undefined;
      this.step(direction);
      if (done + 1 < steps && wait <= longestWait) this.roll(direction, steps, done + 1);
    }, wait);
  }

  /** Forgets the finger and ends what still rolls. */
  stop(): void {
    clearTimeout(this.fling);
    this.fling = undefined;
    this.reference = undefined;
  }
}
