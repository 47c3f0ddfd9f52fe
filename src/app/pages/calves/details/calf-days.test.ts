import { expect, test } from 'vitest';
import { archivedDaysOf, daysOf } from './calf-days';

const day = (age: number, more: object = {}) => ({
  [age]: { age: String(age), amount: '2000', cons_amount: 1500, time_start: age * 86400, ...more },
});

test('days that the feeder left out are filled in', () => {
  const days = daysOf({ ...day(3), ...day(4), ...day(7) });
  expect(days.map(({ age, start, target }) => [age, start / 86400, target])).toEqual([
    [3, 3, 2000],
    [4, 4, 2000],
    [5, 5, 0],
    [6, 6, 0],
    [7, 7, 2000],
  ]);
});

test.each([
  [{}, { drunk: 1500, missing: 500, speed: null, weight: null }],
  [{ cons_amount: 2500 }, { drunk: 2500, missing: 0 }],
  [{ speed: '0' }, { speed: null }],
  [
    { speed: '420', weight: '51.5' },
    { speed: 420, weight: 51.5 },
  ],
])('a day with %j', (more, expected) => {
  expect(daysOf(day(3, more))[0]).toMatchObject(expected);
});

test('a life without a gap since the birth may come as a list', () => {
  const [first, second] = [day(0)[0], day(1, { boff_start: 86_400 })[1]];
  expect(daysOf([first, second]).map(({ age }) => age)).toEqual([0, 1]);
  expect(archivedDaysOf([first, second]).map(({ age }) => age)).toEqual([0, 1]);
});

test('a key that is no age costs nobody the app', () => {
  const days = { ...day(3), 1800000000: { age: 1 }, '-5': {}, total: {}, 4: null };
  expect(daysOf(days).map(({ age }) => age)).toEqual([3]);
  expect(daysOf(undefined)).toEqual([]);
});

test('the archive counts from the birth, and cuts what was drunk to the target', () => {
  const days = { ...day(3, { boff_start: 2.9 * 86400, cons_amount: 2500 }), ...day(5) };
  expect(archivedDaysOf(days)).toMatchObject([
    { age: 2, drunk: 2000, missing: 0 },
    { age: 4, drunk: 0 },
    { age: 5, drunk: 1500, missing: 500 },
  ]);
  expect(archivedDaysOf(day(3), 1.5 * 86400)[0]?.age).toBe(1);
});
