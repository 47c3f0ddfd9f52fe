/** What was answered in a health check in two levels, by the paths of its questions. */
import type {
  HealthCheckQuestionnaire,
  OptionKey,
  Question,
  QuestionOption,
} from './valuation-records';

export interface Answer {
  /** Such as "level_1@excrement" or "level_2@respiration@eyes". */
  path: string;
  key: OptionKey;
  option: QuestionOption;
}

export function questionAt(tree: HealthCheckQuestionnaire, path: string): Question | undefined {
  const [level, first = '', second = ''] = path.split('@');
  return level === 'level_1' ? tree.level_1[first] : tree.level_2[first]?.[second];
}

export const optionsOf = (question: Question = {}) =>
  Object.entries(question) as [OptionKey, QuestionOption][];

const answersIn = (group: string, questions: Record<string, Question>): Answer[] =>
  Object.entries(questions).flatMap(([name, question]) =>
    optionsOf(question)
      .filter(([, { selected }]) => selected)
      .map(([key, option]) => ({ path: `${group}@${name}`, key, option })),
  );

export const answersOf = ({ level_1, level_2 }: HealthCheckQuestionnaire): Answer[] => [
  ...answersIn('level_1', level_1),
  ...Object.entries(level_2).flatMap(([group, questions]) =>
    answersIn(`level_2@${group}`, questions),
  ),
];

/** Whether all that was answered in one check was answered so in another, which may say more. */
export function isPartOf(one: HealthCheckQuestionnaire, other: HealthCheckQuestionnaire): boolean {
  return answersOf(one).every(({ path, key }) => questionAt(other, path)?.[key]?.selected);
}
