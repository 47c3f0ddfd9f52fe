/**
 * Sends what a form has entered, and remembers what came of it: `<app-save>` draws the button and
 * tells it. The entries stay until a machine has taken them.
 */
import { computed, DestroyRef, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { Converters } from '../format/converters';
import { injectAsk, type Answer, type AskOne } from '../transport/ask';
import { injectRenewals } from '../transport/asked';
import { isQuestion, type CommandMessage } from '../transport/protocol';
import { addresseeName } from '../store/addressee';
import { DevicesService } from '../store/devices-service';
import { isSet } from '../values';
import { Config } from '../app/config';
import type { Draft } from './draft';
import { FieldFaults } from './field-faults';
import { LoginService } from '../session/login-service';
import { reportSave } from './save-report';
import { sendOnce, sendWhole } from './send-whole';

export interface SaveOutcome {
  /** The worst answer; whoever gave the wait up knows it. */
  readonly state: Answer['state'];
  /** What was asked with it, which names the machine. */
  readonly message: CommandMessage;
  /** With which a machine refused. */
  readonly word?: string;
  /** It has not answered, and has told since that nothing has arrived. */
  readonly isMissing?: boolean;
  /** So many commands were done, of so many. */
  readonly done: number;
  readonly all: number;
}

/** The answer to one command. */
interface Noted {
  readonly message: CommandMessage;
  readonly answer: Answer;
}

const outcomeOf = ({ message, answer }: Noted): Omit<SaveOutcome, 'done' | 'all'> => ({
  state: answer.state,
  message,
  word: answer.state === 'refused' ? answer.word : undefined,
  isMissing: answer.state === 'timeout' && answer.isMissing,
});

export interface Saving {
  readonly hasChanges: Signal<boolean>;
  readonly isSaving: Signal<boolean>;
  /** Of the last save, until something else is entered. */
  readonly outcome: Signal<SaveOutcome | undefined>;
  /** Why nothing can be saved now, in words. */
  readonly fault: Signal<string | undefined>;
  save(): Promise<void>;
}

export interface SavingOptions {
  /** What the page itself has against it, in words. The fields of a form with `FieldFaults` tell theirs. */
  fault?: () => string | undefined;
  /** The button waits until something is entered. */
  onlyChanges?: boolean;
  /** Asks for what others may have saved. Without an answer nothing is worked out and sent. */
  news?: (ask: AskOne) => Promise<unknown>;
  /** Asks the user. Once the save has begun, its wait would cover the question. */
  isMeant?: () => Promise<boolean>;
  /**
   * For what is one value, or would cut a connection twice: what others have saved at the same moment is
   * not given back. Whoever has overwritten it reads it.
   */
  isSentOnce?: boolean;
  /** The machine, where the page can turn to another one: what came of the save is none of its news. */
  of?: () => unknown;
  /** While it waits the page stays in view: it says what becomes of the machine. */
  staysInView?: boolean;
}

const worstFirst: readonly Answer['state'][] = ['refused', 'timeout', 'offline', 'aborted', 'done'];

/**
 * `send` gets the record as it is to be, and sends one command or several. When somebody else saves at the
 * same moment it is called once more, with what both have entered.
 */
export function injectSaving<Source extends object | undefined>(
  draft: Draft<Source>,
  send: (record: NonNullable<Source>, ask: AskOne) => Promise<unknown>,
  { fault, onlyChanges, news, isMeant, isSentOnce, of, staysInView }: SavingOptions = {},
): Saving {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const devices = inject(DevicesService);
  const login = inject(LoginService);
  const page = inject(DestroyRef);
  const isOnline = () => login.getOnlineState() === 'LOGGED_IN_ONLINE';
  const faults = inject(FieldFaults, { optional: true });
  const renewals = injectRenewals();
  const isSaving = signal(false);
  const last = linkedSignal<unknown, (SaveOutcome & { hadChanges: boolean }) | undefined>({
    source: () => of?.(),
    computation: () => undefined,
  });

  const reason = computed(() => {
    if (isSet(config.is_demo_version())) return converters.getLabel('demo_saves_nothing');
    return faults?.first() ?? fault?.();
  });

  /** Gives whether its user has waited for it. */
  const waitFor = async (work: (ask: AskOne) => Promise<unknown>): Promise<boolean> => {
    isSaving.set(true);
    last.set(undefined);
    try {
      const loading = staysInView ? 'IN_VIEW' : 'LOADING';
      return await ask.together(
        async (ask, isGivenUp) => {
          await work(ask);
          return !isGivenUp();
        },
        { loading, tellSilence: false },
      );
    } finally {
      isSaving.set(false);
    }
  };

  /** Whoever has left the page, or its machine, reads what the machines have not taken wherever he is. */
  const tellElsewhere = (changes: readonly Noted[]) => {
    const nameOf = (message: CommandMessage) =>
      addresseeName(message, devices, (key) => converters.getLabel(key));
    reportSave(
      config,
      changes.map(({ message, answer }) => ({ name: nameOf(message), answer })),
    );
  };

  const save = async () => {
    if (isSaving() || reason() !== undefined) return;
    const machine = of?.();
    const hadChanges = draft.hasChanges();
    const answers: Noted[] = [];
    const noting =
      (ask: AskOne): AskOne =>
      async (command) => {
        // Whoever has waited in vain for a connection does not wait again for each command.
        const isCutOff = answers.at(-1)?.answer.state === 'offline' && !isOnline();
        const answer = isCutOff ? ({ state: 'offline' } as const) : await ask(command);
        answers.push({ message: command.message, answer });
        return answer;
      };
    for (const hear of [renewals(), news]) {
      if (!hear) continue;
      // Whoever gives that wait up, or leaves the page, saves nothing.
      if (!(await waitFor((ask) => hear(noting(ask))))) return;
      const heard = answers.splice(0).at(-1);
      if (heard && !['done', 'refused'].includes(heard.answer.state)) {
        return last.set({ ...outcomeOf(heard), isMissing: true, done: 0, all: 1, hadChanges });
      }
    }
    if (isMeant && !(await isMeant())) return;
    const record = await draft.toSave();
    if (!record) return;
    draft.isBeingSent.set(true);
    await waitFor((ask) =>
      isSentOnce
        ? sendOnce(draft, record, send, noting(ask))
        : sendWhole(draft, record, send, noting(ask)),
    ).finally(() => draft.isBeingSent.set(false));
    // Looking what the machine has changes nothing.
    const changes = answers.filter(({ message }) => !isQuestion(message));
    const rank = ({ answer }: Noted) => worstFirst.indexOf(answer.state);
    const [worst] = changes.toSorted((a, b) => rank(a) - rank(b));
    if (!worst) return;
    if (worst.answer.state === 'done') draft.saved(record);
    const done = changes.filter(({ answer }) => answer.state === 'done').length;
    const all = changes.length;
    if (page.destroyed || machine !== of?.()) return tellElsewhere(changes);
    const outcome = { ...outcomeOf(worst), done, all, hadChanges };
    last.set(outcome);
    // A late answer is one as well, unless others are missing or something else was saved since.
    const late = worst.answer.state === 'timeout' ? worst.answer.late : undefined;
    void late?.then((late) => {
      if (last() !== outcome || done < all - 1) return;
      if (late.state === 'done') draft.saved(record);
      const word = late.state === 'refused' ? late.word : undefined;
      last.set({ ...outcome, state: late.state, word, done: late.state === 'done' ? all : done });
    });
  };

  return {
    hasChanges: draft.hasChanges,
    isSaving,
    save,
    fault: computed(() => {
      const isIdle = onlyChanges && !draft.hasChanges();
      return reason() ?? (isIdle ? converters.getLabel('nothing_to_save') : undefined);
    }),
    outcome: computed(() => {
      const known = last();
      // What was saved is no news for new entries.
      if (known?.state === 'done') return draft.hasChanges() ? undefined : known;
      // A machine that did not answer in time may tell later that it has all of it.
      const isSilence = known?.state === 'timeout' && known.done === 0 && known.hadChanges;
      // Nothing was sent, and now it can be.
      if (known?.state === 'offline' && known.done === 0 && isOnline()) return undefined;
      return isSilence && !draft.hasChanges() ? undefined : known;
    }),
  };
}
