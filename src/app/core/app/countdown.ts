import { computed, DestroyRef, inject, signal, type Signal } from '@angular/core';
import { writeDuration } from '../format/dates';

export interface Countdown {
  /** What is left, from the first second on; nothing while none runs. */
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
