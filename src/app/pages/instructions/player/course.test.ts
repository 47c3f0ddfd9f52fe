import { expect, test } from 'vitest';
import { newSop } from '../../../areas/instructions/sop-births';
import type { Sop, SopAction, SopStep } from '../../../areas/instructions/sop-records';
import { answer, cardsOf, courseOf, reachable, type Course } from './course';

const textOf = (text: unknown) => String(text);

const step = (id: string): SopStep => ({ id, type: 'STEP', title: id, components: [] });
const question = (id: string, required = true): SopStep => ({
  id,
  type: 'USER_INTERACTION',
  title: id,
  required,
  interactions: [{ type: 'INTERACTION_PART', text: 'Yes', class: 'btn btn-primary' }],
});

/** Three groups: a1 a2 a?, b1 b2 b3, c1. */
function manual(): Sop {
  const group = (id: string, steps: SopStep[]) => ({
    id,
    type: 'GROUP' as const,
    title: id,
    steps,
  });
  const initial = [step('why')];
  const last_word = Object.assign(step('end'), { special: 'Last_Word' as const });
  const groups = [
    group('a', [step('a1'), step('a2'), question('a?')]),
    group('b', [step('b1'), step('b2'), step('b3')]),
    group('c', [step('c1')]),
  ];
  return Object.assign(newSop({}), { initial, groups, last_word });
}

const ids = (course: Course) =>
  cardsOf(course)
    .map(({ step }) => step.id)
    .join(' ');

function press(course: Course, id: string, action?: SopAction) {
  const card = cardsOf(course).findLast(({ step }) => step.id === id);
  return answer(course, card?.key ?? '', action, manual(), textOf);
}

test('nothing behind a required question is reachable before its answer', () => {
  const course = courseOf(manual(), textOf);
  expect(ids(reachable(course))).toBe('why a1 a2 a?');
  const { course: answered, next } = press(course, 'a?', { type: 'CONTINUE' });
  expect(ids(reachable(answered))).toBe('why a1 a2 a? b1 b2 b3 c1 end');
  expect(next?.step.id).toBe('b1');
});

test('a required question without answers holds nobody', () => {
  const silent = Object.assign(question('s?'), { interactions: [] });
  const groups = [{ type: 'GROUP' as const, steps: [silent, step('x')] }];
  expect(ids(reachable(courseOf(Object.assign(manual(), { groups }), textOf)))).toBe(
    'why s? x end',
  );
});

test.each<[SopAction, way: string, next: string]>([
  [{ type: 'REPEAT', from: 'a2' }, 'why a1 a2 a? a2 a? b1 b2 b3 c1 end', 'a2'],
  [{ type: 'REPEAT' }, 'why a1 a2 a? why a1 a2 a? b1 b2 b3 c1 end', 'why'],
  [{ type: 'EXCLUDE', to: 'b2' }, 'why a1 a2 b3 c1 end', 'b3'],
  [{ type: 'EXCLUDE', to: 'b' }, 'why a1 a2 c1 end', 'c1'],
  // Buttons that lead nowhere let the worker go on.
  [{ type: 'EXCLUDE', to: '' }, 'why a1 a2 a? b1 b2 b3 c1 end', 'b1'],
  [{ type: 'EXCLUDE', to: 'a1' }, 'why a1 a2 a? b1 b2 b3 c1 end', 'b1'],
  [{ type: 'APPEND', from: 'c1', to: 'c1' }, 'why a1 a2 a? c1 b1 b2 b3 c1 end', 'c1'],
  [{ type: 'APPEND', from: 'b2', to: 'c' }, 'why a1 a2 a? b2 b3 c1 b1 b2 b3 c1 end', 'b2'],
])('a button %j leads on', (action, way, next) => {
  const answered = press(courseOf(manual(), textOf), 'a?', action);
  expect(ids(answered.course)).toBe(way);
  expect(answered.next?.step.id).toBe(next);
});

test('what is repeated comes before the rest of the section, what is added after it', () => {
  const sop = manual();
  const steps = [step('warm'), question('cold?'), step('feed')];
  Object.assign(sop, { groups: [{ id: 'g', type: 'GROUP', steps }, ...sop.groups.slice(2)] });
  const asked = (course: Course) =>
    cardsOf(course).findLast(({ step }) => step.id === 'cold?')?.key ?? '';
  const press = (course: Course, action: SopAction) =>
    answer(course, asked(course), action, sop, textOf).course;
  const repeat: SopAction = { type: 'REPEAT', from: 'warm' };
  const append: SopAction = { type: 'APPEND', from: 'c1', to: 'c1' };
  const course = courseOf(sop, textOf);
  expect(ids(press(course, repeat))).toBe('why warm cold? warm cold? feed c1 end');
  expect(ids(press(course, append))).toBe('why warm cold? feed c1 c1 end');
  // Also once something was repeated.
  const again = press(press(course, repeat), append);
  expect(ids(again)).toBe('why warm cold? warm cold? feed c1 c1 end');
});

test('a repeated question asks again, and what it leaves out goes from both passes', () => {
  const again = press(courseOf(manual(), textOf), 'a?', { type: 'REPEAT', from: 'a1' }).course;
  expect(ids(reachable(again))).toBe('why a1 a2 a? a1 a2 a?');
  const { course, next } = press(again, 'a?', { type: 'EXCLUDE', to: 'b3' });
  expect(ids(course)).toBe('why a1 a2 a1 a2 c1 end');
  expect(next?.step.id).toBe('c1');
});

test('important warnings are told before the work begins, each once', () => {
  const sop = manual();
  const media = (importance: 'important' | 'normal') => ({
    type: 'ICON' as const,
    icon: 'heat',
    color: { color: 'color-red', importance },
  });
  const warning = (text: string, importance: 'important' | 'normal') => ({
    type: 'WARNING' as const,
    id: text,
    text,
    media: media(importance),
  });
  const components = [warning('hot', 'important'), warning('wet', 'normal')];
  const steps = [step('x'), step('y')].map((step) => Object.assign(step, { components }));
  const course = courseOf(Object.assign(sop, { groups: [{ type: 'GROUP', steps }] }), textOf);
  expect(course[0]?.steps.map(({ step }) => step)).toMatchObject([
    { id: 'why' },
    { title: { label: 'warning' }, components: [{ text: 'hot' }] },
  ]);
});
