/**
 * Asks a scale for what it knows of its calves: 500 at a time, and the next ones only when it has
 * answered, as scales are slow.
 */
import { signal } from '@angular/core';

export type Outcome = 'done' | 'failed' | 'timeout';

const most = 500;
const mostVainPasses = 10;

export class CalfRequests {
  private readonly states = new Map<string, 'IDLE' | 'REQUESTED' | 'FINISHED'>();
  private isRunning = false;
  private isOver = false;
  /** An answer is on its way. */
  readonly isAsking = signal(false);
  /** Since a batch was answered. */
  private passes = 0;
  private next?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly isOnline: () => boolean,
    private readonly ask: (loms: readonly string[]) => Promise<Outcome>,
  ) {}

  /** The scale has named its calves: whatever is known of them may be old. */
  setCalves(loms: ReadonlySet<string>): void {
    for (const lom of this.states.keys()) if (!loms.has(lom)) this.states.delete(lom);
    for (const lom of loms) this.states.set(lom, 'IDLE');
    void this.run();
  }

  async run(): Promise<void> {
    if (this.isOver || this.isRunning || !this.isOnline()) return;
    // A scale that never answers is left alone until the farm is chosen anew.
    this.isRunning = true;
    if (++this.passes > mostVainPasses) return;
    let batch: string[] = [];
    // This also reaches calves that are named meanwhile.
    for (const [lom, state] of this.states) {
      if (state !== 'IDLE') continue;
      this.states.set(lom, 'REQUESTED');
      batch.push(lom);
      if (batch.length < most) continue;
      await this.send(batch);
      batch = [];
    }
    await this.send(batch);
    this.isRunning = false;
  }

  end(): void {
    this.isOver = true;
    clearTimeout(this.next);
  }

  private async send(batch: readonly string[]): Promise<void> {
    if (this.isOver) return;
    this.isAsking.set(true);
    const outcome = await this.ask(batch);
    this.isAsking.set(false);
    if (this.isOver) return;
    const state = outcome === 'done' ? 'FINISHED' : 'IDLE';
    for (const lom of batch) if (this.states.has(lom)) this.states.set(lom, state);
    if (outcome === 'done') this.passes = 0;
    if (outcome !== 'failed') return;
    clearTimeout(this.next);
    this.next = setTimeout(() => void this.run(), 5000);
  }
}
