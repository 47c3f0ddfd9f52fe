import { expect, test } from 'vitest';
import type { Calf } from '../../../core/store/records';
import { testMeasures } from '../../../testing/test-measures';
import { isListed, rowOf, type CalfRow } from './calf-row';
import type { FarmView } from './farm-view';
import { waitText } from './row-times';

const now = 1_760_000_000;
/** A farm that weighs in pounds, has its liquids in ounces and measures in its base units otherwise. */
const farm: FarmView = {
  now: now - 7200,
  local_time: now,
  isDemo: false,
  measures: testMeasures({ weight: 3, smallvolume: 25 }),
  stateOf: ({ feeder }) => (feeder === 'f1' ? 'ONLINE' : 'OFFLINE'),
  versionsOf: () => ({ api_version: 1_001_000, packet_version: 1_006_000 }),
  localTimeOf: (time) => time + 7200,
  displayLifeId: (tag) => `DE ${tag.slice(-10)}`,
};
/** On the clocks of the feeders. */
const midnight = farm.now - (now % 86_400);
const lastNight = midnight - 1800;
const thirsty: Calf = { feeder: 'f1', CALF_day_amount: 2000, CALF_prev_day_amount: 2000 };

test.each<[string, Calf, Partial<CalfRow>]>([
  [
    'has no bar, no right and no alarms once it is no longer fed',
    {
      CALF_day_amount: 299,
      CALF_next_right: now,
      CALF_day_consumed: 100,
      CALF_age: 30,
      alarm: { brk: { state: 1, value: 4 }, alarm_days: [29] },
    },
    {
      today_finish: true,
      width_consumed: undefined,
      next_right: -100_000,
      break: undefined,
      alarm_days_length: undefined,
    },
  ],
  [
    'is fed, but has no right, at exactly 300 ml',
    { CALF_day_amount: 300, CALF_day_consumed: 150, CALF_next_right: now },
    { today_finish: false, width_consumed: 50, next_right: -100_000 },
  ],
  [
    'has a right above 300 ml',
    { CALF_day_amount: 301, CALF_next_right: now },
    { next_right: 60, next_right_normalized_day: 60 },
  ],
  [
    'waits from its last visit if that was later',
    { CALF_next_right: now - 9000, CALF_last_visit_pj: now - 1800 },
    { next_right: -1740, last_visit_timestamp: 1860, last_visit_time: now - 7200 - 1860 },
  ],
  [
    'is found by its last visit also when that was more than a day ago',
    { CALF_last_visit_pj: now - 90_000 },
    { last_visit_normalized_day: 90_060 },
  ],
  [
    'was there ten minutes ago, and waits for another ten, by a clock that is an hour behind',
    { CALF_next_right: now - 3000, CALF_last_visit_pj: now - 4200, time_diff: 3600 },
    { next_right: 660, last_visit_timestamp: 660 },
  ],
  [
    'was there ten minutes ago, and waits for another ten, by a clock that is an hour ahead',
    { CALF_next_right: now + 4200, CALF_last_visit_pj: now + 3000, time_diff: -3600 },
    { next_right: 660, last_visit_timestamp: 660 },
  ],
  [
    'was there a moment ago, later than the time by which all rows go',
    { CALF_last_visit_pj: now + 50 },
    { last_visit_timestamp: 60 },
  ],
  [
    'of the first feeders tells its last visit and its rights in another way',
    { last_visit: [0, now - 90], CALF_STATUS_HAS_RIGHT: '1' },
    { last_visit_timestamp: 150, has_right: true },
  ],
  [
    'shows what it drank in the unit of the farm, and what it cannot drink any more',
    { CALF_day_consumed: 500, CALF_impossible_amount: 400 },
    { width_consumed: 25, day_consumed: 0.5, day_amount: 2, width_impossible_amount: 20 },
  ],
  [
    'has drunk yesterday what its feeder told before midnight, and nobody knows of today',
    { told: lastNight, CALF_day_consumed: 1500, CALF_prev_day_consumed: 2000 },
    { day_consumed: undefined, day_amount: undefined, prev_day_consumed: 1.5, prev_day_amount: 2 },
  ],
  [
    'of a feeder that is silent since the day before yesterday has drunk nobody knows what',
    { told: lastNight - 86_400, CALF_day_consumed: 1500, CALF_day_speed: 600 },
    { day_consumed: undefined, prev_day_consumed: undefined, speed_yesterday: undefined },
  ],
  [
    'has drunk yesterday what a last list told a moment before midnight',
    { told: midnight - 2, time: midnight - 2, CALF_day_consumed: 1500 },
    { day_consumed: undefined, prev_day_consumed: 1.5 },
  ],
  [
    'is of today by a list of after midnight that seems to come before it',
    { told: midnight - 2, time: midnight + 1, time_diff: 0, CALF_day_consumed: 1500 },
    { day_consumed: 1.5 },
  ],
  [
    'does not show the visits of yesterday as those of today',
    { told: lastNight, has_history: true, history: { 0: { visits: {} } } },
    { has_history: false },
  ],
  [
    'grows older while its feeder is silent',
    { told: lastNight - 86_400, CALF_age: 29, alarm: { alarm_days: [20, 24, 25, 29] } },
    { CALF_age: 31, alarm_days_length: 2 },
  ],
  [
    'is of today from midnight on, by the clock of its feeder',
    { told: lastNight, time_diff: -7200, CALF_day_consumed: 1500 },
    { day_consumed: 1.5 },
  ],
  [
    'is found by its ear tag as it is stored and as it is shown',
    { CALF_number: 7, CALF_lom: '276000123456789' },
    {
      search: '7 276000123456789 DE 0123456789',
      lom_search: '276000123456789 DE 0123456789',
    },
  ],
  [
    'has no speed that a filter finds before it drinks, and no share of what is not fed there',
    { CALF_day_speed: 0, CALF_prev_day_speed: 0 },
    {
      filter_day_speed: undefined,
      speed_yesterday: undefined,
      width_consumed_concentrate: undefined,
      width_consumed_yesterday_concentrate: undefined,
    },
  ],
  [
    'has no share of what it is not fed yet',
    { CALF_concentrate_day_amount: 0, CALF_concentrate_prev_day_amount: 0 },
    { width_consumed_concentrate: undefined, width_consumed_yesterday_concentrate: undefined },
  ],
  [
    'counts the alarm days of its last week',
    { CALF_age: 30, alarm: { alarm_days: [20, 24, 25, 29] } },
    { alarm_days_length: 3 },
  ],
  [
    'is sorted by what the feeder counts, and filtered by what is shown',
    { stats: { MAT_1: 10_400, ADDITIVE_3: 231 }, CALF_weight: 50 },
    { mat_sum: 10_400, filter_mat_sum: 23, filter_add_li_r_sum: 8, filter_weight: 110.2 },
  ],
  [
    'has groups from 1 on, and keys for what the feeder sends as text',
    { CALF_grp: '2', feeder: 'gone', list: { active: 1, alarm: 1, credit: 0 } },
    { filter_grp: 3, feeder_state: 'OFFLINE', credit_sorting: undefined },
  ],
  [
    'of a Vorda feeder is found by the group that the list shows',
    { CALF_grp: 2, vorda_feeder: 'v1' },
    { filter_grp: 2 },
  ],
])('a calf %s', (_, calf, expected) => {
  expect(rowOf('c1', { ...thirsty, ...calf }, farm)).toMatchObject({ CALF_iso: 'c1', ...expected });
});

test('a demo farm was recorded: its clocks are never off', () => {
  const calf = { ...thirsty, CALF_next_right: now, time_diff: 500 };
  expect(rowOf('c1', calf, { ...farm, isDemo: true }).next_right).toBe(60);
});

test.each<[Calf, boolean]>([
  [{ feeder: 'f1', list: { active: 1 } }, true],
  [{ feeder: 'f1', list: { active: 0 } }, false],
  [{ feeder: 'f1' }, false],
  [{ vorda_feeder: 'v1', CALF_number: 4, list: { active: 1 } }, true],
  [{ vorda_feeder: 'v1', CALF_number: 0, list: { active: 1 } }, false],
])('whether %j is listed: %s', (calf, expected) => {
  expect(isListed(calf)).toBe(expected);
});

test.each([
  [3600, false, '01:00'],
  [0, false, '00:00'],
  [-1800, false, ''],
  [-1800, true, '00:30'],
  [90_060, false, '> 24'],
  [-100_000, true, ''],
])('%i s to go, growing older %s, reads "%s"', (seconds, isAging, text) => {
  expect(waitText(seconds, isAging)).toBe(text);
});
