/** Tests records against the rows of a filter bar. */
import type { FilterInstance } from './filters';

type Test = (value: unknown) => boolean;

const isAbsent = (value: unknown) => value === undefined || value === null;

/** Both read the number that a text begins with; one without is not a number. Many type a comma in it. */
const wholeOf = (value: unknown) =>
  typeof value === 'number' ? Math.trunc(value) : Number.parseInt([value].join(), 10);
const decimalOf = (value: unknown) =>
  typeof value === 'number' ? value : Number.parseFloat([value].join().replace(',', '.'));

/** Days and months as whole numbers in their order, by the device's calendar. Months count from 0. */
export const createMonthFilter = (seconds?: number): number => monthOf(dateOf(seconds));

export function createDayFilter(seconds?: number): number {
  const date = dateOf(seconds);
  return monthOf(date) * 100 + date.getDate();
}

const dateOf = (seconds = NaN) => new Date(seconds * 1000);
const monthOf = (date: Date) => date.getFullYear() * 100 + date.getMonth();

/** Noon of the day, or of the first day of the month, that a value made by these two stands for. */
export function timeOfFilter(value: string | number, type?: string): number | undefined {
  const day = type === 'month' ? Number(value) * 100 + 1 : Number(value);
  if (!value || Number.isNaN(day)) return undefined;
  const date = new Date(Math.floor(day / 10_000), Math.floor(day / 100) % 100, day % 100, 12);
  return date.getTime() / 1000;
}

/** Letters stand only in the form that is shown, which people write with blanks or without. */
function findsEarTag(wanted: string): Test {
  if (!/[a-z]/i.test(wanted)) return (value) => [value].join().includes(wanted);
  const compact = (text: string) => text.replace(/\s/g, '').toUpperCase();
  const tag = compact(wanted);
  return (value) => compact([value].join()).includes(tag);
}

function equals(type: string | undefined, wanted: string | number): Test {
  const whole = wholeOf(wanted);
  if (type === 'string') return (value) => [value].join().includes(String(wanted));
  if (type === 'ear_tag') return findsEarTag(String(wanted));
  if (type === 'number' || type === 'date') return (value) => wholeOf(value) === whole;
  // Nothing is picked yet.
  if (wanted === 0) return () => true;
  if (type === 'time') return (value) => wholeOf(value) === whole;
  if (type === 'month') return (value) => createMonthFilter(decimalOf(value)) === whole;
  return () => true;
}

/** A value that is no number is held back by neither. */
function compares(sign: '>' | '<', type: string | undefined, wanted: string | number): Test {
  const limit = decimalOf(wanted);
  const read = (value: unknown) =>
    type === 'month' ? createMonthFilter(decimalOf(value)) : decimalOf(value);
  return sign === '>' ? (value) => !(read(value) <= limit) : (value) => !(read(value) >= limit);
}

/** Makes the test for a whole list; a row without a value tests nothing. */
export function filterTest(rows: readonly FilterInstance[] = []): (record: object) => boolean {
  const tests = rows
    .filter(({ filter_value }) => !isAbsent(filter_value) && filter_value !== '')
    .map(({ selected_filter: { key = '', type }, selected_operator, filter_value }) => {
      const sign = selected_operator.key;
      const test = sign === '=' ? equals(type, filter_value) : compares(sign, type, filter_value);
      return { key, test };
    });
  return (record) =>
    tests.every(({ key, test }) => {
      const value = (record as Record<string, unknown>)[key];
      return !isAbsent(value) && test(value);
    });
}
