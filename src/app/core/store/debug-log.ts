/** The last things that happened, for the developer's debug page. */
import { signal } from '@angular/core';

export interface DebugLogEntry {
  /** Unix seconds with a fraction. */
  timestamp: number;
  message: string;
  /** How many times the same text came in a row. */
  message_count: number;
}

const capacity = 100;

export class DebugLog {
  private readonly list = signal<readonly DebugLogEntry[]>([]);
  /** Oldest first. */
  readonly entries = this.list.asReadonly();

  add(message: string): void {
    this.list.update((entries) => {
      const last = entries.at(-1);
      if (last?.message === message) {
        return [...entries.slice(0, -1), { ...last, message_count: last.message_count + 1 }];
      }
      const entry = { timestamp: Date.now() / 1000, message, message_count: 1 };
      return [...entries, entry].slice(-capacity);
    });
  }

  clear(): void {
    this.list.set([]);
  }
}
