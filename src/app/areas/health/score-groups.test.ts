import { expect, test } from 'vitest';
import { levelOf } from './health-checks';
import { healthScoreGroups, healthScoreOf, percentOf, scoresOf } from './score-groups';

const all = (count: 1 | 4) => healthScoreGroups.map(() => count);

test.each([
  [all(1), 27, 100, 1],
  [all(4), 0, 0, 4],
  [[4, 4, 1, 1, 1, 1, 1, 1, 1], 21, 78, 1],
  [[4, 4, 2, 1, 1, 1, 1, 1, 1], 20, 74, 2],
  [[4, 4, 4, 4, 2, 1, 1, 1, 1], 14, 52, 2],
  [[4, 4, 4, 4, 3, 1, 1, 1, 1], 13, 48, 3],
  [[4, 4, 4, 4, 4, 4, 3, 1, 1], 7, 26, 3],
  [[4, 4, 4, 4, 4, 4, 4, 1, 1], 6, 22, 4],
] as const)(
  '%j reaches %i of 27 points: %i percent, level %i',
  (answers, reached, percent, level) => {
    const shown = percentOf(scoresOf(answers));
    const { scores, ...result } = healthScoreOf('c1', answers, 5);
    expect([shown, levelOf(shown)]).toEqual([percent, level]);
    expect(result).toEqual({ CALF_iso: 'c1', score_actual: reached, score_max: 27, timestamp: 5 });
    expect(scores.map(({ score }) => score)).toEqual(answers);
    expect(scores[2]?.name).toBe('faeces');
  },
);
