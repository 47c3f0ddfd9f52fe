import { expect, test } from 'vitest';
import { searchPattern } from './search';

test.each([
  ['de 0121', 'DE0121300039'],
  ['de0121', 'DE0121300039'],
  ['^de.*39$', 'DE0121300039'],
  ['(39', 'a (39'],
  ['39)', 'a 39)'],
  ['[3', 'a [3'],
  ['3]', 'a 3]'],
  ['(26|39)$', 'DE0121300039'],
  ['', 'anything'],
])('"%s" finds "%s"', (text, found) => {
  expect(searchPattern(text)?.test(found)).toBe(true);
});

test('what is no pattern finds nothing new', () => {
  expect(searchPattern('*39')).toBeUndefined();
});
