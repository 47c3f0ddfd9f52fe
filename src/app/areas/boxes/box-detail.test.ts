import { expect, test } from 'vitest';
import { atNoon, dailyOf, drunkOf, drunkOfArchived, readBoxDetail } from './box-detail';

const hour = 3600;
const dosingsOf = (...dosings: object[]) =>
  readBoxDetail({
    dosings: dosings.map((dosing, at) => ({ timestamp: at * hour, target_amount: 900, ...dosing })),
  }).dosings;

test.each([
  {
    name: 'what is left of a round goes on to its next dosing',
    dosings: [
      { process_id: 4, amount: 200, remaining_amount: 300 },
      { process_id: 4, amount: 500 },
    ],
    drunk: [0, 400],
    archived: [0, 400],
  },
  {
    name: 'what is left of a round is taken off once, whichever dosing it was entered for',
    dosings: [
      { process_id: 4, amount: 500 },
      { process_id: 4, amount: 300, remaining_amount: 200 },
      { process_id: 5, amount: 300 },
    ],
    drunk: [300, 300, 300],
    archived: [300, 300, 300],
  },
  {
    name: 'a dosing by hand has only its own remainder, and nobody drinks less than nothing',
    dosings: [
      { amount: 500, remaining_amount: 100 },
      { amount: 50, remaining_amount: 100 },
    ],
    drunk: [400, 0],
    archived: [500, 50],
  },
])('$name', ({ dosings, drunk, archived }) => {
  const given = dosingsOf(...dosings);
  expect(drunkOf(given).map(({ amount }) => amount)).toEqual(drunk);
  expect(drunkOfArchived(given).map(({ amount }) => amount)).toEqual(archived);
});

test('a day lasts from midnight to midnight by the clock on the wall, and stands at its noon', () => {
  const march = (day: number, hours: number) => Date.UTC(2026, 2, day, hours) / 1000;
  const twoHoursEast = () => 2 * hour;
  const days = dailyOf(
    dosingsOf(
      { timestamp: march(1, 21), amount: 100, temperature: 38 },
      { timestamp: march(1, 22), amount: 200, temperature: 39 },
      { timestamp: march(1, 23), amount: 300, remaining_amount: 50, temperature: 0 },
      { timestamp: march(2, 9), amount: 400, temperature: 40.1 },
    ),
    twoHoursEast,
  );
  expect(days).toMatchObject([
    { timestamp: march(1, 12), amount: 100, target_amount: 900, temperature: 38 },
    {
      timestamp: march(2, 12),
      amount: 900,
      target_amount: 2700,
      remaining_amount: 50,
      // The dosing that was not measured has no part in it.
      temperature: 39.6,
    },
  ]);
  const note = { timestamp: march(1, 23), type: 'single_note', label: 'coughs' } as const;
  expect(atNoon([note], twoHoursEast)).toEqual([{ ...note, timestamp: march(2, 12) }]);
});

test('an ear tag says how long it was in the box', () => {
  const { life_ids } = readBoxDetail({
    life_ids: [
      { life_id: '276000140000001', periods: { added: 5, removed: 9 } },
      { life_id: '276000140000002', periods: { added: 7 } },
      null,
    ],
  });
  expect(life_ids).toEqual([
    { life_id: '276000140000001', added: 5, removed: 9 },
    { life_id: '276000140000002', added: 7, removed: undefined },
  ]);
});

test('a box whose times no calendar has is shown without them', () => {
  const periods = { added: 1e15 };
  const box = { birth: 1e15, time_activate: '1e15', life_ids: [{ life_id: '276', periods }] };
  const { birth, time_activate, life_ids } = readBoxDetail(box);
  expect([birth, time_activate, life_ids]).toEqual([undefined, undefined, [{ life_id: '276' }]]);
});
