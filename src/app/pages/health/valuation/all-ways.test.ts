// Goes all ways through the questions of the health check. What must come of the answers stands here a
// second time, as it was laid down for people: nothing of it is read from what the app works with.
import { expect, test } from 'vitest';
import { getDisease } from '../../../areas/health/findings';
import { overviewOf } from '../../../areas/health/points';
import { questionnaire } from '../../../areas/health/questionnaire';
import type { OptionKey } from '../../../areas/health/valuation-records';
import {
  choose,
  detailOf,
  levelOneLength,
  openPlace,
  optionKeys,
  startWalk,
  type Walk,
  type WalkQuestion,
} from './walk';

/** Questions are named by their group: "1/excrement" on the first level, "respiration/eyes" on the second. */
const lungs = ['general_condition', 'eyes', 'respiration', 'nose'].map(
  (name) => `respiration/${name}`,
);

/** These answers to a question lead to others. */
const follows: Readonly<Record<string, readonly [answers: string, questions: readonly string[]]>> =
  {
    '1/general_condition': ['2', ['general_condition/general_condition']],
    '1/excrement': ['2', ['excrement/excrement']],
    '1/respiration': ['2', lungs],
    'general_condition/general_condition': ['123', ['general_condition/drinking']],
    'general_condition/drinking': ['123', ['general_condition/navel']],
    'general_condition/navel': ['123', ['general_condition/temperature']],
    'excrement/excrement': ['23', ['excrement/dehydration', 'excrement/general_condition']],
    'excrement/general_condition': ['23', ['excrement/temperature']],
    ...Object.fromEntries(lungs.map((question) => [question, ['23', ['respiration/temperature']]])),
  };

/** Each finding needs all of its signs on the second level. */
const findings: readonly (readonly [finding: string, signs: Readonly<Record<string, string>>])[] = [
  ['noticeable_general_condition', { general_condition: '2' }],
  ['bad_general_condition', { general_condition: '3' }],
  ['bad_drinking', { drinking: '3' }],
  ['umbilical_inflammation_temperature_normal', { temperature: '1', navel: '2' }],
  ['umbilical_inflammation_temperature_high', { temperature: '2', navel: '23' }],
  ['navel_noticeable', { temperature: '3', navel: '23' }],
  ['temperature_low', { temperature: '3' }],
  ['temperature_high', { temperature: '2' }],
  ['diarrhea_light', { excrement: '2' }],
  ['diarrhea_strong_with_dehydration', { dehydration: '23', excrement: '23' }],
  [
    'light_respiratory_disease_with_temperature_normal',
    { respiration: '2', eyes: '2', temperature: '1', nose: '2' },
  ],
  [
    'light_respiratory_disease_with_temperature_high',
    { respiration: '2', eyes: '2', temperature: '2', nose: '2' },
  ],
  [
    'severe_respiratory_disease_with_temperature_high',
    { general_condition: '23', respiration: '3', eyes: '3', temperature: '2', nose: '3' },
  ],
];

/** What somebody has said last, each question once: "1/excrement" and "2/excrement". */
type Given = Readonly<Record<string, OptionKey>>;

const nameOf = (question: string) =>
  question.startsWith('1/') ? question : question.replace(/.*\//, '2/');

/** "excrement/temperature 2" for each question that these answers lead to. */
function meant(given: Given): string[] {
  const questions = ['1/general_condition', '1/excrement', '1/respiration'];
  // It grows meanwhile.
  for (const question of questions) {
    const [answers = '', next = []] = follows[question] ?? [];
    const answer = given[nameOf(question)];
    if (!answer || !answers.includes(answer)) continue;
    questions.push(...next.filter((other) => !questions.includes(other)));
  }
  return questions
    .filter((question) => given[nameOf(question)])
    .map((question) => `${question} ${given[nameOf(question)]}`)
    .sort();
}

function resultOf(answers: readonly string[]) {
  const points = answers.map((answer) =>
    answer === '1/respiration 2' ? 4 : Number(answer.at(-1)),
  );
  const isFound = (signs: Readonly<Record<string, string>>) =>
    Object.entries(signs).every(([sign, values]) =>
      [...values].some((value) =>
        answers.some((answer) => /^[^1]/.test(answer) && answer.endsWith(`/${sign} ${value}`)),
      ),
    );
  return {
    points: points.reduce((sum, value) => sum + value),
    max_points: 47,
    state: answers.length > 3 || answers.every((answer) => answer.endsWith('1')) ? 'lvl2' : 'lvl1',
    findings: findings.flatMap(([finding, signs]) => (isFound(signs) ? finding : [])),
  };
}

/** What the farm gets to know: the answers, and what came of them. */
function sent(walk: Walk) {
  const detail = detailOf(questionnaire, walk, 1);
  const { diseases, points, max_points, state } = overviewOf(detail, getDisease(detail));
  const groups = Object.entries({ 1: detail.level_1, ...detail.level_2 });
  const answers = groups.flatMap(([group, questions]) =>
    Object.entries(questions).flatMap(([name, options]) =>
      Object.entries(options).flatMap(([answer, { selected }]) =>
        selected ? `${group}/${name} ${answer}` : [],
      ),
    ),
  );
  const result = { points, max_points, state, findings: diseases.map((rule) => rule.ext_label) };
  return { answers: answers.sort(), result };
}

type Way = readonly [walk: Walk, given: Given];

function answer([walk, given]: Way, question: WalkQuestion, key: OptionKey): Way {
  const name = question.simple_path.replace('level_', '').replace('@', '/');
  return [choose(questionnaire, walk, question, key), { ...given, [name]: key }];
}

/** All ways on from here, each to its end; somebody may also leave it at the first level. */
function* waysFrom(way: Way): Generator<Way, void> {
  const place = openPlace(way[0]);
  const question = way[0][place];
  if (!question || place === levelOneLength) yield way;
  if (!question) return;
  for (const key of optionKeys(questionnaire, question))
    yield* waysFrom(answer(way, question, key));
}

const ways = [...waysFrom([startWalk(), {}])];

/** Comparing texts first takes a tenth of the time. */
function expectSame(actual: unknown, expected: unknown): void {
  if (JSON.stringify(actual) !== JSON.stringify(expected)) expect(actual).toEqual(expected);
}

test('every way through the questions tells what was answered, and finds what belongs to it', () => {
  expect(ways.length).toBeGreaterThan(10_000);
  for (const [walk, given] of ways) {
    const answers = meant(given);
    expectSame(sent(walk), { answers, result: resultOf(answers) });
  }
});

test('an answer that was changed counts as it was given last', () => {
  const some = ways.filter((_, at) => at % 101 === 0);
  for (const way of some) {
    for (const question of way[0]) {
      for (const key of optionKeys(questionnaire, question)) {
        const [walk, given] = [...waysFrom(answer(way, question, key))].at(-1) ?? way;
        const { answers, result } = sent(walk);
        const last = answers.map((text) => {
          const path = text.slice(0, -2);
          return `${path} ${given[nameOf(path)]}`;
        });
        expectSame(answers, [...new Set(last)]);
        expectSame(result, resultOf(answers));
      }
    }
  }
});
