import { expect, test } from 'vitest';
import type { Right } from '../../../core/session/rights';
import type { UserAccess } from '../../../core/store/records';
import { rights, tickAll, tickOne, ticksOf, withTicks, type Ticks } from './ticks';

const access: UserAccess = {
  start_page: { access: 'granted_fixed', manage: 'none_fixed' },
  calendar: { access: 'granted', manage: 'granted' },
  sop: { access: 'none', manage: 'none' },
  feeder: {
    access: 'none',
    manage: 'none',
    feeder_help: { access: 'granted_fixed', manage: 'none' },
    feeder_curves: { access: 'granted', manage: 'granted_fixed' },
  },
  // The app has no row for it.
  robots: { access: 'none', manage: 'granted' },
};

type Changes = Readonly<Record<string, boolean>>;

/** Only what is different afterwards, by its place. */
function changesOf(tick: (ticks: Ticks) => Ticks): Changes {
  const before = ticksOf(access);
  const after = ticksOf(withTicks(access, { ...before, ...tick(before) }));
  return Object.fromEntries(
    Object.entries(after).flatMap(([place, given]) =>
      rights
        .filter((right) => given.includes(right) !== before[place]?.includes(right))
        .map((right) => [`${place}/${right}`, given.includes(right)]),
    ),
  );
}

const page = (key1: 'calendar' | 'sop' | 'feeder', key2?: 'feeder_help' | 'feeder_curves') =>
  ({ key1, key2, label: 'sop', icon: 'tasks' }) as const;

test.each<[ReturnType<typeof page>, Right, boolean, Changes]>([
  [page('sop'), 'access', true, { 'sop/access': true }],
  [page('sop'), 'manage', true, { 'sop/access': true, 'sop/manage': true }],
  [page('calendar'), 'manage', false, { 'calendar/manage': false }],
  [page('calendar'), 'access', false, { 'calendar/access': false, 'calendar/manage': false }],
  // What is fixed stays, whatever stands beside it.
  [page('feeder', 'feeder_help'), 'manage', true, { 'feeder/feeder_help/manage': true }],
  [page('feeder', 'feeder_curves'), 'access', false, { 'feeder/feeder_curves/access': false }],
])('%j: %s becomes %s', (row, right, state, expected) => {
  expect(changesOf((ticks) => tickOne(access, ticks, row, right, state))).toEqual(expected);
});

test.each<[Right, boolean, Changes]>([
  ['access', true, { 'sop/access': true, 'feeder/access': true, 'robots/access': true }],
  [
    'access',
    false,
    {
      'calendar/access': false,
      'calendar/manage': false,
      'feeder/feeder_curves/access': false,
      'robots/manage': false,
    },
  ],
  [
    'manage',
    true,
    { 'sop/manage': true, 'feeder/manage': true, 'feeder/feeder_help/manage': true },
  ],
  ['manage', false, { 'calendar/manage': false, 'robots/manage': false }],
])('all of %s become %s, also those that no row shows', (right, state, expected) => {
  expect(changesOf((ticks) => tickAll(access, ticks, right, state))).toEqual(expected);
});
