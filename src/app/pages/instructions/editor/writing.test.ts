import { expect, test } from 'vitest';
import { newGroup, newSop, newStep } from '../../../areas/instructions/sop-births';
import type { Sop, SopPartFields } from '../../../areas/instructions/sop-records';
import { sliceInToParts, stepsOf } from '../../../areas/instructions/sop-tree';
import { isOpening, placeIn, prepared, removeStep, replaceStep, swapped } from './writing';

function manual(): Sop {
  const sop = newSop({});
  const groups = ['Get ready', 'Mix'].map((title) => {
    const group = newGroup(sop.id);
    const steps = ['first', 'second'].map((step) => ({
      ...newStep(group),
      title: `${title}: ${step}`,
    }));
    return { ...group, title, steps };
  });
  return { ...sop, groups };
}

/** Every part by its id. */
const partsOf = (sop: Sop) => new Map(sliceInToParts(sop).map((part) => [part.id, part]));

test('a step is replaced where it stands, and nothing else is another one then', () => {
  const sop = manual();
  const before = partsOf(sop);
  const steps = [sop.initial[0], sop.groups[1]?.steps?.[0], sop.last_word];
  for (const step of steps) {
    if (!step) throw new Error('A step is missing.');
    const after = partsOf(replaceStep(sop, { ...step, title: 'Stir' }));
    const changed = [...after].filter(
      ([id, part]) => JSON.stringify(part) !== JSON.stringify(before.get(id)),
    );
    expect(changed.map(([id]) => id)).toEqual([step.id]);
    expect(after.size).toBe(before.size);
  }
  expect(partsOf(sop)).toEqual(before);
});

test('a removed step is gone from its group alone', () => {
  const sop = manual();
  const [step] = sop.groups[0]?.steps ?? [];
  if (!step) throw new Error('A step is missing.');
  const after = removeStep(sop, step);
  expect(after.groups.map(({ steps }) => steps?.length)).toEqual([1, 2]);
});

test('the writing begins without what was given up, and with the reason why it matters', () => {
  const sop = manual();
  const deleted = <Part extends SopPartFields>(part: Part) => ({
    ...part,
    state: 'DELETED' as const,
  });
  const groups = sop.groups.map((group, at) => {
    const [first, ...others] = stepsOf(group);
    return at === 0 && first ? { ...group, steps: [deleted(first), ...others] } : deleted(group);
  });
  const stored = { ...sop, initial: [], groups };
  const begun = prepared(stored);
  expect(begun.groups.map(({ steps }) => steps?.map(({ title }) => title))).toEqual([
    ['Get ready: second'],
  ]);
  expect(begun.initial.map((step) => isOpening(begun, step))).toEqual([true]);
  expect(prepared(begun)).toEqual(begun);
});

test('two that change places leave all others where they are', () => {
  expect(swapped(['a', 'b', 'c', 'd'], 0, 2)).toEqual(['c', 'b', 'a', 'd']);
  expect(swapped(['a', 'b'], 1, 1)).toEqual(['a', 'b']);
});

test('only a whole number among the places is one', () => {
  expect(['1', ' 3 ', '0', '4', '2.0', '-1', 'x', ''].map((text) => placeIn(text, 3))).toEqual([
    0,
    2,
    ...Array.from({ length: 6 }),
  ]);
});
