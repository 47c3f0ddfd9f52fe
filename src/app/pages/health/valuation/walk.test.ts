import { expect, test } from 'vitest';
import { questionnaire as tree } from '../../../areas/health/questionnaire';
import type { OptionKey } from '../../../areas/health/valuation-records';
import {
  choose,
  detailOf,
  openPlace,
  placeAfter,
  placeAfterAnswer,
  resume,
  startWalk,
  type Walk,
} from './walk';

const nameOf = (path: string) => path.replace('level_', '').replace('@', ' ');

/** "1 excrement 2" answers the question on faeces of the first level with "2". */
function answer(walk: Walk, ...answers: string[]): Walk {
  return answers.reduce((walk, text) => {
    const question = walk.find(({ simple_path }) => text.startsWith(nameOf(simple_path)));
    if (!question) throw new Error(`Nobody asks for "${text}"`);
    return choose(tree, walk, question, text.slice(-1) as OptionKey);
  }, walk);
}

const shown = (walk: Walk) =>
  walk
    .slice(3)
    .map(({ simple_path, answer }) => [nameOf(simple_path).slice(2), answer].join(' ').trim());

const fine = ['1 general_condition 1', '1 respiration 1', '1 excrement 1'];

test.each<[string, string[], string[]]>([
  ['nothing found', fine, []],
  [
    'breathing opens four questions',
    ['1 respiration 2'],
    ['general_condition', 'eyes', 'respiration', 'nose'],
  ],
  [
    'a shared answer opens what it opens in each group',
    ['1 general_condition 2', '1 excrement 2', '2 general_condition 2', '2 excrement 2'],
    ['general_condition 2', 'excrement 2', 'drinking', 'dehydration', 'temperature'],
  ],
  ['a finding taken back', ['1 excrement 2', '1 excrement 1'], []],
  [
    'another answer asks its questions anew, and leaves what these had opened',
    ['1 general_condition 2', '2 general_condition 2', '2 drinking 1', '2 general_condition 1'],
    ['general_condition 1', 'navel', 'drinking'],
  ],
  [
    'the temperature stays as long as one answer wants it',
    ['1 respiration 2', '2 eyes 2', '2 nose 2', '2 temperature 2', '2 eyes 1'],
    ['general_condition', 'eyes 1', 'respiration', 'nose 2', 'temperature 2'],
  ],
])('%s', (_, answers, expected) => {
  expect(shown(answer(startWalk(), ...answers))).toEqual(expected);
});

test('an answer counts in the groups that asked for it, and in no other', () => {
  const walk = answer(
    startWalk(),
    ...['1 general_condition 2', '1 respiration 2', '1 excrement 1', '2 general_condition 3'],
  );
  const { level_2 } = detailOf(tree, walk, 1);
  const marked = Object.entries(level_2).map(([group, { general_condition }]) => [
    group,
    general_condition?.[3]?.selected,
  ]);
  expect(Object.fromEntries(marked)).toEqual({
    general_condition: true,
    respiration: true,
    excrement: undefined,
  });
});

test('a stored check goes on with the same questions and answers', () => {
  const walk = answer(startWalk(), ...fine, '1 excrement 2', '2 excrement 3', '2 dehydration 2');
  expect(resume(tree, detailOf(tree, walk, 1))).toEqual(walk);
});

test('a stored check keeps what was found before an answer was changed', () => {
  const before = ['1 excrement 2', '2 excrement 3', '2 general_condition 3', '1 excrement 1'];
  const stored = detailOf(tree, answer(startWalk(), ...fine, ...before), 1);
  expect(detailOf(tree, resume(tree, stored), 1)).toEqual(stored);
});

const navel = [
  '1 respiration 1',
  '1 excrement 1',
  '1 general_condition 2',
  '2 general_condition 1',
];

test.each<[string, string[], [number, number], number]>([
  ['the next question can be left open', [], [0, 1], 1],
  ['forward, answered questions are passed over', ['1 respiration 1'], [0, 1], 2],
  ['back leads to them', ['1 respiration 1'], [2, 1], 1],
  ['nobody comes to the second level before', ['1 respiration 2'], [2, 3], 0],
  ['nor to the end', ['1 general_condition 1', '1 excrement 1'], [2, 3], 1],
  ['behind the last answer stands the result', fine, [2, 3], 3],
  ['among answered questions each can be seen', fine, [0, 1], 1],
  ['what cannot be answered on the second level is left open', navel, [4, 5], 5],
  ['but not from a question that is answered', navel, [3, 5], 4],
])('%s', (_, answers, [from, to], expected) => {
  const walk = answer(startWalk(), ...answers);
  expect(placeAfter(walk, from, to)).toBe(expected);
});

test('after an answer the first open question comes', () => {
  expect(openPlace(answer(startWalk(), '1 general_condition 1', '1 excrement 1'))).toBe(1);
  expect(openPlace(answer(startWalk(), ...fine))).toBe(3);
});

test('a temperature that was left open comes again after all other questions', () => {
  const all = ['1 general_condition 2', '1 respiration 2', '1 excrement 2'];
  const lungs = ['2 general_condition 2', '2 eyes 2', '2 respiration 2', '2 nose 2'];
  const walk = answer(startWalk(), ...all, ...lungs, '2 excrement 2', '2 drinking 1');
  expect(shown(walk).slice(-3)).toEqual(['temperature', 'dehydration', 'navel']);
  const after = (question: string, ...answers: string[]) => {
    const now = answer(walk, ...answers);
    const answered = { simple_path: `level_2@${question}`, full_path: [] };
    return now[placeAfterAnswer(now, answered)]?.simple_path;
  };
  expect(after('dehydration', '2 dehydration 1')).toBe('level_2@navel');
  expect(after('navel', '2 dehydration 1', '2 navel 1')).toBe('level_2@temperature');
});
