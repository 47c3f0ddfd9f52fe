/** Where the answers of a question may lead. */
import {
  SopActionType,
  type Sop,
  type SopAction,
  type SopGroup,
  type SopStep,
  type SopTextValue,
} from '../../../../areas/instructions/sop-records';
import { componentsOf, stepsOf } from '../../../../areas/instructions/sop-tree';
import { SopPartType } from '../../../../areas/instructions/sop-words';
import { writtenIn } from '../text/completion';

/** Which end of a repeated, skipped or added stretch is chosen. */
export const ends = ['from', 'to'] as const;
export type End = (typeof ends)[number];

/** By their places in the manual, from 0. */
type Place = readonly [group: number, step: number];

export interface TargetStep {
  readonly step: SopStep;
  readonly place: Place;
}

export interface TargetGroup {
  readonly group: SopGroup;
  readonly index: number;
  readonly steps: readonly TargetStep[];
}

export interface Asked {
  readonly sop: Sop;
  /** The question. */
  readonly owner: SopStep;
  readonly action: SopAction;
}

const isUpTo = (one: Place, other: Place) =>
  one[0] < other[0] || (one[0] === other[0] && one[1] <= other[1]);

/** Of a group as the beginning its first step, as the end its last. */
function placeOf({ groups }: Sop, id: string | undefined, end: End): Place | undefined {
  if (!id) return undefined;
  for (const [index, group] of groups.entries()) {
    const steps = stepsOf(group);
    if (group.id === id) return [index, end === 'from' ? 0 : Math.max(0, steps.length - 1)];
    const step = steps.findIndex((step) => step.id === id);
    if (step >= 0) return [index, step];
  }
  return undefined;
}

/** As its author knows it: not every step has a title. */
export function nameOf(part: SopGroup | SopStep, textOf: (text?: SopTextValue) => string): string {
  const inside = part.type === SopPartType.Group ? [] : componentsOf(part).map(writtenIn);
  return [part.title, ...inside].map(textOf).find(Boolean) ?? '–';
}

/**
 * One repeats what was before the question, skips what follows it, and adds from anywhere, but not
 * from behind the end.
 */
export function offeredTargets({ sop, owner, action }: Asked, end: End): TargetGroup[] {
  const own = placeOf(sop, owner.id, 'from');
  const from = placeOf(sop, action.from, 'from');
  const to = placeOf(sop, action.to, 'to');
  const isOffered = ({ step, place }: TargetStep): boolean => {
    if (action.type === SopActionType.append) {
      return end === 'from' ? !to || isUpTo(place, to) : !from || isUpTo(from, place);
    }
    if (!own || step === owner) return false;
    return action.type === SopActionType.repeat ? isUpTo(place, own) : isUpTo(own, place);
  };
  return sop.groups.flatMap((group, index) => {
    const all = stepsOf(group).map((step, at) => ({ step, place: [index, at] as const }));
    const steps = all.filter(isOffered);
    // A group can be repeated from its beginning, also when that is the question.
    const isOwn = action.type === SopActionType.repeat && index === own?.[0];
    return steps.length > 0 || isOwn ? [{ group, index, steps }] : [];
  });
}

/** Whether a step lies in the stretch. Without both ends there is none. */
export function isSelectedStep({ sop, owner, action }: Asked, place: Place): boolean {
  const own = placeOf(sop, owner.id, 'from');
  const isRepeated = action.type === SopActionType.repeat;
  const isSkipped = action.type === SopActionType.exclude;
  const from = isSkipped ? own : placeOf(sop, action.from, 'from');
  const to = isRepeated ? own : placeOf(sop, action.to, 'to');
  return Boolean(from && to && isUpTo(from, place) && isUpTo(place, to));
}

/** The action with another end: a step or a group of the manual. */
export function withTarget(sop: Sop, action: SopAction, end: End, id: string): SopAction {
  const next = { ...action, [end]: id };
  const place = placeOf(sop, id, end);
  if (action.type !== SopActionType.append || !place) return next;
  const [group, step] = place;
  return end === 'from'
    ? { ...next, start_group_index: group, start_step_index: step }
    : { ...next, end_group_index: group, end_step_index: step };
}
