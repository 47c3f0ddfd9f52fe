import { expect, test } from 'vitest';
import { scaledSize } from './scaled-image';

test.each([
  [4000, 3000, 1920, 1440],
  [1000, 3000, 640, 1920],
  [2000, 2000, 1920, 1920],
  [1920, 1080, 1920, 1080],
  [300, 200, 300, 200],
])('%i x %i becomes %i x %i', (width, height, newWidth, newHeight) => {
  expect(scaledSize({ width, height }, 1920)).toEqual({ width: newWidth, height: newHeight });
});
