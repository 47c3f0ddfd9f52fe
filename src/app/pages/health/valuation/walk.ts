/**
 * The way through the questions of a health check. It begins with three, and grows as answers open
 * others. Equally named questions of several groups are asked once and share the answer.
 */
import { answersOf, optionsOf, questionAt } from '../../../areas/health/answers';
import type {
  HealthCheckQuestionnaire,
  HealthScoreDetail,
  OptionKey,
} from '../../../areas/health/valuation-records';

export interface WalkQuestion {
  /** Without its group: "level_2@temperature". */
  readonly simple_path: string;
  /** The questions that its answer counts for: "level_2@respiration@temperature". */
  readonly full_path: readonly string[];
  readonly answer?: OptionKey;
}

export type Walk = readonly WalkQuestion[];

/** A calf is looked at from afar first, and from behind last. */
const firstQuestions = ['general_condition', 'respiration', 'excrement'];
/** So many questions belong to the first level. */
export const levelOneLength = firstQuestions.length;

export const startWalk = (): Walk =>
  firstQuestions.map((name) => {
    const path = `level_1@${name}`;
    return { simple_path: path, full_path: [path] };
  });

/** "level_2@temperature" for "level_2@respiration@temperature". */
const withoutGroup = (path: string) => path.replace(/^(level_2)@\w+/, '$1');

export const optionKeys = (tree: HealthCheckQuestionnaire, { full_path }: WalkQuestion) =>
  optionsOf(questionAt(tree, full_path[0] ?? '')).map(([key]) => key);

const followUps = (tree: HealthCheckQuestionnaire, path: string, answer?: OptionKey) =>
  (answer && questionAt(tree, path)?.[answer]?.next) ?? [];

const openedBy = (tree: HealthCheckQuestionnaire, { full_path, answer }: WalkQuestion) =>
  full_path.flatMap((path) => followUps(tree, path, answer));

function open(tree: HealthCheckQuestionnaire, walk: Walk, path: string): Walk {
  const simple_path = withoutGroup(path);
  const known = walk.find((question) => question.simple_path === simple_path);
  if (!known) return [...walk, { simple_path, full_path: [path] }];
  if (known.full_path.includes(path)) return walk;
  const shared = { ...known, full_path: [...known.full_path, path] };
  // It may be answered already: then the answer counts in this group too, and opens what it opens there.
  return followUps(tree, path, known.answer).reduce<Walk>(
    (grown, next) => open(tree, grown, next),
    walk.map((question) => (question === known ? shared : question)),
  );
}

/** A question that nobody asks any more goes with its answer. What it had opened stays. */
function withdraw(tree: HealthCheckQuestionnaire, walk: Walk, path: string): Walk {
  if (walk.some((question) => openedBy(tree, question).includes(path))) return walk;
  return walk
    .map((question) => ({
      ...question,
      full_path: question.full_path.filter((other) => other !== path),
    }))
    .filter(({ full_path }) => full_path.length > 0);
}

export function choose(
  tree: HealthCheckQuestionnaire,
  walk: Walk,
  { simple_path }: WalkQuestion,
  answer: OptionKey,
): Walk {
  const before = walk.find((question) => question.simple_path === simple_path);
  if (!before || before.answer === answer) return walk;
  const answered = (walk: Walk, answer?: OptionKey) =>
    walk.map((question) =>
      question.simple_path === simple_path ? { ...question, answer } : question,
    );
  const withdrawn = openedBy(tree, before).reduce<Walk>(
    (left, path) => withdraw(tree, left, path),
    answered(walk),
  );
  return openedBy(tree, { ...before, answer }).reduce<Walk>(
    (grown, path) => open(tree, grown, path),
    answered(withdrawn, answer),
  );
}

/** Where a check that was saved half done goes on. */
export function resume(tree: HealthCheckQuestionnaire, stored: HealthCheckQuestionnaire): Walk {
  const answers = answersOf(stored);
  const answered = (begun: Walk) => {
    let walk = begun;
    // It grows meanwhile.
    for (let place = 0; place < walk.length; place++) {
      const question = walk[place];
      const answer = answers.find(({ path }) => question?.full_path.includes(path));
      if (question && answer) walk = choose(tree, walk, question, answer.key);
    }
    return walk;
  };
  // What was found stays, also where a changed answer no longer leads to its question.
  return answers.reduce<Walk>(
    (walk, { path }) => answered(open(tree, walk, path)),
    answered(startWalk()),
  );
}

/** The place of the first question without an answer; behind the last one when there is none. */
export function openPlace(walk: Walk, from = 0): number {
  const place = walk.findIndex(({ answer }, index) => index >= from && !answer);
  return place < 0 ? walk.length : place;
}

/** Where an answer leads. What was left open on the second level comes again when nothing else is. */
export function placeAfterAnswer(walk: Walk, { simple_path }: WalkQuestion): number {
  const place = walk.findIndex((question) => question.simple_path === simple_path);
  const ahead = openPlace(walk, Math.max(0, place));
  return place >= levelOneLength && ahead < walk.length ? ahead : openPlace(walk);
}

/**
 * Where a wish to go from one place to another leads: forward, answered questions are passed over, and
 * nobody comes to the second level or to the end before the first open question. Behind the last
 * question stands the result. What cannot be answered on the second level, such as the temperature
 * without a thermometer, is left open by going on from it when nothing else is.
 */
export function placeAfter(walk: Walk, from: number, to: number): number {
  const { length } = walk;
  const open = openPlace(walk);
  const ahead = openPlace(walk, to);
  const isLeftOpen = to === from + 1 && !walk[from]?.answer && open >= levelOneLength;
  if (isLeftOpen && ahead === length) return length;
  const place = to > from && walk[to]?.answer && ahead < length ? ahead : Math.min(to, length);
  const isPassing = place === length || (from < levelOneLength && place >= levelOneLength);
  return isPassing && open < length ? open : place;
}

/** The questionnaire with these answers marked, each in every group that asked for it. */
export function detailOf(
  tree: HealthCheckQuestionnaire,
  walk: Walk,
  timestamp: number,
): HealthScoreDetail {
  const detail = { ...structuredClone(tree), timestamp };
  for (const { full_path, answer } of walk) {
    for (const path of full_path) {
      const option = answer && questionAt(detail, path)?.[answer];
      if (option) option.selected = true;
    }
  }
  return detail;
}
