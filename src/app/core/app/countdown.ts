import { computed, DestroyRef, inject, signal, type Signal } from '@angular/core';
import { writeDuration } from '../format/dates';

export interface Countdown {
  /** Seconds, from the first one on; nothing while none runs. */
  readonly left: Signal<number | undefined>;
  /** The same in hours, minutes and seconds. */
  readonly text: Signal<string | undefined>;
  start: (seconds: number) => void;
  stop: () => void;
}

/**
 * Tells when a time is over, unless it is stopped before. It goes by the clock, as a window in the
 * background and a phone that sleeps get no tick for minutes.
 */
export function injectCountdown(over: () => void): Countdown {
  const left = signal<number | undefined>(undefined);
  let timer: ReturnType<typeof setInterval> | undefined;
  const stop = () => {
    clearInterval(timer);
    left.set(undefined);
  };
  inject(DestroyRef).onDestroy(stop);
  return {
    left: left.asReadonly(),
    text: computed(() => {
      const seconds = left();
      return seconds === undefined ? undefined : writeDuration(seconds);
    }),
    start(seconds) {
      const end = Date.now() + seconds * 1000;
      stop();
      timer = setInterval(() => {
        const seconds = Math.round((end - Date.now()) / 1000);
        if (seconds > 0) return left.set(seconds);
        stop();
        over();
      }, 1000);
    },
    stop,
  };
}
