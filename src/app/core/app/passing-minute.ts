/** The time by which ages and waits are shown: one signal for all of them, new with every minute. */
import { signal } from '@angular/core';

const thisMinute = () => Math.floor(Date.now() / 60_000) * 60;

export class PassingMinute {
  /** Unix seconds of the minute's beginning. */
  readonly minute = signal(thisMinute());
  private timer?: ReturnType<typeof setTimeout>;

  /** Also when the device wakes up: timers slept with it. */
  readonly run = (): void => {
    this.minute.set(thisMinute());
    clearTimeout(this.timer);
    this.timer = setTimeout(this.run, 60_000 - (Date.now() % 60_000));
  };

  stop(): void {
    clearTimeout(this.timer);
  }
}
