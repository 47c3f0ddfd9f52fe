import { expect, test } from 'vitest';
import { monthAndYear } from './languages';

test.each([
  ['en', 0, 'January 2027'],
  ['de', 11, 'Dezember 2027'],
  ['jp', 0, '2027年1月'],
  ['lv', 11, '2027. g. decembris'],
])('month and year stand in the order of %s', (code, month, text) => {
  expect(monthAndYear(month, 2027, code)).toBe(text);
});
