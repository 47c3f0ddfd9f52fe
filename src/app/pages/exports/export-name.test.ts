import { expect, test } from 'vitest';
import { fileNameOf, ownNameOf } from './export-name';

test.each([
  [1_700_000_000, 'feeder1_2023-11-14T2213_days.xlsx'],
  // No calendar reaches so far.
  [1e15, 'feeder1_days.xlsx'],
])('a file of the moment %d is called %s', (time, name) => {
  expect(fileNameOf('feeder1_', time, '/exports/days.xlsx')).toBe(name);
});

test.each([
  ['day_summaries.xlsx', 'day_summaries.xlsx'],
  ['../../etc/passwd', 'passwd'],
  ['C:\\exports\\a\u0000b\n.csv', 'ab.csv'],
])('the server calls a file %j, the device %j', (name, own) => {
  expect(ownNameOf(name)).toBe(own);
});
