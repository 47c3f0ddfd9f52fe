/**
 * How old the machines' states are: after every interruption they stay old until the farm has listed its
 * machines again.
 */
import { signal } from '@angular/core';

const now = () => Math.floor(Date.now() / 1000);

export class StateAge {
  private readonly since = signal<number | undefined>(undefined);
  /** Unix seconds; nothing while the states hold. */
  readonly asOf = this.since.asReadonly();

  /** `since` is known of states that were stored. */
  interrupted(since?: number): void {
    this.since.update((known) => known ?? since ?? now());
  }

  /** Its list is here, or there is no farm any more. */
  renewed(): void {
    this.since.set(undefined);
  }
}
