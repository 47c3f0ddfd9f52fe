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

/** Records by number: some servers send them as a list when none is missing, or when there is none. */
export function numbered(value: unknown): UnknownRecord | undefined {
  if (Array.isArray(value)) return { ...value };
  return isRecord(value) ? value : undefined;
}

/** What a list holds, or a record by number; nothing when there is neither. */
export function listOf(value: unknown): unknown[] {
  return Object.values(numbered(value) ?? {});
}

export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}

/** The server writes many numbers as text; this reads both. */
export function numberOf(value: unknown): number | undefined {
  const number = typeof value === 'string' ? Number.parseFloat(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

/** The same without decimals. */
export function intOf(value: unknown): number | undefined {
  const number = numberOf(value);
  return number === undefined ? undefined : Math.trunc(number) || 0;
}

/** The end of the year 9999, in Unix seconds. */
const endOfTime = 253_402_300_799;

/** Unix seconds that a calendar can show. */
export function timeOf(value: unknown): number | undefined {
  const seconds = intOf(value);
  return seconds !== undefined && Math.abs(seconds) <= endOfTime ? seconds : undefined;
}

/** The server leaves out a flag, or sends false, 0 or an empty text, when it is not set. */
export function isSet(value: unknown): boolean {
  return Boolean(value);
}
