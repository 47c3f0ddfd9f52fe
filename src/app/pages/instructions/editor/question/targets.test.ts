import { expect, test } from 'vitest';
import { newGroup, newSop, newStep } from '../../../../areas/instructions/sop-births';
import type { Sop, SopAction } from '../../../../areas/instructions/sop-records';
import { isSelectedStep, offeredTargets, withTarget, type End } from './targets';

/** Groups "0" to "3" with steps "0.0" to "3.3". */
const sop: Sop = Object.assign(newSop({}), {
  groups: [0, 1, 2, 3].map((group) =>
    Object.assign(newGroup('manual'), {
      id: `${group}`,
      steps: [0, 1, 2, 3].map((step) => Object.assign(newStep({}), { id: `${group}.${step}` })),
    }),
  ),
});
const steps = sop.groups.flatMap(({ steps = [] }) => steps);
const asked = (action: SopAction, owner = '1.2') => {
  const question = steps.find(({ id }) => id === owner);
  if (!question) throw new Error(owner);
  return { sop, owner: question, action };
};

test.each<[string, SopAction, End, string[], string?]>([
  ['repeats what was before', { type: 'REPEAT' }, 'from', ['0: 0 1 2 3', '1: 0 1']],
  ['repeats its group from itself', { type: 'REPEAT' }, 'from', ['0: 0 1 2 3', '1: '], '1.0'],
  ['skips what follows', { type: 'EXCLUDE' }, 'to', ['1: 3', '2: 0 1 2 3', '3: 0 1 2 3']],
  ['skips later groups', { type: 'EXCLUDE' }, 'to', ['2: 0 1 2 3', '3: 0 1 2 3'], '1.3'],
  [
    'adds up to a later step',
    { type: 'APPEND', from: '1.2', to: '' },
    'to',
    ['1: 2 3', '2: 0 1 2 3', '3: 0 1 2 3'],
  ],
  [
    'adds from an earlier step',
    { type: 'APPEND', from: '', to: '2.1' },
    'from',
    ['0: 0 1 2 3', '1: 0 1 2 3', '2: 0 1'],
  ],
  ['adds up to a whole group', { type: 'APPEND', to: '0' }, 'from', ['0: 0 1 2 3']],
])('an answer %s', (_, action, end, offered, owner) => {
  const groups = offeredTargets(asked(action, owner), end);
  const row = ({ index, steps }: (typeof groups)[number]) =>
    `${index}: ${steps.map(({ place }) => place[1]).join(' ')}`;
  expect(groups.map(row)).toEqual(offered);
});

test.each<[SopAction, string[]]>([
  [{ type: 'APPEND', from: '1.1', to: '1.3' }, ['1.1', '1.2', '1.3']],
  [{ type: 'APPEND', from: '0.3', to: '1' }, ['0.3', '1.0', '1.1', '1.2', '1.3']],
  [{ type: 'APPEND', from: '1.1', to: '' }, []],
  [{ type: 'REPEAT', from: '1.1' }, ['1.1', '1.2']],
  [{ type: 'EXCLUDE', to: '2.0' }, ['1.2', '1.3', '2.0']],
  [{ type: 'EXCLUDE', to: 'deleted' }, []],
])('%o is about %s', (action, expected) => {
  const places = sop.groups.flatMap(({ steps = [] }, group) =>
    steps.map(({ id }, step) => ({ id, place: [group, step] as const })),
  );
  const selected = places.filter(({ place }) => isSelectedStep(asked(action), place));
  expect(selected.map(({ id }) => id)).toEqual(expected);
});

test('what is added is also known by its places, where a group ends with its last step', () => {
  const begun = withTarget(sop, { type: 'APPEND', from: '', to: '' }, 'from', '1');
  expect(withTarget(sop, begun, 'to', '2')).toEqual({
    type: 'APPEND',
    from: '1',
    start_group_index: 1,
    start_step_index: 0,
    to: '2',
    end_group_index: 2,
    end_step_index: 3,
  });
  expect(withTarget(sop, { type: 'REPEAT' }, 'from', '0.1')).toEqual({
    type: 'REPEAT',
    from: '0.1',
  });
});
