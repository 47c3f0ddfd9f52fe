/**
 * Ear tags as weighing and health check write them: 15 digits on the wire, two letters and the
 * national number on the screen.
 */
import { acceptedLetters, digitsByLetters, lettersByDigits } from './countries';

const numericLength = 15;
const defaultLength = 12;

/** Some ear tags come with the zeros of the numeric form behind their letters. */
export function withoutLeadingZeros(tag = ''): string {
  return tag.length >= 14 ? tag.replace(/^([a-z]{2})0+(\d*)$/i, '$1$2') : tag;
}

/** Nothing for a country without digits, or when anything but digits follows the country. */
export function toNumeric(tag: string): string | undefined {
  const [, letters = '', number = ''] = /^([a-z]{2})(\d*)$/i.exec(tag) ?? [];
  const country = digitsByLetters.get(letters.toUpperCase());
  if (!country || tag.length >= numericLength) return undefined;
  return country + number.padStart(12, '0');
}

/** `length` counts the letters too. An ear tag of an unknown country stays as it is. */
export function toLetters(tag: string, length = defaultLength): string {
  const country = lettersByDigits.get(tag.slice(0, 3));
  if (!country) return tag;
  return (
    country +
    tag
      .slice(3)
      .replace(/^0+/, '')
      .padStart(length - 2, '0')
  );
}

/** `farmLength` is the length that the farm has set, if any; `length` overrules it. */
export function convertEarTag(
  tag: string | undefined,
  target: 'alpha2' | 'nummerisch15',
  farmLength?: number,
  length = farmLength,
): string | undefined {
  if (!tag) return tag;
  const clean = withoutLeadingZeros(tag);
  if (target === 'nummerisch15') return clean.length < numericLength ? toNumeric(clean) : clean;
  const result = clean.length === numericLength ? toLetters(clean, length) : clean;
  const [, letters, number = ''] = /^([a-z]{2})(.*)$/i.exec(result) ?? [];
  const isShort = farmLength && length && result.length < farmLength;
  return letters && isShort ? letters + number.padStart(length - 2, '0') : result;
}

export function isEarTag(tag: string, farmLength = defaultLength): boolean {
  const letters = /^[a-z]/i.test(tag) ? tag : (convertEarTag(tag, 'alpha2', farmLength) ?? '');
  const [, country = '', number = ''] = /^([a-z]{2})(\d+)$/i.exec(letters) ?? [];
  return acceptedLetters.has(country.toUpperCase()) && number.length === farmLength - 2;
}

/** Puts a blank between letters and digits. What is no ear tag yet is only written in capitals. */
export function spaced(tag: unknown): unknown {
  return rewritten(tag, /^([a-z]{2})(\d+).*$/is, '$1 $2');
}

export function unspaced(tag: unknown): unknown {
  return rewritten(tag, /^([a-z]{2}) (\d+).*$/is, '$1$2');
}

function rewritten(tag: unknown, form: RegExp, replacement: string): unknown {
  if (typeof tag !== 'string' || tag.length === 2) return tag;
  return tag.replace(form, replacement).toUpperCase();
}
