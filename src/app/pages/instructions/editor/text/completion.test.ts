import { expect, test } from 'vitest';
import { newQuestion, newStep, takeOver } from '../../../../areas/instructions/sop-births';
import type {
  SopPlainStep,
  SopQuestion,
  SopTextValue,
} from '../../../../areas/instructions/sop-records';
import { suggestionsFor, type Completed } from './completion';

const textOf = (text?: SopTextValue) => (typeof text === 'object' ? text.text : text) ?? '';
const owner = { id: 'group', sop_id: 'manual' };
const elsewhere = { id: 'other group', sop_id: 'other manual' };
const titled = (title: string) => Object.assign(newStep(elsewhere), { title });

test.each([
  ['lec', 'Clean the feeder', 'an the feeder'],
  ['cle th', 'Clean the feeder', undefined],
  ['clean th', 'Clean the feeder', 'e feeder'],
  ['feedr', 'Feeder list', ' list'],
  ['clean ', 'Clean', undefined],
  ['a-]', 'a-] b', ' b'],
  ['a-c', 'abc', undefined],
  ['the', 'Clean the feeder', undefined],
  ['ÖL', 'Öl wechseln', ' wechseln'],
])('"%s" and "%s": %s', (typed, title, rest) => {
  const [found] = suggestionsFor(newStep(owner), typed, [titled(title)], textOf);
  expect(found?.rest).toBe(rest);
});

test('the same in two manuals is offered once, the own text and other kinds never', () => {
  const step = Object.assign(newStep(owner), { title: 'Wash hands' });
  const question = Object.assign(newQuestion(elsewhere), { title: 'Wash hands?' });
  const twice = [titled('Wash hands'), titled('Wash hands')];
  const collection: Completed[] = [step, question, ...twice, titled('Wash hoses')];
  const found = suggestionsFor(step, 'Wash', collection, textOf);
  expect(found.map(({ text }) => text)).toEqual(['Wash hands', 'Wash hoses']);
});

test('an earlier step comes with all that is in it, as parts of their own', () => {
  const sign = { id: 'sign', type: 'ICON', icon: 'heat', owner_id: 'hot' } as const;
  const warning = { id: 'hot', type: 'WARNING', text: 'Hot!', media: sign } as const;
  const earlier: SopPlainStep = Object.assign(titled('Heat'), { components: [warning] });
  const end = Object.assign(newStep(owner), { special: 'Last_Word' as const });
  const taken = takeOver(end, earlier);
  const { id, owner_id, sop_id } = end;
  const own = { id, owner_id, sop_id, special: 'Last_Word', copy_id: earlier.id };
  expect(taken).toMatchObject(Object.assign(own, { title: 'Heat' }));
  const [inside] = taken.components ?? [];
  expect(inside).toMatchObject({ text: 'Hot!', owner_id: id, sop_id, media: { icon: 'heat' } });
  expect(inside?.id).not.toBe('hot');
  expect(inside).toMatchObject({ media: { owner_id: inside?.id } });
  expect(inside).not.toMatchObject({ media: { id: 'sign' } });
});

test('answers that led through another manual have to be led anew', () => {
  const action = { type: 'REPEAT', from: 'step of another manual' } as const;
  const answer = {
    type: 'INTERACTION_PART',
    text: 'Again',
    class: 'btn btn-danger',
    action,
  } as const;
  const earlier: SopQuestion = Object.assign(newQuestion(elsewhere), { interactions: [answer] });
  const taken = takeOver(newQuestion(owner), earlier);
  expect(taken.interactions).toMatchObject([
    { text: 'Again', action: { type: 'REPEAT', from: '' } },
  ]);
  expect(takeOver(newQuestion(elsewhere), earlier).interactions).toEqual([answer]);
});

test('a warning that takes over a text keeps its sign', () => {
  const media = { type: 'ICON', icon: '' } as const;
  const warning = { id: 'own', type: 'WARNING', text: 'Ho', media } as const;
  const taken = takeOver(warning, { id: 'earlier', type: 'TEXT', text: 'Hot water' });
  expect(taken).toEqual({
    id: 'own',
    type: 'WARNING',
    text: 'Hot water',
    media,
    copy_id: 'earlier',
  });
});
