import { expect, test } from 'vitest';
import { upToDate } from './calf-records';
import { rulesWith } from './findings';
import { readDetail } from './valuation-readers';

const check = (timestamp: number, faeces: number) => {
  const level_2 = { excrement: { excrement: { [faeces]: { selected: true } } } };
  return readDetail({ timestamp, level_2 }) ?? expect.unreachable();
};

test('a record takes in what others have checked since, and leaves what it knew as it was', () => {
  const known = (timestamp: number) => ({
    ...{ timestamp, points: 2, max_points: 47, state: 'lvl2' as const },
    // With the actions of then.
    diseases: [{ simple_label: 'diarrhea', ext_label: 'diarrhea_light', do: ['NSAID'] } as const],
  });
  const calf = { lifeId: '276000000000001', overviews: [known(20), known(30)] as never };
  const details = [check(10, 2), check(20, 2), check(30, 3)];
  const { overviews } = upToDate(calf, details, rulesWith(new Map()));
  expect(overviews.map(({ timestamp, points }) => [timestamp, points])).toEqual([
    [10, 2],
    [20, 2],
    [30, 3],
  ]);
  expect(overviews.map(({ diseases }) => diseases[0]?.do)).toEqual([
    undefined,
    ['NSAID'],
    undefined,
  ]);
});
