/**
 * Sorts lists of records in place. Records without a value come first, descending last.
 *
 * Tables of thousands of rows are sorted with every change of the farm. So no two records are ever
 * compared: their values become numbers, which the browser sorts by itself.
 */

export interface SortRule {
  key: string;
  /** "number" when not given, or "string"; a rule of another type is passed over. */
  datatype?: string;
  /** "ASC" when not given; anything else is descending. */
  order?: string;
}

const ranks: Partial<Record<string, (values: readonly unknown[]) => (value: unknown) => number>> = {
  number: () => (value) => {
    const number = typeof value === 'number' ? value : Number(value ?? NaN);
    return Number.isNaN(number) ? -Infinity : number;
  },
  string(values) {
    const texts = Array.from(new Set(values.map(textOf))).sort();
    const places = new Map(texts.map((text, place) => [text, place]));
    return (value) => places.get(textOf(value)) ?? 0;
  },
};

const textOf = (value: unknown) => [value].join();

/** The first rule under which two records differ decides. */
export function sortByRules<T extends object>(list: T[], rules: readonly SortRule[]): T[] {
  // The last rule goes first, as each leaves the order of those that are equal to it.
  for (const { key, datatype = 'number', order = 'ASC' } of rules.toReversed()) {
    const values = list.map((record) => (record as Record<string, unknown>)[key]);
    const rankOf = ranks[datatype]?.(values);
    if (!rankOf) continue;
    const sign = order === 'ASC' ? 1 : -1;
    const ranked = new Float64Array(list.length);
    values.forEach((value, at) => (ranked[at] = sign * rankOf(value)));
    sortByRank(list, ranked);
  }
  return list;
}

function sortByRank<T>(list: T[], ranked: Float64Array): void {
  const sorted = ranked.toSorted();
  // Where the next record of each rank belongs.
  const places = new Map<number, number>();
  for (let at = sorted.length - 1; at >= 0; at--) places.set(sorted[at] ?? 0, at);
  list.slice().forEach((record, from) => {
    const rank = ranked[from] ?? 0;
    const place = places.get(rank) ?? 0;
    places.set(rank, place + 1);
    list[place] = record;
  });
}
