/**
 * How old the machines' states are. After every interruption they stay old until the farm has listed
 * its machines again, and a question that was lost on the way is asked once more.
 */
import { signal } from '@angular/core';

/** A large farm's list may take a while over a slow relay. */
const patience = 10_000;

const now = () => Math.floor(Date.now() / 1000);

export class StateAge {
  private readonly since = signal<number | undefined>(undefined);
  /** Unix seconds; nothing while the states hold. */
  readonly asOf = this.since.asReadonly();
  private question?: ReturnType<typeof setTimeout>;

  constructor(private readonly ask: () => void) {}

  /** `since` is known of states that were stored. */
  interrupted(since?: number): void {
    clearTimeout(this.question);
    this.since.update((known) => known ?? since ?? now());
  }

  /** The farm has been asked for its machines. */
  asked(): void {
    clearTimeout(this.question);
    this.question = setTimeout(() => {
      this.ask();
      this.asked();
    }, patience);
  }

  /** Its list is here, or there is no farm any more. */
  renewed(): void {
    clearTimeout(this.question);
    this.since.set(undefined);
  }
}
