/** Which machine a page is about. `<app-machine-choice>` lets the user choose another. */
import { computed, inject, linkedSignal, type Signal } from '@angular/core';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import type { MachineEntry, MachineKind } from './machine-kinds';

export interface ChoiceOptions<M> {
  /** Offers all machines together, under this name, in front of two or more. */
  all?: LabelKey;
  /** The others are shown, and cannot be chosen. */
  fits?: (machine: M) => boolean;
  /** Instead of what is usual for these machines; with "all" whatever was chosen before. */
  begins?: 'first' | 'online' | 'all';
  /** It begins with the common choice, and other pages keep theirs. */
  isOwn?: boolean;
  /** What is entered on the page is about no machine, and nobody is asked about it. */
  keepsEntries?: boolean;
  /** False where a single machine is not worth a word, even where others name it. */
  showsOne?: boolean;
}

export interface OfferedMachine<M> extends MachineEntry<M> {
  readonly isSuitable: boolean;
}

export interface MachineChoice<M> {
  readonly kind: MachineKind<M>;
  readonly entries: Signal<readonly OfferedMachine<M>[]>;
  readonly chosen: Signal<OfferedMachine<M> | undefined>;
  /** The chosen machine, connected or not. */
  readonly machine: Signal<M | undefined>;
  /** The same while it is connected, as of the farm's last word: an interruption changes nothing. */
  readonly connected: Signal<M | undefined>;
  readonly isAll: Signal<boolean>;
  /** It was chosen until somebody has taken it off the farm: the page is about another one now. */
  readonly gone: Signal<MachineEntry<M> | undefined>;
  /** There is something to choose, or worth to be named. */
  readonly isShown: Signal<boolean>;
  /** Asks first when entries of the page would be lost. */
  choose(id: string): Promise<void>;
}

const all = 'all';

export function injectMachines<M>(
  kind: MachineKind<M>,
  {
    all: allLabel,
    begins = kind.begins,
    fits,
    isOwn,
    keepsEntries,
    showsOne,
  }: ChoiceOptions<M> = {},
): MachineChoice<M> {
  const converters = inject(Converters);
  const leaving = inject(CanDeactiveService);
  const source = kind.open();

  const entries = computed(() => {
    const single = source.entries().map((entry) => {
      const isSuitable = !fits || entry.machine === undefined || fits(entry.machine);
      return { ...entry, isSuitable };
    });
    if (!allLabel || single.length < 2) return single;
    const name = converters.getLabel(allLabel);
    const isOnline = single.some((entry) => entry.isOnline);
    return [{ id: all, name, short: name, isOnline, isSuitable: true }, ...single];
  });

  /** The present choice stays as long as it is on offer, unless another page has made a new one. */
  const id = linkedSignal<Offer<M>, string | undefined>({
    source: () => ({ entries: entries(), last: source.last() }),
    computation: ({ entries, last }, previous) => {
      const offered = (wanted?: string) => entries.find((entry) => entry.id === wanted)?.id;
      const isNew = !isOwn && previous !== undefined && last !== previous.source.last;
      const kept = (isNew && offered(last)) || offered(previous?.value);
      if (kept) return kept;
      const online = begins === 'online' ? entries.find(({ isOnline }) => isOnline)?.id : undefined;
      return (begins !== 'all' && offered(last)) || online || entries[0]?.id;
    },
  });

  const chosen = computed(() => entries().find((entry) => entry.id === id()));
  const machine = computed(() => chosen()?.machine);
  const gone = linkedSignal<Chosen<M>, OfferedMachine<M> | undefined>({
    source: () => ({ entries: entries(), chosen: chosen() }),
    computation: ({ entries }, previous) => {
      const isOffered = ({ id }: OfferedMachine<M>) => entries.some((entry) => entry.id === id);
      const { chosen: before, entries: others = [] } = previous?.source ?? {};
      if (before && before.id !== all && !isOffered(before)) {
        // Another farm has other machines altogether.
        return others.some((entry) => entry.id !== all && isOffered(entry)) ? before : undefined;
      }
      return previous?.value && !isOffered(previous.value) ? previous.value : undefined;
    },
  });
  return {
    kind,
    entries,
    chosen,
    machine,
    connected: computed(() => (chosen()?.isOnline ? machine() : undefined)),
    isAll: computed(() => id() === all),
    gone: gone.asReadonly(),
    isShown: computed(() => {
      const canStandAlone = showsOne ?? source.showsOne?.() ?? false;
      return entries().length > (canStandAlone || gone() ? 0 : 1);
    }),
    async choose(wanted) {
      const entry = entries().find((entry) => entry.id === wanted);
      if (!entry?.isSuitable || wanted === id()) return;
      if (!keepsEntries && !(await leaving.callbackPage())) return;
      id.set(wanted);
      gone.set(undefined);
      if (!isOwn && wanted !== all) source.remember(entry);
    },
  };
}

interface Chosen<M> {
  entries: readonly OfferedMachine<M>[];
  chosen?: OfferedMachine<M>;
}

interface Offer<M> {
  entries: readonly OfferedMachine<M>[];
  last?: string;
}
