/** Brings together what two people have made of one list whose items have a key. */
import { sameJson } from '../store/tables';

export type KeyOf<Item> = (item: Item) => string | number;

/**
 * `mine` with all that others have changed from `base` to `theirs`. An item that both have changed, and
 * an order that I have changed, stay as they are in mine.
 */
export function mergeLists<Item>(
  base: readonly Item[],
  mine: readonly Item[],
  theirs: readonly Item[],
  keyOf: KeyOf<Item>,
): Item[] {
  const byKey = (list: readonly Item[]) => {
    const counts = new Map<string | number, number>();
    const entries = list.map((item): [string, Item] => {
      const key = keyOf(item);
      const count = (counts.get(key) ?? 0) + 1;
      counts.set(key, count);
      // Nobody loses an item because an older one has its key.
      return [`${count} ${key}`, item];
    });
    return new Map(entries);
  };
  const [before, own, others] = [byKey(base), byKey(mine), byKey(theirs)];
  const itemOf = (key: string) =>
    sameJson(before.get(key), own.get(key)) ? others.get(key) : own.get(key);

  const shared = (list: typeof own, other: typeof own) =>
    [...list.keys()].filter((key) => other.has(key));
  const isArranged = !sameJson(shared(own, before), shared(before, own));
  const [leading, following] = isArranged ? [own, others] : [others, own];
  const order = [...leading.keys()];
  // What only one of them has stays behind the item that it follows there.
  let place = 0;
  for (const key of following.keys()) {
    if (!leading.has(key)) order.splice(place, 0, key);
    place = order.indexOf(key) + 1;
  }
  return order.map(itemOf).filter((item) => item !== undefined);
}
