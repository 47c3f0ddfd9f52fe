/** Ear tags as the ear-tag dialogs and pages read and show them. */
import { digitsByLetters, lettersByDigits } from './countries';

/** The display form has a blank behind the country. */
const afterCountry = /^( ?\d+)?$/;

export function hasLetters(tag: string): boolean {
  return digitsByLetters.has(tag.slice(0, 2)) && afterCountry.test(tag.slice(2));
}

export function hasDigits(tag: string): boolean {
  return lettersByDigits.has(tag.slice(0, 3)) && afterCountry.test(tag.slice(3));
}

export function isLifeId(tag: string): boolean {
  const { length } = tag;
  return (
    (length > 2 && length < 15 && hasLetters(tag)) || (length > 3 && length < 16 && hasDigits(tag))
  );
}

export const fillZeros = (digits: string) => digits.padStart(12, '0');

export function toNumeric15(lifeId: unknown): string | false {
  if (typeof lifeId !== 'string') return false;
  const tag = lifeId.trim().replace(' ', '');
  if (!isLifeId(tag)) return false;
  const country = digitsByLetters.get(tag.slice(0, 2));
  return country ? country + fillZeros(tag.slice(2)) : tag.slice(0, 3) + fillZeros(tag.slice(3));
}

/** `length` is the number of digits shown after the country. */
export function display(lifeId: string, length: number): string {
  const country = lettersByDigits.get(lifeId.slice(0, 3));
  if (!country || !/^\d{15}$/.test(lifeId)) return `Wrong Format: ${lifeId}`;
  return `${country} ${lifeId.slice(-length)}`;
}

/** Of a list that people keep: letters and digits, or all 15 digits. A part of them is another country's. */
export function readWritten(text: string): string | undefined {
  const isWhole = /^(\D{2} ?\d+|\d{15})$/.test(text);
  return (isWhole && toNumeric15(text)) || undefined;
}
