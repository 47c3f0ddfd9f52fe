import { signal } from '@angular/core';

/**
 * The stores change their records in place. This counts a signal up with each change, so that a page
 * which is a `computed` over their getters works anew after a burst of changes, once.
 */
export class Changes {
  private readonly count = signal(0);

  /** Every getter reads this first. */
  watch(): void {
    this.count();
  }

  tell(): void {
    this.count.update((count) => count + 1);
  }
}
