import { expect, test } from 'vitest';
import { getDisease } from './findings';
import { getLevel, getState, overviewOf } from './points';
import { questionnaire } from './questionnaire';
import type { HealthScoreDetail } from './valuation-records';
import { readDetail } from './valuation-readers';

/** A check with these answers, each by its path: { 'level_1/excrement': 2 }. */
function checkWith(answers: Record<string, number>): HealthScoreDetail {
  const told: Record<string, unknown> = { timestamp: 1 };
  for (const [path, answer] of Object.entries(answers)) {
    let place = told;
    for (const name of path.split('/')) place = (place[name] ??= {}) as typeof place;
    place[answer] = { selected: true };
  }
  const check = readDetail(told);
  if (!check) throw new Error('No check');
  return check;
}

const fine = { 'level_1/general_condition': 1, 'level_1/excrement': 1, 'level_1/respiration': 1 };

test.each([
  ['nothing is found', fine, 3, 'lvl2'],
  ['breathing alone weighs double', { ...fine, 'level_1/respiration': 2 }, 6, 'lvl1'],
  [
    'a question of the second level is open',
    { ...fine, 'level_1/excrement': 2, 'level_2/excrement/excrement': 2 },
    6,
    'lvl1',
  ],
  [
    'all that was asked is answered',
    { ...fine, 'level_1/excrement': 2, 'level_2/excrement/excrement': 1 },
    5,
    'lvl2',
  ],
])('%s', (_, answers, points, state) => {
  const check = checkWith(answers);
  expect(overviewOf(check, [])).toEqual({
    diseases: [],
    timestamp: 1,
    max_points: 47,
    points,
    state,
  });
});

const lungs = (answer: number) => ({
  'level_2/respiration/respiration': answer,
  'level_2/respiration/eyes': answer,
  'level_2/respiration/nose': answer,
});

test.each<[Record<string, number>, string[]]>([
  // The worst of the questions with one name counts, whichever group asked it.
  [{ 'level_2/excrement/general_condition': 3 }, ['bad_general_condition']],
  [
    { 'level_2/excrement/excrement': 2, 'level_2/excrement/dehydration': 3 },
    ['diarrhea_light', 'diarrhea_strong_with_dehydration'],
  ],
  [
    { 'level_2/general_condition/navel': 2, 'level_2/general_condition/temperature': 2 },
    ['umbilical_inflammation_temperature_high', 'temperature_high'],
  ],
  [
    { ...lungs(2), 'level_2/respiration/temperature': 1 },
    ['light_respiratory_disease_with_temperature_normal'],
  ],
  [
    {
      ...lungs(3),
      'level_2/respiration/general_condition': 3,
      'level_2/respiration/temperature': 2,
    },
    [
      'bad_general_condition',
      'temperature_high',
      'severe_respiratory_disease_with_temperature_high',
    ],
  ],
  [{ 'level_1/general_condition': 2 }, []],
])('%j is %j', (answers, found) => {
  expect(getDisease(checkWith(answers)).map(({ ext_label }) => ext_label)).toEqual(found);
});

test('every answer leads to questions that there are', () => {
  const questions = [
    ...Object.values(questionnaire.level_1),
    ...Object.values(questionnaire.level_2).flatMap((group) => Object.values(group)),
  ];
  const next = questions.flatMap((question) =>
    Object.values(question).flatMap((o) => o.next ?? []),
  );
  const missing = next.filter((path) => {
    const [, group = '', name = ''] = path.split('@');
    return !questionnaire.level_2[group]?.[name];
  });
  expect([next.length > 20, missing]).toEqual([true, []]);
});

test.each([
  [3, 'rgb(32, 477, 0)'],
  [24, 'rgb(260, 249, 0)'],
  [47, 'rgb(510, 0, 0)'],
])('%i of 47 points are %s', (points, normal) => {
  const overview = { points, max_points: 47, timestamp: 1, diseases: [] };
  expect([getState(overview)?.normal, getLevel(overview)]).toEqual([normal, 'error']);
});
