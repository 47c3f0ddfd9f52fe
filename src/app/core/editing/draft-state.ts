/**
 * What a draft knows at one moment, and what becomes of it when the store tells something or the user
 * enters it. Each function gives a new state, or the same one when nothing has changed.
 */
import { copyOf } from '../format/records';
import { sameJson } from '../store/tables';
import { isRecord, recordOf } from '../values';
import { mergeLists, type KeyOf } from './merge-lists';

type Fields<Value = unknown> = Readonly<Record<string, Value>>;

/** A field that the user has touched. */
interface Entry {
  readonly value: unknown;
  /** What the farm had there when he did. */
  readonly base: unknown;
}

export interface DraftState {
  /** Whose record it is. */
  readonly id: unknown;
  /** The record as the store had it last. */
  readonly told?: Fields;
  /** Whether the store has it now. */
  readonly isThere: boolean;
  /** What a machine has taken and the store has not told yet. */
  readonly saved: Fields;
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

/** The record without what the user has entered. */
const knownOf = ({ told, saved }: DraftState): Fields => ({ ...told, ...saved });

export const entriesOf = ({ entries }: DraftState): Fields =>
  Object.fromEntries(Object.entries(entries).map(([field, { value }]) => [field, value]));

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

/** What the farm has as well is no entry any more. What has parts takes in what others have changed. */
function settle(state: DraftState, keys: ListKeys): DraftState {
  const known = knownOf(state);
  const entries: Record<string, Entry> = {};
  for (const [field, entry] of Object.entries(state.entries)) {
    const base = known[field];
    const value = merge(entry, base, keys[field]);
    if (!sameJson(value, base)) {
      entries[field] = hasParts(value, keys[field]) ? { value, base } : entry;
    }
  }
  return { ...state, entries };
}

/** Lists whose items have a key, and records. Anything else is edited whole. */
const hasParts = (value: unknown, keyOf?: KeyOf<unknown>) => Boolean(keyOf) || isRecord(value);

function merge({ value, base }: Entry, theirs: unknown, keyOf?: KeyOf<unknown>): unknown {
  if (keyOf) return mergeLists(listOf(base), listOf(value), listOf(theirs), keyOf);
  if (!isRecord(value)) return value;
  const before = recordOf(base);
  return { ...recordOf(theirs), ...pick(value, (part, mine) => !sameJson(mine, before[part])) };
}

const listOf = (value: unknown) => (Array.isArray(value) ? (value as unknown[]) : []);

export function enter(state: DraftState, part: object, keys: ListKeys): DraftState {
  const shown = valueOf(state) ?? {};
  const isNew = (field: string, value: unknown) =>
    !Object.is(value, shown[field]) && !sameJson(value, shown[field]);
  // Fields also tell the value that they were given.
  const news = Object.entries(pick(part as Fields, isNew));
  if (news.length === 0) return state;
  const known = knownOf(state);
  const touched = news.map(([field, value]): [string, Entry] => {
    // What has parts already holds what others have changed; anything else is still compared with what it replaced.
    const before = hasParts(value, keys[field]) ? undefined : state.entries[field];
    return [field, { value, base: before ? before.base : known[field] }];
  });
  return settle({ ...state, entries: { ...state.entries, ...Object.fromEntries(touched) } }, keys);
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
  return settle(
    {
      ...state,
      saved: { ...state.saved, ...pick(taken, isUntold) },
      entries: pick(
        state.entries,
        (field, { value }) => !(field in taken && sameJson(value, taken[field])),
      ),
    },
    keys,
  );
}

/** Touched fields that somebody else has changed since, with what they hold by now. */
export function changedByOthers(state: DraftState): Fields {
  const known = knownOf(state);
  return pick(known, (field) => {
    const entry = state.entries[field];
    return entry !== undefined && !sameJson(entry.base, known[field]);
  });
}

/** The user knows what others have changed, and keeps what he has entered. */
export function insist(state: DraftState): DraftState {
  const known = knownOf(state);
  const entries = Object.entries(state.entries).map(([field, { value }]) => [
    field,
    { value, base: known[field] },
  ]);
  return { ...state, entries: Object.fromEntries(entries) as Fields<Entry> };
}
