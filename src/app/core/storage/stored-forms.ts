/**
 * The texts in which records are stored. A text says in which form its record is, so that a newer
 * version of the app can read it; only the first form says nothing.
 */
import { intOf, isRecord, recordOf } from '../values';

/** Field of a record that has had more than one form, beside its `value`. */
const mark = 'stored_form';

type Conversion = (older: unknown) => unknown;

/**
 * By key, how the record of each form becomes the next one. Whoever changes what is stored adds a row
 * at the end, and leaves those before it alone: devices come back after years.
 */
const conversions: Readonly<Record<string, readonly Conversion[]>> = {
  // The texts were stored too, and hid those of a newer version.
  GET_SETTINGS: [(settings) => ({ ...recordOf(settings), translations: undefined })],
};

const conversionsOf = (key: string) => (Object.hasOwn(conversions, key) && conversions[key]) || [];

export function writeStored(key: string, value: unknown = null): string {
  const form = conversionsOf(key).length + 1;
  return JSON.stringify(form > 1 ? { [mark]: form, value } : value);
}

interface Stored {
  form: number;
  value: unknown;
}

function parse(text: string): Stored | undefined {
  try {
    const stored: unknown = JSON.parse(text);
    if (!isRecord(stored) || !(mark in stored)) return { form: 1, value: stored };
    return { form: intOf(stored[mark]) ?? Infinity, value: stored['value'] };
  } catch {
    return undefined;
  }
}

/** Nothing when the text is no record, or one that only a newer version can read. */
export function readStored(key: string, text: string): unknown {
  const stored = parse(text);
  if (!stored || isOfNewerApp(key, text)) return undefined;
  const steps = conversionsOf(key).slice(stored.form - 1);
  return steps.reduce((older, convert) => convert(older), stored.value);
}

/** An older version that is still open in another window must not write over it. */
export function isOfNewerApp(key: string, text: string): boolean {
  return (parse(text)?.form ?? 0) > conversionsOf(key).length + 1;
}
