import { expect, test } from 'vitest';
import { readPages } from './stored-pages';

test.each([
  [[{ columns: ['a', 5, null, 'b'], active: 1, config_open: true }], [['a', 'b']]],
  [{ pages: { 1: { columns: ['b'] }, 0: { columns: ['a'] } } }, [['a'], ['b']]],
  [{ pages: [{ columns: ['a'] }, { columns: ['b'] }] }, [['a'], ['b']]],
  [
    [{ columns: [] }, 'no page', { columns: 'a' }],
    [[], []],
  ],
  [[], undefined],
  [[{ name: 'no columns' }], undefined],
  [{ pages: {} }, undefined],
  [undefined, undefined],
])('%j holds the pages %j', (setting, expected) => {
  expect(readPages(setting)?.map(({ columns }) => columns)).toEqual(expected);
});
