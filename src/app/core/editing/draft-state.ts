/**
 * What a draft knows at one moment, and what becomes of it when the store tells something or the user
 * enters it. Each function gives a new state, or the same one when nothing has changed.
 */
import { copyOf } from '../format/records';
import { sameJson } from '../store/tables';
import { merge, type Entry, type KeyOf } from './merge';

type Fields<Value = unknown> = Readonly<Record<string, Value>>;

export interface DraftState {
  /** Whose record it is. */
  readonly id: unknown;
  /** The record as the store had it last. */
  readonly told?: Fields;
  /** Whether the store has it now. */
  readonly isThere: boolean;
  /** What a machine has taken and the store has not told yet. */
  readonly saved: Fields;
  /** The fields that the user has touched. */
  readonly entries: Fields<Entry>;
}

/** The fields that hold lists whose items have a key. */
export type ListKeys = Fields<KeyOf<unknown> | undefined>;

export const emptyDraft = (id: unknown): DraftState => ({
  id,
  isThere: false,
  saved: {},
  entries: {},
});

const pick = <Value>(fields: Fields<Value>, isWanted: (field: string, value: Value) => boolean) =>
  Object.fromEntries(Object.entries(fields).filter(([field, value]) => isWanted(field, value)));

const change = <Value, Result>(
  fields: Fields<Value>,
  to: (value: Value, field: string) => Result,
) => Object.fromEntries(Object.entries(fields).map(([field, value]) => [field, to(value, field)]));

/** The record without what the user has entered. */
const knownOf = ({ told, saved }: DraftState): Fields => ({ ...told, ...saved });

export const entriesOf = ({ entries }: DraftState): Fields => change(entries, ({ value }) => value);

export const valueOf = (state: DraftState): Fields | undefined =>
  state.told && { ...knownOf(state), ...entriesOf(state) };

/** Goes on with what the store has now. It changes its records in place, so a draft keeps copies. */
export function follow(state: DraftState, record: object | undefined, keys: ListKeys): DraftState {
  if (!record) return state.isThere ? { ...state, isThere: false } : state;
  if (state.isThere && sameJson(record, state.told)) return state;
  const told: Record<string, unknown> = {};
  for (const [field, value] of Object.entries(record)) {
    const before = state.told?.[field];
    told[field] = sameJson(value, before) ? before : copyOf(value as unknown);
  }
  const saved = pick(state.saved, (field) => told[field] === state.told?.[field]);
  return settle({ ...state, told, saved, isThere: true }, keys);
}

/** What the farm has as well is no entry any more, nor is what was set back. */
function settle(state: DraftState, keys: ListKeys, yields?: boolean): DraftState {
  const known = knownOf(state);
  const entries = change(state.entries, (entry, field) =>
    merge(entry, known[field], { keyOf: keys[field], yields }),
  );
  return { ...state, entries: pick(entries, (_, { value, base }) => !sameJson(value, base)) };
}

export function enter(state: DraftState, part: object, keys: ListKeys): DraftState {
  const shown = valueOf(state) ?? {};
  // Fields also tell the value that they were given.
  const news = pick(part as Fields, (field, value) => !sameJson(value, shown[field]));
  if (Object.keys(news).length === 0) return state;
  const known = knownOf(state);
  const touched = change(news, (value, field): Entry => {
    const { base } = state.entries[field] ?? { base: known[field] };
    return { value, base };
  });
  return settle({ ...state, entries: { ...state.entries, ...touched } }, keys);
}

/** A machine has taken this part of what was `sent`. What the store has told since is newer. */
export function markSaved(
  state: DraftState,
  part: object,
  sent: DraftState,
  keys: ListKeys,
): DraftState {
  if (state.id !== sent.id) return state;
  const taken = part as Fields;
  const isUntold = (field: string) => state.told?.[field] === sent.told?.[field];
  const saved = { ...state.saved, ...pick(taken, isUntold) };
  // What was typed since replaces what was taken.
  const entries = change(state.entries, (entry, field) =>
    field in taken ? { ...entry, base: taken[field] } : entry,
  );
  return settle({ ...state, saved, entries }, keys);
}

/** The record as it would be if others kept all that they have changed. */
export const yielded = (state: DraftState, keys: ListKeys): Fields | undefined =>
  valueOf(settle(state, keys, true));

/** The user knows what the farm had when he was `asked`, and keeps what he has entered. */
export function insist(state: DraftState, asked: DraftState, keys: ListKeys): DraftState {
  const known = knownOf(asked);
  const entries = change(state.entries, ({ value }, field) => ({ value, base: known[field] }));
  return settle({ ...state, entries }, keys);
}
