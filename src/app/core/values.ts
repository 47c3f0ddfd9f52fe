/** Readers for values that came from outside: the server, the storage, the page address. */

export type UnknownRecord = Record<string, unknown>;

/** A JSON object; lists and null are none. */
export function isRecord(value: unknown): value is UnknownRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value when it is a JSON object, else an empty one. */
export function recordOf(value: unknown): UnknownRecord {
  return isRecord(value) ? value : {};
}

export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}

/** The server writes many numbers as text; this reads both as a base-10 integer. */
export function intOf(value: unknown): number | undefined {
  if (typeof value !== 'number' && typeof value !== 'string') return undefined;
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? undefined : number;
}

/** The server leaves out a flag, or sends false, 0 or an empty text, when it is not set. */
export function isSet(value: unknown): boolean {
  return Boolean(value);
}
