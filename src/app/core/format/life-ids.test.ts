import { expect, test } from 'vitest';
import { readWritten } from './life-ids';

test.each([
  ['DE 0121300026', '276000121300026'],
  ['DE0121300026', '276000121300026'],
  ['276000121300026', '276000121300026'],
  // Each of these begins like the number of some country.
  ['0121300026', undefined],
  ['27600012130002', undefined],
  ['DE', undefined],
  ['DE 0121 300026', undefined],
  ['XX 0121300026', undefined],
  ['2.76E+14', undefined],
])('"%s" in a file is the ear tag %s', (text, lifeId) => {
  expect(readWritten(text)).toBe(lifeId);
});
