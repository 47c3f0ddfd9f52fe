import { inject, Injectable, signal } from '@angular/core';
import { getCalfHistory } from '../../../areas/calves/calf-commands';
import { LoginService } from '../../../core/session/login-service';
import { DataHandler } from '../../../core/store/data-handler';
import { injectAsk } from '../../../core/transport/ask';
import type { CalfRow } from '../rows/calf-row';

/** Nothing is asked for while the list is scrolled. */
const restTime = 250;
/** Between the tries of a calf whose history does not come; each wait is twice the last. */
const firstDelay = 5000;
const longestDelay = 300_000;

interface Failure {
  tries: number;
  /** Not before this time, in ms. */
  next: number;
}

/**
 * Fetches the visits of the calves in view, one calf after the other. One that fails is tried again
 * once; after that it lets the others go first, and waits longer each time.
 */
@Injectable({ providedIn: 'root' })
export class Histories {
  private readonly ask = injectAsk();
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);

  private inView: readonly CalfRow[] = [];
  /** When the list has been still for long enough, in ms. */
  private restsAt = 0;
  private timer?: ReturnType<typeof setTimeout>;
  private day?: number;
  private readonly asked = signal<string | undefined>(undefined);
  private readonly failures = signal<ReadonlyMap<string, Failure>>(new Map());

  isLoading({ CALF_iso }: CalfRow): boolean {
    return this.asked() === CALF_iso;
  }

  hasFailed({ CALF_iso, has_history }: CalfRow): boolean {
    return !has_history && this.failures().has(CALF_iso);
  }

  /** The rows that are drawn now; none once the histories are out of sight. */
  show(rows: readonly CalfRow[]): void {
    const isScrolled =
      rows.length !== this.inView.length ||
      rows.some(({ CALF_iso }, at) => CALF_iso !== this.inView[at]?.CALF_iso);
    this.inView = rows;
    // The same calves are drawn anew with every message.
    if (isScrolled) this.restsAt = Date.now() + restTime;
    this.askIn(this.restsAt - Date.now());
  }

  /** A device that slept over midnight has missed the event of the new day. */
  beginDay(day: number): void {
    if (this.day !== undefined && this.day !== day) this.dataHandler.clearHistory();
    this.day = day;
  }

  private askIn(delay: number): void {
    clearTimeout(this.timer);
    if (this.inView.length > 0)
      this.timer = setTimeout(() => void this.askNext(), Math.max(delay, 0));
  }

  private async askNext(): Promise<void> {
    if (this.asked() !== undefined || this.login.getOnlineState() !== 'LOGGED_IN_ONLINE') return;
    const now = Date.now();
    const calves = this.dataHandler.getCalvesListIso();
    const missing = this.inView
      .filter(({ CALF_iso, feeder_state }) => {
        const calf = calves[CALF_iso];
        const isWhole = calf?.has_history && !calf.history?.['0']?.hasOldSums;
        return feeder_state === 'ONLINE' && calf && !isWhole;
      })
      .map((row) => ({ row, next: this.failures().get(row.CALF_iso)?.next ?? 0 }));
    const calf = missing.find(({ next }) => next === 0) ?? missing.find(({ next }) => next <= now);
    if (calf) await this.fetch(calf.row);
    else if (missing.length > 0) this.askIn(Math.min(...missing.map(({ next }) => next)) - now);
  }

  private async fetch(row: CalfRow): Promise<void> {
    const { CALF_iso } = row;
    this.asked.set(CALF_iso);
    const answer = await this.ask(getCalfHistory(row), { loading: '' });
    this.asked.set(undefined);
    const isThere = answer.state === 'done';
    // Otherwise an older one stays on show.
    if (isThere) this.dataHandler.setHistoryState(CALF_iso, true, answer.data);
    this.failures.update((all) => {
      const failures = new Map(all);
      if (isThere) failures.delete(CALF_iso);
      else failures.set(CALF_iso, failAgain(all.get(CALF_iso)));
      return failures;
    });
    this.askIn(0);
  }
}

function failAgain({ tries }: Failure = { tries: 0, next: 0 }): Failure {
  const delay = Math.min(firstDelay * 2 ** (tries - 1), longestDelay);
  return { tries: tries + 1, next: tries === 0 ? 0 : Date.now() + delay };
}
