import { expect, test } from 'vitest';
import { entriesOf, fitting, withCalf } from './calf-entries';

const calf = (CALF_number: number, active = 1) => ({
  CALF_iso: `c${CALF_number}`,
  CALF_number,
  list: { active },
});
const listed = entriesOf({ a: calf(120), b: calf(12), c: calf(7, 0), d: calf(112), e: calf(9) });
const numbers = (entries = listed) => entries.map(({ CALF_number }) => CALF_number);

test.each([
  ['', [9, 12, 112, 120]],
  ['12', [12, 112, 120]],
  ['^12', [12, 120]],
  ['(', []],
])('the search for "%s" finds %j', (text, found) => {
  expect(numbers(fitting(listed, text))).toEqual(found);
});

test('a new calf finds its place, while the others keep theirs under their present numbers', () => {
  expect(numbers(withCalf(listed, calf(50)))).toEqual([9, 12, 50, 112, 120]);
  expect(numbers(withCalf(listed, { ...calf(12), CALF_number: 500 }))).toEqual([9, 500, 112, 120]);
  expect(withCalf(listed, calf(12))).toBe(listed);
  expect(withCalf(listed, calf(12, 0))).toBe(listed);
  expect(withCalf(listed, calf(50, 0))).toBe(listed);
});
