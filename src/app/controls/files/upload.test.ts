import { expect, test } from 'vitest';
import { isApproved, megabytesOf, totalMegabytes } from './upload';

test('base64 text counts as the bytes that it stands for', () => {
  expect(megabytesOf({ name: 'a', data: '', size: 4 * 2 ** 20 })).toBe(3);
  expect(megabytesOf({ name: 'a', file_url: new Blob(), size: 4 * 2 ** 20 })).toBe(4);
});

test('a sum of decimals does not go over its limit by a rounding error', () => {
  const files = [0.2, 4.4, 0.4].map((size) => ({
    name: 'a',
    file_url: new Blob(),
    size: size * 2 ** 20,
  }));
  expect(0.2 + 4.4 + 0.4).toBeGreaterThan(5);
  expect(totalMegabytes(files)).toBe(5);
});

test.each([
  ['list.csv', ['csv'], true],
  ['list.CSV', ['csv'], true],
  ['listcsv', ['csv'], false],
  ['b.jpg', ['png', 'jpg'], true],
  ['b.jpg', ['.png', '.jpg'], true],
  ['c.gif', ['png', 'jpg'], false],
  ['c.gif', [], true],
  ['c.gif', undefined, true],
])('%s among %o: %s', (name, types, approved) => {
  expect(isApproved(name, types)).toBe(approved);
});
