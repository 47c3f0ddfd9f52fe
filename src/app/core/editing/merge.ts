/** Brings what somebody has entered together with what the farm holds by now. */
import { sameJson } from '../store/tables';
import { isRecord, recordOf } from '../values';

export type KeyOf<Item> = (item: Item) => string | number;

export interface Entry {
  readonly value: unknown;
  /** What the farm had there when it was first touched. */
  readonly base: unknown;
}

export interface MergeOptions {
  /** For a list whose items are edited each for itself. Other lists, such as curves, are edited whole. */
  keyOf?: KeyOf<unknown>;
  /** What both have changed becomes theirs; it stays as it was entered when not given. */
  yields?: boolean;
}

/**
 * What nobody has touched, or what was set back, follows the farm, down to the parts of records and the
 * items of lists. So of the new entry only that differs from its base which was touched here.
 */
export function merge({ value, base }: Entry, theirs: unknown, options: MergeOptions = {}): Entry {
  const { keyOf, yields } = options;
  if (sameJson(value, base) || sameJson(value, theirs)) return { value: theirs, base: theirs };
  if (keyOf && value) return mergeLists(listOf(value), listOf(base), listOf(theirs), options);
  if (isRecord(value) && isRecord(theirs)) {
    const before = recordOf(base);
    const parts = Object.entries(value).map(([name, value]) => {
      return [name, merge({ value, base: before[name] }, theirs[name], { yields })] as const;
    });
    const pick = (side: keyof Entry) => parts.map(([name, part]) => [name, part[side]] as const);
    return {
      value: { ...theirs, ...Object.fromEntries(pick('value')) },
      base: { ...theirs, ...Object.fromEntries(pick('base')) },
    };
  }
  return yields && !sameJson(base, theirs) ? { value: theirs, base: theirs } : { value, base };
}

const listOf = (value: unknown) => (Array.isArray(value) ? (value as unknown[]) : []);

type Items = ReadonlyMap<string, unknown>;

function mergeLists(
  mine: readonly unknown[],
  base: readonly unknown[],
  theirs: readonly unknown[],
  { keyOf = String, yields }: MergeOptions,
): Entry {
  const [own, before, others] = [byKey(mine, keyOf), byKey(base, keyOf), byKey(theirs, keyOf)];
  const merged = new Map(
    [...own.keys(), ...before.keys(), ...others.keys()].map((key) => {
      const entry = { value: own.get(key), base: before.get(key) };
      return [key, merge(entry, others.get(key), { yields })];
    }),
  );
  // An order that was changed here stays.
  const isArranged = !sameJson(shared(own, before), shared(before, own));
  const inOrder = (list: Items, side: keyof Entry) =>
    (isArranged ? together(list, others) : together(others, list))
      .map((key) => merged.get(key)?.[side])
      .filter((item) => item !== undefined);
  return { value: inOrder(own, 'value'), base: inOrder(before, 'base') };
}

/** Nobody loses an item because an older one has its key. */
function byKey(list: readonly unknown[], keyOf: KeyOf<unknown>): Items {
  const counts = new Map<string | number, number>();
  return new Map(
    list.map((item) => {
      const key = keyOf(item);
      const count = (counts.get(key) ?? 0) + 1;
      counts.set(key, count);
      return [`${count} ${key}`, item];
    }),
  );
}

const shared = (list: Items, other: Items) => [...list.keys()].filter((key) => other.has(key));

/** What only the second one has stays behind the item that it follows there. */
function together(leading: Items, following: Items): string[] {
  const order = [...leading.keys()];
  let place = 0;
  for (const key of following.keys()) {
    if (!leading.has(key)) order.splice(place, 0, key);
    place = order.indexOf(key) + 1;
  }
  return order;
}
