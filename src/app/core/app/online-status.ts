/** Every connection that the app depends on, for the footer. */
import { Injectable, signal } from '@angular/core';
import type { LabelKey } from '../format/label-keys';

/** What is connected and what is not, such as the machines of one kind. */
export interface ConnectionGroup {
  heading?: LabelKey;
  members: readonly { name: string; isOnline: boolean }[];
}

/** Its values are read anew each time: getters over signals keep the footer up to date. */
export interface OnlineStatusEntry {
  readonly name: LabelKey;
  readonly online: boolean;
  /** It is down for a reason that somebody should see to. */
  readonly hasProblem: boolean;
  /** For developers. */
  readonly details?: readonly ConnectionGroup[];
  /** A sign of its own in the footer, on the pages that need this connection. */
  readonly statusDisplay?: 'problem' | 'offline';
  readonly test?: () => Promise<unknown>;
}

@Injectable({ providedIn: 'root' })
export class OnlineStatus {
  private readonly entries = signal<ReadonlyMap<string, OnlineStatusEntry>>(new Map());

  /** In the order in which the keys first came. */
  get status(): readonly OnlineStatusEntry[] {
    return [...this.entries().values()];
  }

  register(key: string, entry: OnlineStatusEntry): void {
    this.entries.update((entries) => new Map(entries).set(key, entry));
  }

  allOnline(): boolean {
    return this.summary() === 'all';
  }

  somethingConnected(): boolean {
    return this.summary() === 'some';
  }

  nothingOnline(): boolean {
    return this.summary() === 'none';
  }

  /** Reading an entry may make it test its connection: each is read once. */
  private summary(): 'all' | 'some' | 'none' | undefined {
    const states = this.status.map(({ online }) => online);
    if (states.length === 0) return undefined;
    if (states.every(Boolean)) return 'all';
    return states.some(Boolean) ? 'some' : 'none';
  }
}
