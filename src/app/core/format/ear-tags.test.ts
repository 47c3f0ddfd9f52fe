import { expect, it, test } from 'vitest';
import { acceptedLetters, digitsByLetters, lettersByDigits } from './countries';
import { convertEarTag, isEarTag, spaced, toNumeric, unspaced } from './ear-tags';
import { display, hasDigits, hasLetters, toNumeric15 } from './life-ids';

test('every country has letters and digits of its own', () => {
  expect([digitsByLetters.size, lettersByDigits.size, acceptedLetters.size]).toEqual([
    254, 254, 250,
  ]);
  const countries = [...digitsByLetters];
  expect([countries[0], countries.at(-1)]).toEqual([
    ['AF', '004'],
    ['OV', '999'],
  ]);
});

it.each([
  ['276000123456789', 12, 'DE0123456789'],
  ['276123456789012', 12, 'DE123456789012'],
  ['999000000004711', 12, 'OV0000004711'],
  ['200000000000001', undefined, 'CS0000000001'],
  ['123000000000001', 12, '123000000000001'],
  ['de123', 12, 'de0000000123'],
  ['de123', undefined, 'de123'],
  ['DE000120456789', 14, 'DE000120456789'],
  ['DE000120456789', 12, 'DE0120456789'],
  [undefined, 12, undefined],
])('writes %s with letters for a farm length of %s as %s', (tag, farmLength, expected) => {
  expect(convertEarTag(tag, 'alpha2', farmLength)).toBe(expected);
});

it.each([
  ['DE0123456789', '276000123456789'],
  ['QQ0123456789', undefined],
  ['DE12e5', undefined],
  ['DE1234567890123', undefined],
])('writes %s in digits as %s', (tag, expected) => {
  expect(toNumeric(tag)).toBe(expected);
});

it.each([
  ['DE0123456789', true],
  ['276000123456789', true],
  ['XZ0123456789', true],
  ['DE012345678', false],
  ['CS0123456789', false],
  ['BV0123456789', false],
  ['XDE0123456789', false],
  ['', false],
])('of the typed ear tag %j, says that it is valid: %s', (tag, valid) => {
  expect(isEarTag(tag, 12)).toBe(valid);
});

it('puts a blank behind the letters and takes it away', () => {
  const written = ['de0123456789', 'de 01x', 'DE', 5].map(spaced);
  expect(written).toEqual(['DE 0123456789', 'DE 01X', 'DE', 5]);
  expect(written.map(unspaced)).toEqual(['DE0123456789', 'DE01', 'DE', 5]);
});

it.each([
  [' DE 0123456789 ', '276000123456789'],
  ['276123456789', '276000123456789'],
  ['276000123456789', '276000123456789'],
  ['DE012345678901234', false],
  ['DE12e5', false],
  ['DEX123', false],
  ['QQ123', false],
  ['DE', false],
  [276123456789, false],
])('reads the ear tag %j of a dialog as %s', (tag, expected) => {
  expect(toNumeric15(tag)).toBe(expected);
});

it('tells the forms apart by their country', () => {
  expect(
    ['DE', 'DE 12', 'de12', '276 12', '276'].map((tag) => [hasLetters(tag), hasDigits(tag)]),
  ).toEqual([
    [true, false],
    [true, false],
    [false, false],
    [false, true],
    [false, true],
  ]);
});

it.each([
  ['276000123456789', 10, 'DE 0123456789'],
  ['276000123456789', 12, 'DE 000123456789'],
  ['27600012345', 10, 'Wrong Format: 27600012345'],
  ['123000123456789', 10, 'Wrong Format: 123000123456789'],
])('shows %s with %i digits as %s', (lifeId, length, expected) => {
  expect(display(lifeId, length)).toBe(expected);
});
