/**
 * Editing what others change too. A draft knows only what its user has touched; everything else
 * follows the store, and what is sent is worked out at the moment of saving.
 */
import {
  ApplicationRef,
  computed,
  inject,
  linkedSignal,
  signal,
  untracked,
  type Signal,
  type WritableSignal,
} from '@angular/core';
import { Converters } from '../format/converters';
import type { LabelText } from '../format/label-keys';
import { markup, type Markup } from '../format/markup';
import { catchUp } from '../store/changes';
import { sameJson } from '../store/tables';
import type { OpenDraft } from './can-deactive-service';
import { Config } from '../app/config';
import { answerOf } from '../window/dialogs';
import {
  emptyDraft,
  enter,
  entriesOf,
  follow,
  insist,
  markSaved,
  valueOf,
  yielded,
  type DraftState,
  type ListKeys,
} from './draft-state';
import type { KeyOf } from './merge';
import { registerEntries } from './section-entries';

type ItemOf<List> = List extends readonly (infer Item)[] ? Item : never;

/** The label of a field, or what people of the farm have named themselves, which may read like a key. */
type Name = LabelText | { readonly given: string };

/** What can be entered, each by its name and in words, as people read it on the page. */
export type Words = readonly (readonly [name: Name, text: string])[];

export interface DraftOptions<Value> {
  /** Another one empties the form. */
  id?: () => unknown;
  /** Lists whose items are edited each for itself, with what tells the items apart. */
  keys?: { readonly [Field in keyof Value]?: KeyOf<ItemOf<NonNullable<Value[Field]>>> };
  /**
   * Whoever would overwrite what others have changed meanwhile is asked first, and reads what differs
   * of these words. What reads the same is the same to him.
   */
  tell?: (record: Value) => Words;
}

export interface Draft<Source extends object | undefined> extends OpenDraft {
  /** The record as it would be saved now, or as it was when the store last had it. */
  readonly value: Signal<Source>;
  /** Without its record there is nothing to save to. */
  readonly isThere: Signal<boolean>;
  /** What is entered and no machine has taken. */
  readonly entries: Signal<Partial<NonNullable<Source>>>;
  readonly hasChanges: Signal<boolean>;
  /** Only what was entered: a whole record would make entries of all its fields. */
  change(part: Partial<NonNullable<Source>>): void;
  /** What `toSave` gave is being sent. */
  readonly isBeingSent: WritableSignal<boolean>;
  /** With all that is entered: what was typed since would be lost. */
  readonly isOnItsWay: Signal<boolean>;
  /** The record to send; nothing when it is gone, or when its user leaves the others their changes. */
  toSave(): Promise<Source | undefined>;
  /** What `toSave` gave, with all that others have changed since. Nothing when the record is gone. */
  withNews(): Source | undefined;
  /**
   * What tells the user that a machine has lost by this record what others have changed since `toSave`;
   * nothing when it has lost nothing.
   */
  overwriting(record: NonNullable<Source>): (() => void) | undefined;
  /** A machine has taken this. It stays on show until the store tells it. */
  saved(part: Partial<NonNullable<Source>>): void;
}

/** What somebody has entered and others have changed. Either can be missing, such as a deleted item. */
export interface Difference {
  readonly name: Name;
  readonly mine?: string;
  readonly theirs?: string;
}

function differencesIn(mine: Words, theirs: Words): Difference[] {
  // Two things can have been given one name: each has its own counterpart.
  const others = [...theirs];
  const counterpartOf = (name: Name) => {
    const place = others.findIndex(([other]) => sameJson(other, name));
    return place < 0 ? undefined : others.splice(place, 1)[0]?.[1];
  };
  const compared = mine.map(([name, text]) => ({ name, mine: text, theirs: counterpartOf(name) }));
  return [
    ...compared,
    ...others.map(([name, theirs]) => ({ name, mine: undefined, theirs })),
  ].filter(({ mine, theirs }) => mine !== theirs);
}

/** Asks whether what others have saved may be overwritten. */
type AskToOverwrite = (differences: readonly Difference[]) => Promise<boolean>;

