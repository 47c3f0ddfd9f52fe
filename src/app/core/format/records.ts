/** Copies and searches the records that screens show. */

/** Nothing for what JSON cannot hold. The records of the farm are JSON. */
export function copyOf<T>(value: T): T {
  try {
    return JSON.parse(JSON.stringify(value)) as T;
  } catch {
    return undefined as T;
  }
}

export function copyFields(target: object, source: object, clearFirst = false): void {
  if (clearFirst) for (const key of Object.keys(target)) Reflect.deleteProperty(target, key);
  Object.assign(target, source);
}

/** Keys, each followed by the text to look for; without a text every value will do. */
export type SearchPairs = readonly (string | number | null | undefined)[];

/**
 * Keeps the records that hold every text. Capitals make no difference, a key that the record lacks
 * is passed over, and a record with none of the keys is left out.
 */
export function search<T extends object>(list: readonly T[], pairs: SearchPairs): T[] {
  return list.filter((record) => {
    let found = false;
    for (let at = 0; at < pairs.length; at += 2) {
      const value = (record as Record<string, unknown>)[String(pairs[at])];
      if (value === undefined || value === null) continue;
      if (!holds(value, pairs[at + 1])) return false;
      found = true;
    }
    return found;
  });
}

function holds(value: unknown, text: SearchPairs[number]): boolean {
  const content = typeof value === 'string' ? value : JSON.stringify(value);
  return content.toLowerCase().includes(String(text ?? '').toLowerCase());
}
