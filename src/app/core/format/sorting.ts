/** Sorts lists of records in place. Records without a value come first, descending last. */

export interface SortRule {
  key: string;
  /** "number" when not given, or "string"; a rule of another type is passed over. */
  datatype?: string;
  /** "ASC" when not given; anything else is descending. */
  order?: string;
}

type Rank = (value: unknown) => number | string;

const ranks: Partial<Record<string, Rank>> = {
  number: (value) => {
    const number = Number(value ?? NaN);
    return Number.isNaN(number) ? -Infinity : number;
  },
  string: (value) => [value].join(),
};

/** The first rule under which two records differ decides. */
export function sortByRules<T extends object>(list: T[], rules: readonly SortRule[]): T[] {
  const steps = rules.flatMap(({ key, datatype = 'number', order = 'ASC' }) => {
    const rank = ranks[datatype];
    const rankOf = (record: T) => rank?.((record as Record<string, unknown>)[key]) ?? 0;
    return rank ? [{ rankOf, sign: order === 'ASC' ? 1 : -1 }] : [];
  });
  return list.sort((a, b) => {
    for (const { rankOf, sign } of steps) {
      const first = rankOf(a);
      const second = rankOf(b);
      if (first < second) return -sign;
      if (first > second) return sign;
    }
    return 0;
  });
}
