/** How bad a health check is: its points, the colour for them, and how far it has come. */
import { isRecord, numberOf } from '../../core/values';
import { answersOf } from './answers';
import type {
  HealthCheckQuestionnaire,
  HealthScoreDetail,
  HealthScoreOverview,
} from './valuation-records';

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

const childrenOf = (tree: unknown) => (isRecord(tree) ? Object.values(tree).filter(isRecord) : []);

/** The points of all chosen answers, of a whole check or any part of it. */
export function getValueFromOption(tree: unknown): number {
  if (isRecord(tree) && tree['selected']) return numberOf(tree['points']) ?? 0;
  return sum(childrenOf(tree).map(getValueFromOption));
}

/** The points when each question gets its worst answer. */
export function getMaxValueFromOption(tree: unknown): number {
  const children = childrenOf(tree);
  const options = children.map(({ points }) => numberOf(points) ?? 0);
  return Math.max(0, ...options) + sum(children.map(getMaxValueFromOption));
}

/** All three first answers are good: no second level is needed. */
export const fine = 3;

/** "lvl1": a question that the answers have led to is still open. */
export function getValuationState(valuation: HealthCheckQuestionnaire): 'lvl1' | 'lvl2' {
  const answers = answersOf(valuation);
  const answered = new Set(answers.map(({ path }) => path));
  const first = Object.keys(valuation.level_1).map((name) => `level_1@${name}`);
  const asked = [...first, ...answers.flatMap(({ option }) => option.next ?? [])];
  return asked.every((path) => answered.has(path)) ? 'lvl2' : 'lvl1';
}

/** What came of a check, with the findings that it led to. */
export function overviewOf(
  detail: HealthScoreDetail,
  diseases: HealthScoreOverview['diseases'],
): HealthScoreOverview {
  return {
    state: getValuationState(detail),
    diseases,
    timestamp: detail.timestamp,
    points: getValueFromOption(detail),
    max_points: getMaxValueFromOption(detail),
  };
}

export interface StateColours {
  normal: string;
  darker: string;
}

/** From green over yellow to red. */
export function getState(overview: HealthScoreOverview | undefined): StateColours | undefined {
  if (!overview) return undefined;
  const share = overview.max_points > 0 ? overview.points / overview.max_points : 0;
  // Both may pass 255, which CSS takes for 255; the darker colour is made of the whole of it.
  const red = Math.floor(2 * share * 255);
  const green = Math.floor(255 * Math.abs(2 * (share - 1)));
  return { normal: `rgb(${red}, ${green}, 0)`, darker: `rgb(${red / 3}, ${green / 3}, 0)` };
}

/** In every language the same. */
export function getLevel({ state }: HealthScoreOverview): string {
  if (state === 'lvl2') return 'Level 2';
  return state === 'lvl1' ? 'Level 1' : 'error';
}
