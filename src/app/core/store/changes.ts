import { signal } from '@angular/core';

/**
 * The stores change their records in place. This counts a signal up with each change, so that a page
 * which is a `computed` over their getters works anew after a burst of changes, once.
 */
export class Changes {
  private readonly count = signal(0);
  private rest?: ReturnType<typeof setTimeout>;
  private hasNews = false;

  /** Every getter reads this first. */
  watch(): void {
    this.count();
  }

  tell(): void {
    this.count.update((count) => count + 1);
  }

  /**
   * For what may change thousands of times in a row, such as by an import. The first change is told at
   * once, those that follow it closely together.
   */
  tellSometimes(): void {
    this.hasNews = true;
    if (this.rest !== undefined) return void heldBack.add(this);
    this.hasNews = false;
    this.tell();
    this.rest = setTimeout(() => {
      this.rest = undefined;
      if (this.hasNews) this.tellSometimes();
    }, 200);
  }

  tellRest(): void {
    if (!this.hasNews) return;
    this.hasNews = false;
    this.tell();
  }
}

const heldBack = new Set<Changes>();

/** Tells at once what any store holds back: whoever saves must know the latest. */
export function catchUp(): void {
  for (const changes of heldBack) changes.tellRest();
  heldBack.clear();
}
