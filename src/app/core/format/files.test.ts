// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { megabytes, readAsBase64 } from './files';

test('a picked file is read as base64 text', async () => {
  const read = await Promise.all(
    [new File(['a;ü'], 'calves.csv'), new File([], 'empty.csv'), new File(['a'], '')].map(
      readAsBase64,
    ),
  );
  expect(read).toEqual(['YTvDvA==', '', false]);
  expect(megabytes(1398101, 2)).toBe('1.00');
});
