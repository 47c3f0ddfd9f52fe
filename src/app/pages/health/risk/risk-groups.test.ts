import { expect, test } from 'vitest';
import { groupsOf } from './risk-groups';

const diseases = [{ simple_label: 'diarrhea', ext_label: 'diarrhea_light' }] as const;

test.each([
  [75, 'lvl1', diseases, ['lvl1', 'ill', 'warning_3']],
  [70, 'lvl2', diseases, ['ill', 'warning_2']],
  [40, 'lvl2', [], ['warning_1']],
  [20, 'lvl2', [], []],
  [3, 'lvl1', [], ['lvl1']],
] as const)('%i of 100 points, %s', (points, state, found, groups) => {
  const check = { timestamp: 1, points, max_points: 100, state, diseases: [...found] };
  expect(groupsOf(check)).toEqual(groups);
});

test('a calf without a check is in no group', () => expect(groupsOf(undefined)).toEqual([]));
