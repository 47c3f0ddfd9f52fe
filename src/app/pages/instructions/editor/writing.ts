/** What an author does to a manual. Each function gives the next document and leaves the old one as it is. */
import { newStep, whyLabel } from '../../../areas/instructions/sop-births';
import type {
  Sop,
  SopComponent,
  SopGroup,
  SopPlainStep,
  SopStep,
  SopText,
  SopTextValue,
} from '../../../areas/instructions/sop-records';
import { componentsOf, isThere, stepsOf } from '../../../areas/instructions/sop-tree';
import { isRecord } from '../../../core/values';

const isWhy = ({ title }: SopStep): boolean =>
  typeof title === 'object' && title.label === whyLabel;

/** The step with which every manual opens, under the same title. Others may have taken that over. */
export const isOpening = (sop: Sop, { id }: SopStep): boolean => sop.initial.find(isWhy)?.id === id;

/** With what the writing begins: no parts that were given up, and a place for the reason why it matters. */
export function prepared(sop: Sop): Sop {
  const initial = sop.initial.filter(isThere);
  const why = Object.assign(newStep({ id: sop.id, sop_id: sop.id }), {
    title: { label: whyLabel },
  });
  return {
    ...sop,
    initial: initial.some(isWhy) ? initial : [why, ...initial],
    groups: sop.groups
      .filter(isThere)
      .map((group) => ({ ...group, steps: stepsOf(group).filter(isThere) })),
  };
}

/** Whether a reader would find the same: whoever takes back what he has typed has changed nothing. */
export function readsLike(one: Sop, other: Sop, textOf: (text: SopTextValue) => string): boolean {
  const isText = (value: unknown): value is SopText =>
    isRecord(value) && !('type' in value) && ('text' in value || 'label' in value);
  const read = (sop: Sop) =>
    JSON.stringify({ ...sop, state: undefined }, (_, value: unknown) => {
      const read = isText(value) ? textOf(value) : value;
      return read === '' ? undefined : read;
    });
  return read(one) === read(other);
}

/** Wherever it stands. */
export function replaceStep(sop: Sop, step: SopStep): Sop {
  const replace = (steps: readonly SopStep[]) =>
    steps.map((other) => (other.id === step.id ? step : other));
  if (step.id === sop.last_word.id) return { ...sop, last_word: step as SopPlainStep };
  return {
    ...sop,
    initial: replace(sop.initial),
    groups: sop.groups.map((group) => ({ ...group, steps: replace(stepsOf(group)) })),
  };
}

/** The parts of a step with the next version of one of them. */
export const withComponent = (step: SopStep, next: SopComponent): SopComponent[] =>
  componentsOf(step).map((part) => (part.id === next.id ? next : part));

export function removeStep(sop: Sop, { id }: SopStep): Sop {
  const rest = (steps: readonly SopStep[]) => steps.filter((step) => step.id !== id);
  return {
    ...sop,
    initial: rest(sop.initial),
    groups: sop.groups.map((group) => ({ ...group, steps: rest(stepsOf(group)) })),
  };
}

export const replaceGroup = (sop: Sop, group: SopGroup): Sop => ({
  ...sop,
  groups: sop.groups.map((other) => (other.id === group.id ? group : other)),
});

export const removeGroup = (sop: Sop, { id }: SopGroup): Sop => ({
  ...sop,
  groups: sop.groups.filter((group) => group.id !== id),
});

/** Two of them change places. */
export function swapped<Item>(items: readonly Item[], one: number, other: number): Item[] {
  const places = new Map([
    [one, other],
    [other, one],
  ]);
  return items.map((item, at) => items[places.get(at) ?? at] ?? item);
}

/** The place that somebody has typed, from 0; nothing when it is none of so many. */
export function placeIn(text: string, count: number): number | undefined {
  const place = /^\d+$/.test(text.trim()) ? Number(text) : 0;
  return place >= 1 && place <= count ? place - 1 : undefined;
}
