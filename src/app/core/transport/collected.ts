/**
 * For a list that several machines tell a store, such as an archive. Each is asked as soon as the farm has
 * named it, and again after an interruption or when the list has grown; who refuses or does not answer
 * can be asked again.
 */
import { computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Config } from '../app/config';
import { lasting } from '../app/lasting';
import { LoginService } from '../session/login-service';
import type { BusState } from '../store/bus-messages';
import { DataHandler } from '../store/data-handler';
import { isSet } from '../values';
import { injectAsk, type Command } from './ask';
import { demoPatience, shortInterruption, type Failure, type Question } from './asked';

export interface Collected {
  /** Stands in the place of the rows while there are none. */
  readonly awaited: Question;
  /** Stands above the rows of the others, and says whose are not there. */
  readonly missing: Question;
}

/** Nothing to ask yet is another thing than nobody to ask. The bus tells `grown`. */
export function injectCollected(
  commands: () => readonly Command[] | undefined,
  grown: BusState,
): Collected {
  const ask = injectAsk();
  const config = inject(Config);
  const login = inject(LoginService);
  const isOnline = () => login.getOnlineState() === 'LOGGED_IN_ONLINE';
  const asked = new Set<string>();
  /** Machines that have not answered yet; nothing until they were asked. */
  const unanswered = signal<number | undefined>(undefined);
  /** Unix seconds. */
  const askedAt = signal(0);
  const failure = signal<Failure | undefined>(undefined);
  /** Who was silent when all were asked before may have answered since. */
  let round = 0;
  const growth = signal(0);
  /** While machines are still answering, many may leave: they are asked once more after that. */
  const news = linkedSignal<{ growth: number; isBusy: boolean }, number>({
    source: () => ({ growth: growth(), isBusy: Boolean(unanswered()) }),
    computation: ({ growth, isBusy }, previous) => (isBusy && previous ? previous.value : growth),
  });
  let before = '';

  const send = async (command: Command): Promise<void> => {
    unanswered.update((count = 0) => count + 1);
    const patience = isSet(config.is_demo_version()) ? { timeout: demoPatience } : {};
    const own = round;
    const answer = await ask({ ...command, ...patience }, { loading: '' });
    if (own === round && answer.state !== 'done' && answer.state !== 'aborted') {
      failure.set({ ...answer, message: command.message });
    }
    unanswered.update((count = 0) => count - 1);
  };
  const sendAll = () => {
    const all = commands();
    if (!all) return;
    if (asked.size === 0) {
      round += 1;
      failure.set(undefined);
    }
    unanswered.update((count = 0) => count);
    askedAt.set(Math.floor(Date.now() / 1000));
    for (const command of all) {
      const text = JSON.stringify(command.message);
      if (asked.has(text)) continue;
      asked.add(text);
      void send(command);
    }
  };
  effect(() => {
    // What they tell during an interruption is lost.
    const now = `${login.onlineCount()} ${news()}`;
    if (now !== before) asked.clear();
    before = now;
    if (!isOnline()) return;
    commands();
    untracked(sendAll);
  });
  // The store forgets what the machines of a farm have told, even if it is the same farm again.
  inject(DataHandler)
    .getMessage()
    .pipe(takeUntilDestroyed())
    .subscribe(({ state }) => {
      if (state === 'SELECT_FARM') asked.clear();
      if (state === grown) growth.update((count) => count + 1);
    });

  const isOffline = lasting(() => !isOnline(), shortInterruption);

  const awaited: Question = {
    messages: signal([]),
    hasData: computed(() => unanswered() === 0 && !failure()),
    asOf: signal(undefined),
    isWaiting: computed(() => unanswered() !== 0),
    failure: computed(() => {
      if (unanswered() === undefined && isOffline()) return { state: 'offline' };
      return unanswered() === 0 ? failure() : undefined;
    }),
    again: () => {
      asked.clear();
      sendAll();
    },
  };
  const missing = {
    ...awaited,
    hasData: signal(true),
    asOf: computed(() => awaited.failure() && askedAt()),
  };
  return { awaited, missing };
}
