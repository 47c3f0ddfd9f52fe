import { expect, test } from 'vitest';
import { cutIsoTime, ownNameOf } from './export-name';

test('a file is named after its minute in UTC', () => {
  expect(cutIsoTime(1700000000)).toBe('2023-11-14T2213');
});

test.each([
  ['day_summaries.xlsx', 'day_summaries.xlsx'],
  ['../../etc/passwd', 'passwd'],
  ['C:\\exports\\a\u0000b\n.csv', 'ab.csv'],
])('the server calls a file %j, the device %j', (name, own) => {
  expect(ownNameOf(name)).toBe(own);
});
