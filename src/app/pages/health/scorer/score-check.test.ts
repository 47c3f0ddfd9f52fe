import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { healthScoreGroups } from '../../../areas/health/score-groups';
import { ScoreCheck } from './score-check';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pick = (check: ScoreCheck, group: number, count: number) =>
  check.selectLevel(`hs_${healthScoreGroups[group]?.id}_${count}`, group);

function answered(): ScoreCheck {
  const check = new ScoreCheck();
  for (const { id_nr } of healthScoreGroups) {
    expect(check.finished()).toBe(false);
    pick(check, id_nr, 1);
    vi.advanceTimersByTime(100);
  }
  return check;
}

test('a tap answers and brings the next question; a second one in the same moment does nothing', () => {
  const check = new ScoreCheck();
  pick(check, 0, 2);
  pick(check, 0, 4);
  expect(check.activeGroupId()).toBe(0);
  vi.advanceTimersByTime(100);
  expect([check.activeGroupId(), check.answers()[0]]).toEqual([1, 2]);
  check.selectGroup(5);
  expect(check.activeGroupId()).toBe(1);
});

test('after a correction the question behind it comes, and only the last one ends the check', () => {
  const check = answered();
  expect(check.goBack()).toBe(true);
  check.selectGroup(2);
  pick(check, 2, 4);
  vi.advanceTimersByTime(100);
  expect([check.activeGroupId(), check.finished(), check.percent()]).toEqual([3, false, 89]);
  pick(check, 8, 1);
  expect(check.finished()).toBe(true);
});

test('whoever leaves within the moment after an answer begins anew at the first question', () => {
  const check = new ScoreCheck();
  pick(check, 0, 2);
  check.reset();
  vi.advanceTimersByTime(1000);
  expect([check.activeGroupId(), check.answers(), check.goBack()]).toEqual([0, [], false]);
});
