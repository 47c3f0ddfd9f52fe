import { expect, test } from 'vitest';
import { clockAt, whenShown } from './clock.ts';

test.each([
  ['America/Los_Angeles', '2026-03-08', '2026-03-08T08:00Z', '2026-03-08T12:30Z'],
  ['America/Los_Angeles', '2026-11-01', '2026-11-01T07:00Z', '2026-11-01T13:30Z'],
  ['Europe/Berlin', '2026-03-29', '2026-03-28T23:00Z', '2026-03-29T03:30Z'],
  ['Europe/Berlin', '2026-10-25', '2026-10-24T22:00Z', '2026-10-25T04:30Z'],
  ['Pacific/Auckland', '2026-04-05', '2026-04-04T11:00Z', '2026-04-04T17:30Z'],
])(
  'in %s the clocks are changed on %s, after midnight and before half past five',
  (zone, date, ...moments) => {
    const day = Date.parse(date) / 86_400_000;
    const times = [0, 5.5 * 3600];
    const found = times.map((seconds) => whenShown(day * 86_400 + seconds, zone));
    expect(found).toEqual(moments.map((moment) => Date.parse(moment) / 1000));
    const shown = found.map((moment) => clockAt(moment, zone));
    expect(shown).toMatchObject(times.map((seconds) => ({ day, seconds })));
  },
);
