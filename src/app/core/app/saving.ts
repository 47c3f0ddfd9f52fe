/**
 * Sends what a form has entered, and remembers what came of it: `<app-save>` draws the button and
 * tells it. The entries stay until a machine has taken them.
 */
import { computed, inject, signal, type Signal } from '@angular/core';
import { Converters } from '../format/converters';
import { injectAsk, type Answer, type AskOne } from '../transport/ask';
import type { CommandMessage } from '../transport/protocol';
import { isSet } from '../values';
import { Config } from './config';
import type { Draft } from './draft';
import { FieldFaults } from './field-faults';

export interface SaveOutcome {
  /** The worst answer; whoever gave the wait up knows it. */
  readonly state: Answer['state'];
  /** What was asked with it, which names the machine. */
  readonly message: CommandMessage;
  /** With which a machine refused. */
  readonly word?: string;
  /** So many commands were done, of so many. */
  readonly done: number;
  readonly all: number;
}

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
}

const worstFirst: readonly Answer['state'][] = ['refused', 'timeout', 'offline', 'aborted', 'done'];

/** `send` gets the record as it is to be, and sends one command or several. */
export function injectSaving<Source extends object | undefined>(
  draft: Draft<Source>,
  send: (record: NonNullable<Source>, ask: AskOne) => Promise<unknown>,
  { fault, onlyChanges }: SavingOptions = {},
): Saving {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const faults = inject(FieldFaults, { optional: true });
  const isSaving = signal(false);
  const last = signal<SaveOutcome | undefined>(undefined);

  const reason = computed(() => {
    if (isSet(config.is_demo_version())) return converters.getLabel('demo_saves_not');
    return faults?.first() ?? fault?.();
  });

  const save = async () => {
    if (isSaving() || reason() !== undefined) return;
    const record = await draft.toSave();
    if (!record) return;
    const answers: Omit<SaveOutcome, 'done' | 'all'>[] = [];
    const work = async (ask: AskOne) => {
      const noted: AskOne = async (command) => {
        const answer = await ask(command);
        const word = answer.state === 'refused' ? answer.word : undefined;
        const { message } = command;
        // Looking afterwards what the machine has made of it changes nothing.
        if (!message.cmd.startsWith('GET_')) answers.push({ state: answer.state, message, word });
        return answer;
      };
      await send(record, noted);
    };
    isSaving.set(true);
    last.set(undefined);
    try {
      await ask.together(work, { tellSilence: false });
    } finally {
      isSaving.set(false);
    }
    const rank = ({ state }: { state: Answer['state'] }) => worstFirst.indexOf(state);
    const [worst] = answers.toSorted((a, b) => rank(a) - rank(b));
    if (!worst) return;
    if (worst.state === 'done') draft.saved(record);
    const done = answers.filter(({ state }) => state === 'done').length;
    last.set({ ...worst, done, all: answers.length });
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
      return known?.state === 'done' && draft.hasChanges() ? undefined : known;
    }),
  };
}
