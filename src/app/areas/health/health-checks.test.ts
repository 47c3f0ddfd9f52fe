import { expect, test } from 'vitest';
import { readChecks } from './health-checks';

test.each([
  [21, 78, 1],
  [20, 74, 2],
  [7, 26, 3],
  [6, 22, 4],
  [0, 0, 4],
])('%i of 27 points are %i percent, level %i', (score_actual, percent, level) => {
  const checks = readChecks([{ time: 1, score_max: '27', score_actual, scores: [] }]);
  expect(checks).toMatchObject([{ percent, level }]);
});

test('a check without a result is left out, a question without a level is not', () => {
  const scores = [{ name: 'temp', score: '2' }, { name: 'eyes', score: 7 }, { score: 1 }, null];
  const list = [
    { time: 1, score_max: 27 },
    null,
    { time: 2, score_max: 9, score_actual: 3, scores },
  ];
  expect(readChecks(list).map(({ questions }) => questions)).toEqual([
    [
      { label: 'hs_temp', level: 2 },
      { label: 'hs_eyes', level: undefined },
    ],
  ]);
  expect(readChecks('none')).toEqual([]);
});
