/**
 * Editing what others change too. A draft knows only what its user has touched; everything else
 * follows the store, and what is sent is worked out at the moment of saving.
 */
import { computed, inject, linkedSignal, untracked, type Signal } from '@angular/core';
import { Converters } from '../format/converters';
import { markup, type Markup } from '../format/markup';
import type { OpenDraft } from './can-deactive-service';
import { Config } from '../app/config';
import { answerOf } from '../window/dialogs';
import {
  changedByOthers,
  emptyDraft,
  enter,
  entriesOf,
  follow,
  insist,
  markSaved,
  valueOf,
  type DraftState,
  type ListKeys,
} from './draft-state';
import type { KeyOf } from './merge-lists';
import { registerEntries } from './section-entries';

type ItemOf<List> = List extends readonly (infer Item)[] ? Item : never;

export interface DraftOptions<Value> {
  /** Another one empties the form. */
  id?: () => unknown;
  /** Lists whose items are edited each for itself, with what tells the items apart. */
  keys?: { readonly [Field in keyof Value]?: KeyOf<ItemOf<NonNullable<Value[Field]>>> };
  /**
   * What is edited whole, such as a curve. When others have changed it too, this says in words what it
   * is for them, and the user is asked before he overwrites it.
   */
  tell?: { readonly [Field in keyof Value]?: (theirs: Value[Field]) => string | Markup };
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
  /** The record to send; nothing when it is gone, or when its user leaves the others their changes. */
  toSave(): Promise<Source | undefined>;
  /** A machine has taken this. It stays on show until the store tells it. */
  saved(part: Partial<NonNullable<Source>>): void;
}

/** Asks whether what others have saved may be overwritten. */
type AskToOverwrite = (theirs: readonly (string | Markup)[]) => Promise<boolean>;

export function draftOf<Source extends object | undefined>(
  source: () => Source,
  options: DraftOptions<NonNullable<Source>>,
  mayOverwrite: AskToOverwrite,
): Draft<Source> {
  const keys = (options.keys ?? {}) as ListKeys;
  const words = Object.entries(options.tell ?? {}) as [string, (theirs: unknown) => string][];
  const state = linkedSignal<{ id: unknown; record: Source }, DraftState>({
    source: () => ({ id: options.id?.(), record: source() }),
    computation: ({ id, record }, previous) => {
      const isSame = previous !== undefined && previous.value.id === id;
      return follow(isSame ? previous.value : emptyDraft(id), record, keys);
    },
  });
  const entries = computed(() => entriesOf(state()) as Partial<NonNullable<Source>>);
  let sent = emptyDraft(undefined);

  return {
    value: computed(() => valueOf(state()) as Source),
    isThere: computed(() => state().isThere),
    entries,
    hasChanges: computed(() => Object.keys(entries()).length > 0),
    change: (part) => state.update((state) => enter(state, part, keys)),
    async toSave() {
      const { id } = untracked(state);
      const others = changedByOthers(untracked(state));
      const theirs = words.flatMap(([field, tell]) => (field in others ? tell(others[field]) : []));
      if (theirs.length > 0) {
        const isAgreed = await mayOverwrite(theirs);
        // Meanwhile the form may have turned to another record.
        if (!isAgreed || untracked(state).id !== id) return undefined;
        state.update(insist);
      }
      sent = untracked(state);
      return sent.isThere ? (valueOf(sent) as Source) : undefined;
    },
    saved: (part) => state.update((state) => markSaved(state, part, sent, keys)),
    drop: () => state.update((state) => ({ ...state, entries: {} })),
  };
}

/** For components. Whoever leaves the page, the farm or the window is asked about its entries. */
export function injectDraft<Source extends object | undefined>(
  source: () => Source,
  options: DraftOptions<NonNullable<Source>> = {},
): Draft<Source> {
  const config = inject(Config);
  const converters = inject(Converters);
  const draft = draftOf(source, options, async (theirs) => {
    const parts = theirs.map((part) => markup`<div>${part}</div>`);
    const isConfirmed = await answerOf(config, {
      type: 'delete_dialog',
      header: 'changed_by_others',
      content_no_label: markup`<p>${converters.getLabel('changed_by_others_to')}</p>${parts}`,
      ok_button: 'overwrite',
    });
    return isConfirmed !== undefined;
  });
  registerEntries(draft);
  return draft;
}
