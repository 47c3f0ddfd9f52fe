/**
 * The way of one worker through a manual: its steps, with those that his answers repeat, add or leave
 * out. The manual itself stays as it is.
 */
import type {
  Sop,
  SopAction,
  SopGroup,
  SopStep,
  SopTextValue,
} from '../../../areas/instructions/sop-records';
import { SopActionType } from '../../../areas/instructions/sop-records';
import { isThere, openingSteps, stepsOf } from '../../../areas/instructions/sop-tree';
import { SopPartType } from '../../../areas/instructions/sop-words';

/**
 * One card. Steps that come twice have the same id, but not the same key. Those of the manual keep
 * theirs while somebody writes it.
 */
export interface CourseStep {
  readonly key: string;
  readonly step: SopStep;
  /** What follows waits for an answer. */
  readonly isPending: boolean;
}

export interface CourseGroup {
  readonly key: string;
  readonly title: SopTextValue;
  /** The manual's own beginning and end, which no button can lead to. */
  readonly isFrame: boolean;
  readonly steps: readonly CourseStep[];
}

export type Course = readonly CourseGroup[];

/** What buttons have added so far. */
let additions = 0;

/** One without buttons would hold the worker for ever. */
const mustAnswer = (step: SopStep) =>
  step.type === SopPartType.UserInteraction &&
  step.required === true &&
  (step.interactions ?? []).length > 0;

const courseGroup = ({ group, title, steps }: Stretch, at: number, pass = 0): CourseGroup => ({
  key: `${group?.id ?? at} ${pass}`,
  title,
  isFrame: !group,
  steps: steps.map((step) => ({
    key: `${step.id ?? ''} ${pass}`,
    step,
    isPending: mustAnswer(step),
  })),
});

/** As it stands in the manual: what buttons repeat or add is cut from this. */
interface Stretch {
  readonly group?: SopGroup;
  readonly title: SopTextValue;
  readonly steps: readonly SopStep[];
}

function framed(sop: Sop, textOf: (text?: SopTextValue) => string): Stretch[] {
  return [
    { title: sop.title || 'TEST', steps: openingSteps(sop, textOf).filter(isThere) },
    ...sop.groups.filter(isThere).map((group) => ({
      group,
      title: group.title ?? '',
      steps: stepsOf(group).filter(isThere),
    })),
    { title: sop.title || 'ENDE', steps: [sop.last_word] },
  ];
}

export function courseOf(sop: Sop, textOf: (text?: SopTextValue) => string): Course {
  return framed(sop, textOf).map((stretch, at) => courseGroup(stretch, at));
}

/** Up to the first question that must be answered. */
export function reachable(course: Course): Course {
  const end = course.findIndex(({ steps }) => steps.some(({ isPending }) => isPending));
  return course.slice(0, end < 0 ? course.length : end + 1).map((group, at) => {
    if (at !== end) return group;
    const last = group.steps.findIndex(({ isPending }) => isPending);
    return { ...group, steps: group.steps.slice(0, last + 1) };
  });
}

export const cardsOf = (course: Course): readonly CourseStep[] =>
  course.flatMap(({ steps }) => steps);

export interface Answered {
  readonly course: Course;
  /** The card that the worker sees next. */
  readonly next?: CourseStep;
}

/** What a button does, pressed on the card with this key. One that leads nowhere lets him go on. */
export function answer(
  course: Course,
  key: string,
  action: SopAction | undefined,
  sop: Sop,
  textOf: (text?: SopTextValue) => string,
): Answered {
  const pressed = cardsOf(course).find((card) => card.key === key);
  if (!pressed) return { course };
  const stretch = action ? cut(framed(sop, textOf), endsOf(action, pressed.step.id)) : [];
  const found = stretch.filter(({ steps }) => steps.length > 0);
  if (action?.type === SopActionType.exclude && found.length > 0) {
    return leaveOut(course, pressed, found);
  }
  const adds = action?.type === SopActionType.repeat || action?.type === SopActionType.append;
  return add(course, pressed, adds ? found : [], action?.type === SopActionType.repeat);
}

/** Wherever these steps stand, also where they were repeated. */
function leaveOut(course: Course, pressed: CourseStep, stretch: readonly Stretch[]): Answered {
  const gone = new Set(stretch.flatMap(({ steps }) => steps.map(({ id }) => id)));
  // What warns of all that is to come belongs to no stretch.
  const isLeft = ({ step }: CourseStep) => !step.id || !gone.has(step.id);
  const left = course
    .map((group) => ({ ...group, steps: group.steps.filter(isLeft) }))
    .filter(({ steps }) => steps.length > 0);
  const before = cardsOf(course);
  const next = before.slice(before.indexOf(pressed) + 1).find(isLeft);
  return { course: left, next: next ?? cardsOf(left).at(-1) };
}

/**
 * What is added comes after the section. What is repeated comes at once, and the section goes on behind
 * it: milk that was cold is warmed before anybody feeds it.
 */
function add(
  course: Course,
  pressed: CourseStep,
  stretch: readonly Stretch[],
  isRepeat: boolean,
): Answered {
  if (stretch.length > 0) additions += 1;
  const more = stretch.map((part, at) => courseGroup(part, at, additions));
  const longer = course.flatMap((group) => {
    const at = group.steps.indexOf(pressed);
    if (at < 0) return [group];
    const steps = group.steps.with(at, { ...pressed, isPending: false });
    // It ends with the same question.
    const last = isRepeat && more.at(-1);
    if (!last) return [{ ...group, steps }, ...more];
    const begun = { ...group, steps: steps.slice(0, at + 1) };
    const goesOn = { ...last, steps: [...last.steps, ...steps.slice(at + 1)] };
    return [begun, ...more.with(-1, goesOn)];
  });
  return { course: longer, next: cardsOf(longer)[cardsOf(course).indexOf(pressed) + 1] };
}

interface Ends {
  readonly from?: string;
  readonly to?: string;
}

function endsOf({ type, from, to }: SopAction, pressed?: string): Ends {
  if (type === SopActionType.repeat) return { from, to: pressed };
  return type === SopActionType.exclude ? { from: pressed, to } : { from, to };
}

/** An end that names no part is the first step of all. Nothing when the ends are the wrong way round. */
function cut(manual: readonly Stretch[], { from, to }: Ends): Stretch[] {
  const [firstGroup, firstStep] = placeOf(manual, from, () => 0);
  const [lastGroup, lastStep] = placeOf(manual, to, (steps) => steps.length - 1);
  if (lastGroup < firstGroup || (lastGroup === firstGroup && lastStep < firstStep)) return [];
  return manual.slice(firstGroup, lastGroup + 1).map((stretch, at, { length }) => {
    const begin = at === 0 ? firstStep : 0;
    const end = at === length - 1 ? lastStep + 1 : stretch.steps.length;
    return { ...stretch, steps: stretch.steps.slice(begin, end) };
  });
}

function placeOf(
  manual: readonly Stretch[],
  id: string | undefined,
  ofGroup: (steps: readonly SopStep[]) => number,
): [group: number, step: number] {
  for (const [at, { group, steps }] of manual.entries()) {
    if (id && group?.id === id) return [at, ofGroup(steps)];
    const step = steps.findIndex((step) => id && step.id === id);
    if (step >= 0) return [at, step];
  }
  return [0, 0];
}

/** For the line with all steps: at the first step of each group, how many it has. */
export const markersOf = (course: Course): number[] =>
  course.flatMap(({ steps }) => steps.map((_, at) => (at === 0 ? steps.length : 0)));
