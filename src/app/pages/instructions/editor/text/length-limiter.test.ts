import { expect, test } from 'vitest';
import { LengthLimiterPipe } from './length-limiter.pipe';

test.each([
  [27, undefined, 27],
  [28, undefined, 30],
  [97, 100, 97],
  [98, 100, 100],
  [200, '60', 60],
  [200, -5, 30],
  [200, 0, 30],
])('a text of %i letters has %3$i where there is room for %2$s', (length, limit, shown) => {
  expect(new LengthLimiterPipe().transform('x'.repeat(length), limit)).toHaveLength(shown);
});
