/** Reads health checks in two levels as the store of ear tags and this device keep them. */
import { labelKey } from '../../core/format/label-keys';
import { isRecord, isSet, listOf, numberOf, recordOf, textOf, timeOf } from '../../core/values';
import { questionnaire } from './questionnaire';
import type {
  DiseaseRule,
  HealthScoreDetail,
  HealthScoreOverview,
  Question,
} from './valuation-records';

export const readActions = (list: unknown): string[] | undefined =>
  Array.isArray(list) ? list.filter((action) => typeof action === 'string') : undefined;

function readDisease({ simple_label, ext_label, do: list }: Record<string, unknown>): DiseaseRule {
  const actions = readActions(list);
  return {
    simple_label: labelKey(textOf(simple_label) ?? ''),
    ext_label: labelKey(textOf(ext_label) ?? ''),
    ...(actions && { do: actions }),
  };
}

/** Nothing for what has no time: nobody could tell it apart. */
export function readOverview(data: unknown): HealthScoreOverview | undefined {
  const { timestamp, state, diseases, points, max_points } = recordOf(data);
  const time = timeOf(timestamp);
  if (!time) return undefined;
  return {
    state: state === 'lvl1' || state === 'lvl2' ? state : undefined,
    diseases: listOf(diseases).filter(isRecord).map(readDisease),
    timestamp: time,
    points: numberOf(points) ?? 0,
    max_points: numberOf(max_points) ?? 0,
  };
}

function withAnswers(questions: Record<string, Question>, told: unknown): Record<string, Question> {
  return Object.fromEntries(
    Object.entries(questions).map(([name, question]) => {
      const options = recordOf(recordOf(told)[name]);
      const marked = Object.entries(question).map(([key, option]) => {
        const isSelected = isSet(recordOf(options[key])['selected']);
        return [key, isSelected ? { ...option, selected: true } : option];
      });
      return [name, Object.fromEntries(marked) as Question];
    }),
  );
}

/** The questionnaire of today with the answers of then. */
export function readDetail(data: unknown): HealthScoreDetail | undefined {
  const { timestamp, level_1, level_2 } = recordOf(data);
  const time = timeOf(timestamp);
  if (!time) return undefined;
  const groups = Object.entries(questionnaire.level_2).map(([group, questions]) => [
    group,
    withAnswers(questions, recordOf(level_2)[group]),
  ]);
  return {
    timestamp: time,
    level_1: withAnswers(questionnaire.level_1, level_1),
    level_2: Object.fromEntries(groups) as HealthScoreDetail['level_2'],
  };
}

/** What a reply holds by keys of its own, or as a list. */
export const readEach = <T>(data: unknown, read: (entry: unknown) => T | undefined): T[] =>
  listOf(data)
    .map(read)
    .filter((entry) => entry !== undefined);
