import { expect, test } from 'vitest';
import { aheadOf, readingOf } from './running-clock';

const berlin = 'Europe/Berlin';

test.each([
  // The device's time, and what the server shows then.
  ['2027-01-02T12:00Z', 'America/Chicago', '2027-01-02 07:12:33', 1, '2027-01-02 07:12:34'],
  // A phone that slept, and a day that ended meanwhile.
  ['2027-01-02T12:00Z', berlin, '2026-12-31 23:59:59', 1, '2027-01-01 00:00:00'],
  ['2027-01-02T12:00Z', 'on no map', '2027-02-28 22:30:00', 7200, '2027-03-01 00:30:00'],
  // The nights in which clocks change.
  ['2027-03-27T23:00Z', berlin, '2027-03-28 00:00:00', 7200, '2027-03-28 03:00:00'],
  ['2027-10-30T22:00Z', berlin, '2027-10-31 00:00:00', 10800, '2027-10-31 02:00:00'],
  ['2027-10-31T00:30Z', berlin, '2027-10-31 02:30:00', 3600, '2027-10-31 02:30:00'],
  ['2027-10-31T01:30Z', berlin, '2027-10-31 02:30:00', 3600, '2027-10-31 03:30:00'],
])(
  'at %s a clock in %s that shows %s shows %i s later %s',
  (device, zone, shown, passed, later) => {
    const now = Date.parse(device);
    const ahead = aheadOf(shown, zone, now) ?? Number.NaN;
    const { date, time } = readingOf(ahead, zone, now + passed * 1000);
    expect(`${date} ${time}`).toBe(later);
  },
);

test('an hour that is left out is no reason to go wrong by more', () => {
  const now = Date.parse('2027-03-28T01:30Z');
  expect(Math.abs(aheadOf('2027-03-28 02:30:00', berlin, now) ?? NaN)).toBeLessThanOrEqual(
    3_600_000,
  );
});

test.each([undefined, '', '-', '2027-01-02'])('%s is no time', (reading) => {
  expect(aheadOf(reading, berlin, Date.UTC(2027, 0, 2, 12))).toBeUndefined();
});
