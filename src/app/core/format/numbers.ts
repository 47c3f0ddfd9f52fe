/** Reads, rounds, writes and compares numbers and version numbers. */

export const integerOf = (value: unknown) => Number.parseInt(String(value), 10);
export const isNoNumber = (value: unknown) => Number.isNaN(Number(value));
export const ascending = (a: number, b: number) => a - b;

export function divide(
  value: number,
  divisor: number,
  decimals: number,
  mode?: string,
): string | number | undefined {
  const quotient = value / divisor;
  if (decimals !== 0) {
    const text = quotient.toFixed(decimals);
    return mode === 'text' ? text : Number(text);
  }
  switch (mode) {
    case undefined:
    case 'floor':
      return Math.floor(quotient);
    case 'round':
      return Math.round(quotient);
    case 'ceil':
      return Math.ceil(quotient);
    default:
      return undefined;
  }
}

/** Gives a whole number one or two zeros as decimals; other numbers stay as they are. */
export function writeFloat(value?: number | null, digits = 1): string {
  if (value === undefined || value === null) return '';
  if (!Number.isInteger(value)) return String(value);
  return `${value}${digits === 1 ? '.0' : '.00'}`;
}

/** The others of the app's languages write a decimal comma. */
const languagesWithPoint = new Set(['en', 'jp', 'zh']);

/** A number, or a text that holds one, as people write it. */
export function writeDecimals(value: number | string, language = 'en'): string {
  return languagesWithPoint.has(language) ? String(value) : String(value).replace('.', ',');
}

export type VersionComparison = 'COMPARE_IS_NEWER' | 'COMPARE_IS_OLDER' | 'EQUAL' | 'INVALID';

/** Tells whether the second version is newer or older than the first; both read a.b.c. */
export function compareVersions(a: string, b: string): VersionComparison {
  const [first, second] = [a, b].map((version) =>
    version.split('.').map((part) => Number.parseInt(part, 10)),
  );
  if (first?.length !== 3 || second?.length !== 3) return 'INVALID';
  const difference = second.map((part, at) => part - (first[at] ?? 0)).find(Boolean) ?? 0;
  if (difference === 0) return 'EQUAL';
  return difference > 0 ? 'COMPARE_IS_NEWER' : 'COMPARE_IS_OLDER';
}

/** Of a sample: the sum of squares is divided by one less than there are values. */
export function standardDeviation(values: readonly number[]): number {
  const sum = (list: readonly number[]) => list.reduce((total, value) => total + value, 0);
  const mean = sum(values) / values.length;
  const squares = sum(values.map((value) => (value - mean) ** 2));
  return Math.sqrt(squares / Math.max(1, values.length - 1));
}
