import { expect, test } from 'vitest';
import { asEarTag } from './ear-tag-entry';

test.each([
  ['de', 'DE'],
  ['dex', 'DE'],
  ['d1', 'D'],
  ['de 123', 'DE 123'],
  ['DE 12x3', 'DE 123'],
  ['DE 01213000391', 'DE 0121300039'],
])('"%s" becomes "%s"', (typed, shown) => {
  expect(asEarTag(typed, 12)).toBe(shown);
});

test('a farm without a length for its ear tags takes any', () => {
  expect(asEarTag('DE01213000391')).toBe('DE 01213000391');
});
