import { expect, test } from 'vitest';
import { besideOthers, upToDate } from './calf-records';
import { rulesWith } from './findings';
import { overviewOf } from './points';
import { readDetail } from './valuation-readers';

const check = (timestamp: number, faeces: number) => {
  const level_2 = { excrement: { excrement: { [faeces]: { selected: true } } } };
  return readDetail({ timestamp, level_2 }) ?? expect.unreachable();
};

test('a record takes in what others have checked since, and leaves what it knew as it was', () => {
  const known = (timestamp: number) => ({
    timestamp,
    points: 2,
    max_points: 47,
    state: 'lvl2' as const,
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

test('a check that two people have finished stands twice, and only once when it is sent again', () => {
  const own = (faeces: number) => {
    const detail = check(10, faeces);
    return { lifeId: '276000000000001', overview: overviewOf(detail, []), detail };
  };
  const momentBeside = (...stored: ReturnType<typeof check>[]) =>
    besideOthers([own(1)], stored).map(({ overview, detail }) => [
      overview.timestamp,
      detail.timestamp,
    ]);
  const unfinished = readDetail({
    timestamp: 10,
    level_1: { excrement: { 2: { selected: true } } },
  });
  expect(momentBeside(unfinished ?? expect.unreachable())).toEqual([[10, 10]]);
  expect(momentBeside(check(10, 1))).toEqual([[10, 10]]);
  expect(momentBeside(check(10, 3))).toEqual([[11, 11]]);
  expect(momentBeside(check(10, 3), check(11, 1))).toEqual([[11, 11]]);
  expect(momentBeside(check(10, 3), check(11, 2))).toEqual([[12, 12]]);
});
