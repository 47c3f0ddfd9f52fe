import { expect, test } from 'vitest';
import { aheadOf, readingOf } from './running-clock';

const began = Date.UTC(2027, 0, 2, 12);

test.each([
  ['2027-01-02 07:12:33', 1, '2027-01-02 07:12:34'],
  // A phone that slept, and a day that ended meanwhile.
  ['2026-12-31 23:59:59', 1, '2027-01-01 00:00:00'],
  ['2027-02-28 22:30:00', 7200, '2027-03-01 00:30:00'],
])('a clock that showed %s shows %i s later %s', (reading, seconds, expected) => {
  const ahead = aheadOf(reading, began) ?? Number.NaN;
  const { date, time } = readingOf(ahead, began + seconds * 1000);
  expect(`${date} ${time}`).toBe(expected);
});

test.each([undefined, '', '-', '2027-01-02'])('%s is no time', (reading) => {
  expect(aheadOf(reading, began)).toBeUndefined();
});
