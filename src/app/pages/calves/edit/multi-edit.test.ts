import { expect, test } from 'vitest';
import { commonGroups } from './multi-edit';

const groups = (...numbers: number[]) => numbers.map((key) => ({ key, value: String(key) }));

test.each([
  [[groups(3, 1, 2), groups(2, 3)], groups(2, 3)],
  [[groups(1), groups(2)], []],
  [[groups(1), []], []],
])('feeders with %j share %j', (feeders, common) => {
  expect(commonGroups(feeders)).toEqual(common);
});