export function draftOf<Source extends object | undefined>(
  source: () => Source,
  { id, keys: keysOf, tell }: DraftOptions<NonNullable<Source>>,
  mayOverwrite: AskToOverwrite,
  tellOverwritten: (differences: readonly Difference[]) => void = () => undefined,
): Draft<Source> {
  const keys = (keysOf ?? {}) as ListKeys;
  const state = linkedSignal<{ id: unknown; record: Source }, DraftState>({
    source: () => ({ id: id?.(), record: source() }),
    computation: ({ id, record }, previous) => {
      const isSame = previous !== undefined && previous.value.id === id;
      return follow(isSame ? previous.value : emptyDraft(id), record, keys);
    },
  });
  const entries = computed(() => entriesOf(state()) as Partial<NonNullable<Source>>);
  let sent = emptyDraft(undefined);
  const isBeingSent = signal(false);

  /** Nothing when both are the same, or read the same. */
  const differencesOf = (mine?: object, theirs?: object): readonly Difference[] | undefined => {
    if (!mine || !theirs || sameJson(mine, theirs)) return undefined;
    if (!tell) return [];
    const wordsOf = (record: object) => tell(record as NonNullable<Source>);
    const differences = differencesIn(wordsOf(mine), wordsOf(theirs));
    return differences.length > 0 ? differences : undefined;
  };
  /** What was sent, with all that the store has told since. */
  const sentByNow = () => (sent.id === id?.() ? follow(sent, source(), keys) : undefined);

  return {
    value: computed(() => valueOf(state()) as Source),
    isThere: computed(() => state().isThere),
    entries,
    hasChanges: computed(() => Object.keys(entries()).length > 0),
    isBeingSent,
    isOnItsWay: computed(() => {
      const isSent = ([field, value]: [string, unknown]) => sameJson(value, entriesOf(sent)[field]);
      return isBeingSent() && Object.entries(entries()).every(isSent);
    }),
    change: (part) => state.update((state) => enter(state, part, keys)),
    async toSave() {
      for (;;) {
        const asked = untracked(state);
        const differences = asked.isThere
          ? untracked(() => differencesOf(valueOf(asked), yielded(asked, keys)))
          : undefined;
        if (!differences) break;
        const isAgreed = await mayOverwrite(differences);
        // Meanwhile the form may have turned to another record.
        if (!isAgreed || untracked(state).id !== asked.id) return undefined;
        state.update((state) => insist(state, asked, keys));
      }
      sent = untracked(state);
      return sent.isThere ? (valueOf(sent) as Source) : undefined;
    },
    withNews: () =>
      untracked(() => {
        const now = sentByNow();
        return now?.isThere ? (valueOf(now) as Source) : undefined;
      }),
    overwriting: (record) =>
      untracked(() => {
        const now = sentByNow();
        const differences = now && differencesOf(record, yielded(now, keys));
        return differences?.length ? () => tellOverwritten(differences) : undefined;
      }),
    saved: (part) => state.update((state) => markSaved(state, part, sent, keys)),
    drop: () => state.update((state) => ({ ...state, entries: {} })),
  };
}

/** Each part as it was entered here, beside what somebody else has saved. */
function injectDifferenceText(): (differences: readonly Difference[]) => Markup {
  const converters = inject(Converters);
  return (differences) => {
    const yours = converters.getLabel('your_entry');
    const theirs = converters.getLabel('saved_meanwhile');
    const textOf = (name: Name) =>
      typeof name === 'object' && 'given' in name ? name.given : converters.getText(name);
    const parts = differences.map(
      (part) => markup`
        <strong>${textOf(part.name)}</strong>
        <dl class="facts">
          <div><dt>${yours}</dt><dd>${part.mine || '–'}</dd></div>
          <div><dt>${theirs}</dt><dd>${part.theirs || '–'}</dd></div>
        </dl>`,
    );
    return markup`${parts}`;
  };
}

/** Gives whether to go on. */
export function injectOverwriteQuestion(): AskToOverwrite {
  const config = inject(Config);
  const textOf = injectDifferenceText();
  return async (differences) => {
    const isConfirmed = await answerOf(config, {
      type: 'delete_dialog',
      header: 'changed_by_others',
      content: 'changed_by_others_to',
      content_no_label: textOf(differences),
      ok_button: 'overwrite',
    });
    return isConfirmed !== undefined;
  };
}

/** For what both have saved at the same moment. */
function injectOverwriteNews(): (differences: readonly Difference[]) => void {
  const config = inject(Config);
  const textOf = injectDifferenceText();
  return (differences) =>
    config.openModal({
      type: 'info_dialog',
      header: 'changed_by_others',
      content: 'overwritten_at_once',
      content_no_label: textOf(differences),
    });
}

/** For components. Whoever leaves the page, the farm or the window is asked about its entries. */
export function injectDraft<Source extends object | undefined>(
  source: () => Source,
  options: DraftOptions<NonNullable<Source>> = {},
): Draft<Source> {
  const app = inject(ApplicationRef);
  const draft = draftOf(source, options, injectOverwriteQuestion(), injectOverwriteNews());
  registerEntries(draft);
  /** Stores tell a burst of changes closely together, and inputs follow them when the page is drawn. */
  const upToDate =
    <Result>(work: () => Result) =>
    () => {
      catchUp();
      app.tick();
      return work();
    };
  return {
    ...draft,
    toSave: upToDate(() => draft.toSave()),
    withNews: upToDate(() => draft.withNews()),
    overwriting: (record) => upToDate(() => draft.overwriting(record))(),
  };
}
