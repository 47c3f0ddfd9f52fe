import { expect, test } from 'vitest';
import { besideOthers, upToDate } from './calf-records';
import { rulesWith } from './findings';
import { overviewOf } from './points';
import { readDetail } from './valuation-readers';

/** Of the second level, where the first has found loose faeces; without an answer it is still open. */
const check = (timestamp: number, faeces?: number) => {
  const chosen = (answer?: number) => (answer ? { [answer]: { selected: true } } : {});
  const level_1 = { general_condition: chosen(1), excrement: chosen(2), respiration: chosen(1) };
  const level_2 = { excrement: { excrement: chosen(faeces) } };
  return readDetail({ timestamp, level_1, level_2 }) ?? expect.unreachable();
};

test('a record takes in what others have checked since, and leaves what it knew as it was', () => {
  const known = (timestamp: number) => ({
    timestamp,
    points: 6,
    max_points: 47,
    state: 'lvl2' as const,
    // With the actions of then.
    diseases: [{ simple_label: 'diarrhea', ext_label: 'diarrhea_light', do: ['NSAID'] } as const],
  });
  const calf = { lifeId: '276000000000001', overviews: [known(20), known(30)] as never };
  const details = [check(10, 2), check(20, 2), check(30, 3)];
  const { overviews } = upToDate(calf, details, rulesWith(new Map()));
  expect(overviews.map(({ timestamp, points }) => [timestamp, points])).toEqual([
    [10, 6],
    [20, 6],
    [30, 7],
  ]);
  expect(overviews.map(({ diseases }) => diseases[0]?.do)).toEqual([
    undefined,
    ['NSAID'],
    undefined,
  ]);
});

test('a check that was stored as complete stays so, and one that somebody goes on with does not', () => {
  const overviews = [1, 2, 3].map((timestamp) => ({
    ...overviewOf(check(timestamp, 2), []),
    state: timestamp === 1 ? ('lvl2' as const) : ('lvl1' as const),
  }));
  const details = [check(1, 2), check(2, 2), check(3, 1)];
  const record = upToDate({ lifeId: '276000000000001', overviews }, details, rulesWith(new Map()));
  expect(record.overviews.map(({ state }) => state)).toEqual(['lvl2', 'lvl1', 'lvl2']);
});

const begun = check(10);

test.each([
  ['a new check keeps its moment', { own: check(10, 2) }, [check(5, 3)], [10]],
  ['a half done check becomes a whole one', { own: check(10, 2), begun }, [begun], [10]],
  [
    'so does one with a corrected answer',
    { own: check(10, 1), begun: check(10, 3) },
    [check(10, 3)],
    [10],
  ],
  ['what was sent before is not sent again', { own: check(10, 2), begun }, [check(10, 2)], []],
  ['whoever has gone no further adds nothing', { own: begun, begun }, [check(10, 1)], []],
  ['the worse of two is the newer one', { own: check(10, 3), begun }, [check(10, 1)], [11]],
  ['also when it was there first', { own: check(10, 1), begun }, [check(10, 3)], [9]],
  ['and when it is sent again', { own: check(10, 1), begun }, [check(9, 1), check(10, 3)], []],
  ['and among three', { own: check(10, 2), begun }, [check(10, 1), check(11, 3)], [9]],
  [
    'a newer check is no longer the newest',
    { own: check(10, 2), begun },
    [begun, check(20, 3)],
    [30],
  ],
  [
    'nobody misses what was found meanwhile in a check that was still open',
    { own: check(20, 1), open: overviewOf(begun, []) },
    [check(10, 3)],
    [9],
  ],
  [
    'a worse one is the newest all the same',
    { own: check(20, 3), open: overviewOf(begun, []) },
    [check(10, 1)],
    [20],
  ],
  ['one after that is', { own: check(10, 2), begun }, [begun, check(40, 3)], [10]],
])('of two people who judge one calf, %s', (_, { own, ...check }, stored, moments) => {
  const lifeId = '276000000000001';
  const checks = [{ lifeId, overview: overviewOf(own, []), detail: own, saved: 30, ...check }];
  const joined = besideOthers(checks, stored);
  expect(joined.map(({ detail }) => detail.timestamp)).toEqual(moments);
  expect(joined.map(({ overview }) => overview.timestamp)).toEqual(moments);
});
