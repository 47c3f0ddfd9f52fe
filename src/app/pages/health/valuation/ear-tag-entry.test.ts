import { expect, test } from 'vitest';
import { asEarTag } from './ear-tag-entry';

test.each([
  ['de', 'DE'],
  ['dex', 'DE'],
  ['d1', 'D'],
  ['de 123', 'DE 123'],
  [' DE 12x3', 'DE 123'],
  // Digits alone are of the farm's country, which can be written over.
  ['1', 'AT 1'],
  ['T 123', 'T 123'],
  [' 123', ' 123'],
  ['D 123', 'D 123'],
  // A digit too many is left for its user to find: without the last one it may be another calf's tag.
  ['DE 01213000391', 'DE 01213000391'],
  ['2760001213001435', 'AT 2760001213001435'],
  // As it is pasted, or as a reader types it.
  ['276000121300143', 'DE 0121300143'],
  ['AT 276000121300143', 'DE 0121300143'],
])('"%s" becomes "%s"', (typed, shown) => {
  expect(asEarTag(typed, 'AT', 12)).toBe(shown);
});
