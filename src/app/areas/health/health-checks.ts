/** The health checks of a calf, as a feeder keeps them and as the list shows them. */
import { labelKey, type LabelKey } from '../../core/format/label-keys';
import { intOf, isRecord, listOf, textOf, timeOf } from '../../core/values';

/** From the best to the worst. */
export type HealthLevel = 1 | 2 | 3 | 4;

export interface HealthCheck {
  /** Unix seconds. */
  time: number;
  points: string;
  percent: number;
  level: HealthLevel;
  questions: { label: LabelKey; level?: HealthLevel }[];
}

const isLevel = (value: unknown): value is HealthLevel => [1, 2, 3, 4].includes(Number(value));

export const levelOf = (percent: number): HealthLevel =>
  percent > 75 ? 1 : percent > 50 ? 2 : percent > 25 ? 3 : 4;

/** Checks without a result are left out. */
export function readChecks(list: unknown): HealthCheck[] {
  return listOf(list)
    .filter(isRecord)
    .flatMap((check) => {
      const { time, score_max, score_actual, scores } = check;
      const [when, most, reached] = [timeOf(time), intOf(score_max), intOf(score_actual)];
      if (!when || !most || reached === undefined) return [];
      const percent = Math.round((100 * reached) / most);
      const questions = listOf(scores)
        .filter(isRecord)
        .filter(({ name }) => textOf(name));
      return {
        time: when,
        points: `${reached}\u00a0/\u00a0${most}`,
        percent,
        level: levelOf(percent),
        questions: questions.map(({ name, score }) => ({
          label: labelKey(`hs_${textOf(name)}`),
          level: isLevel(score) ? (Number(score) as HealthLevel) : undefined,
        })),
      };
    });
}
