/**
 * Asks a scale for what it knows of its calves: 500 at a time, and the next ones only when it has
 * answered, as scales are slow.
 */
import { signal } from '@angular/core';

export type Outcome = 'done' | 'failed' | 'timeout';

const most = 500;
const mostVainPasses = 10;
/** Of a scale that is silent: it may need the others when it is back. */
const mostSilentPasses = 5;

/** "MISSED": the scale has not given it, and is not asked again at once. */
type State = 'IDLE' | 'REQUESTED' | 'MISSED' | 'FINISHED';

export class CalfRequests {
  private readonly states = new Map<string, State>();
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
    clearTimeout(this.next);
    for (const lom of this.those('MISSED')) this.states.set(lom, 'IDLE');
    const outcomes = new Set<Outcome>();
    let batch: readonly string[];
    do {
      batch = this.those('IDLE').slice(0, most);
      outcomes.add(await this.send(batch));
      if (this.isOver) return;
      // Others may have been named meanwhile.
    } while (batch.length === most || this.those('IDLE').length > 0);
    this.isRunning = false;
    const isSilent = outcomes.has('timeout') && this.passes < mostSilentPasses;
    if (outcomes.has('failed')) this.runIn(5000);
    else if (isSilent) this.runIn(30_000);
  }

  end(): void {
    this.isOver = true;
    clearTimeout(this.next);
  }

  private runIn(delay: number): void {
    this.next = setTimeout(() => void this.run(), delay);
  }

  private those(wanted: State): string[] {
    return [...this.states].flatMap(([lom, state]) => (state === wanted ? [lom] : []));
  }

  private async send(batch: readonly string[]): Promise<Outcome> {
    for (const lom of batch) this.states.set(lom, 'REQUESTED');
    this.isAsking.set(true);
    const outcome = await this.ask(batch);
    this.isAsking.set(false);
    const isDone = outcome === 'done';
    if (isDone) this.passes = 0;
    // Whoever was named anew since is asked for again.
    for (const lom of batch) {
      if (this.states.get(lom) === 'REQUESTED')
        this.states.set(lom, isDone ? 'FINISHED' : 'MISSED');
    }
    return outcome;
  }
}
