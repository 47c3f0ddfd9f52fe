import { expect, test } from 'vitest';
import { copySop, newGroup, newQuestion, newSop, newStep } from './sop-births';
import { SopColors } from './sop-icons';
import type { Sop, SopColor, SopPart, SopStep, SopWarning } from './sop-records';
import {
  changedParts,
  componentsOf,
  isSop,
  openingSteps,
  previewOf,
  sliceInToParts,
  sopToSendPacket,
  toSop,
} from './sop-tree';

const onWire = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T;

function manual(): Sop {
  const sop = newSop({ creator_id: 7, creator_farm_id: 3 });
  const group = newGroup(sop.id);
  const step = newStep(group);
  const warning: SopWarning = {
    id: 'hot',
    type: 'WARNING',
    text: 'The milk is hot.',
    media: { id: 'sign', type: 'ICON', icon: 'heat', owner_id: 'hot' },
  };
  const question = Object.assign(newQuestion(group), {
    required: true,
    interactions: [
      {
        type: 'INTERACTION_PART' as const,
        text: 'Once more',
        class: 'btn btn-primary',
        action: { type: 'REPEAT' as const, from: step.id },
      },
    ],
  });
  const steps = [Object.assign(step, { components: [warning] }), question];
  return Object.assign(sop, { title: 'Mix milk', groups: [Object.assign(group, { steps })] });
}

test('a document comes back from its parts as it was, in whatever order they arrive', () => {
  const sop = manual();
  const { sop_preview, parts } = onWire(sopToSendPacket(sop));
  expect(isSop(sop_preview)).toBe(false);
  expect(parts.map(({ type, index }) => [type, index])).toEqual([
    ['STEP', 1],
    ['GROUP', 2],
    ['STEP', 3],
    ['WARNING', 4],
    ['USER_INTERACTION', 5],
    ['STEP', 6],
  ]);
  const back = toSop(parts.toReversed(), sop_preview);
  expect(isSop(back)).toBe(true);
  expect(onWire(sopToSendPacket(back as Sop))).toEqual({ sop_preview, parts });
});

test('a warning that was sent twice stands once, in its own step', () => {
  const sop = manual();
  const { parts } = sopToSendPacket(sop);
  const warning = parts.find(({ id }) => id === 'hot') as SopPart;
  const twice = [Object.assign({}, warning, { index: 0 }), ...parts];
  const back = toSop(twice, previewOf(sop)) as Sop;
  expect(back.groups[0]?.steps?.[0]).toMatchObject({ components: [{ id: 'hot' }] });
});

test('a save sends what has another value, also when only digits changed places', () => {
  const sop = manual();
  const parts = sliceInToParts(sop);
  const server = onWire(parts).map((part) => Object.assign(part, { _id: 'x', state: 'NEW' }));
  expect(changedParts(parts, server)).toEqual([]);

  const text = (text: string) => (part: SopPart) =>
    part.id === 'hot' ? Object.assign({}, part, { text }) : part;
  const changed = changedParts(parts.map(text('Take 21 l')), server.map(text('Take 12 l')));
  expect(changed).toMatchObject([{ id: 'hot', state: 'EDITED', text: 'Take 21 l' }]);

  const shorter = parts.filter(({ id }) => id !== 'hot');
  expect(changedParts(shorter, server).map(({ state }) => state)).toEqual(['DELETED']);
  expect(changedParts(parts, server.slice(1))).toMatchObject([{ state: 'NEW' }]);
});

test('pictures stay on their own server, and what the farm server notes for itself with it', () => {
  const picture = { type: 'MEDIA' as const, remote_filename: 'calf', mime_type: 'image/png' };
  const data = 'data:image/png;base64,AAAA';
  const sop = Object.assign(manual(), { media: Object.assign({ _id: 'x', data }, picture) });
  const { sop_preview, parts } = sopToSendPacket(sop);
  expect(sop_preview.media).toEqual(picture);
  const stored = parts.map((part) => Object.assign({ _id: 'x' }, part));
  expect(changedParts([], stored)).toEqual(
    parts.map((part) => Object.assign({}, part, { state: 'DELETED' })),
  );
});

test('the beginning tells each important warning once, in the order of the steps', () => {
  const warning = (text: string, color: SopColor = SopColors.Red): SopWarning => ({
    type: 'WARNING',
    text,
    media: { type: 'ICON', icon: 'heat', color },
  });
  const components = [
    warning('Hot'),
    warning('Wet', SopColors.Normal),
    warning('Sharp', SopColors.Yellow),
    warning('Hot'),
  ];
  const group = newGroup('sop');
  const steps = [Object.assign(newStep(group), { components })];
  const sop = Object.assign(manual(), { groups: [Object.assign(group, { steps })] });
  const [, told] = openingSteps(sop, (text) => (typeof text === 'string' ? text : ''));
  expect(componentsOf(told as SopStep).map((part) => 'text' in part && part.text)).toEqual([
    'Hot',
    'Sharp',
  ]);
});

test('a copy shares no id with its source, and its buttons lead into it', () => {
  const sop = manual();
  const copy = copySop(sop, { creator_farm_id: 9 });
  const ids = (document: Sop) => sliceInToParts(document).map(({ id }) => id);
  expect(ids(copy)).toHaveLength(ids(sop).length);
  expect(ids(copy).filter((id) => ids(sop).includes(id))).toEqual([]);
  const [step, question] = copy.groups[0]?.steps ?? [];
  expect(question).toMatchObject({ interactions: [{ action: { from: step?.id } }] });
  expect(copy).toMatchObject({ creator_farm_id: 9, title: 'Mix milk' });
  const [warning] = componentsOf(step as SopStep) as SopWarning[];
  expect(warning?.media?.owner_id).toBe(warning?.id);
});
