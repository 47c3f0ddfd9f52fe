/** The health check in nine questions: what it asks, and what the answers are worth. */
import type { LabelKey } from '../../core/format/label-keys';
import type { HealthLevel } from './health-checks';

/** One answer to a question. */
export interface HealthScoreLevel {
  /** The question's place. */
  group: number;
  /** Tells the answers apart; nobody reads it. */
  label: string;
  /** File name of its picture, empty where words say it better. */
  img: string;
  content: LabelKey;
  count: HealthLevel;
}

export interface HealthScoreGroup {
  /** As feeders know it. */
  id: string;
  id_nr: number;
  label: LabelKey;
  /** The best one first. */
  level: readonly HealthScoreLevel[];
}

/** A text, with a picture where that says it better. */
type Answer = readonly [content: LabelKey, img?: string];

const questions: readonly [id: string, label: LabelKey, answers: readonly Answer[]][] = [
  [
    'wellbeing',
    'hs_wellbeing',
    [
      ['wellbeing_1', 'wellbeing_1.jpg'],
      ['wellbeing_2'],
      ['wellbeing_3', 'wellbeing_3.png'],
      ['wellbeing_4'],
    ],
  ],
  ['temp', 'NAV_Temperaturen', [['temp_1'], ['temp_2'], ['temp_3'], ['temp_4']]],
  [
    'faeces',
    'hs_faeces',
    [
      ['eyes_1', 'faeces_1.jpg'],
      ['faeces_2', 'faeces_2.jpg'],
      ['faeces_3', 'faeces_3.jpg'],
      ['faeces_4', 'faeces_4.jpg'],
    ],
  ],
  [
    'navel',
    'hs_navel',
    [
      ['eyes_1', 'navel_1.jpg'],
      ['navel_2', 'navel_2.jpg'],
      ['navel_3', 'navel_3.jpg'],
      ['navel_4'],
    ],
  ],
  [
    'nose',
    'hs_nose',
    [['eyes_1', 'nose_1.jpg'], ['nose_2'], ['nose_3', 'nose_3.jpg'], ['nose_4', 'nose_4.png']],
  ],
  [
    'eyes',
    'hs_eyes',
    [
      ['eyes_1', 'eyes_1.jpg'],
      ['eyes_2', 'eyes_2.jpg'],
      ['eyes_3', 'eyes_3.jpg'],
      ['eyes_4', 'eyes_4.png'],
    ],
  ],
  ['cough', 'hs_cough', [['cough_1'], ['cough_2'], ['cough_3'], ['cough_4']]],
  [
    'breathing',
    'hs_breathing',
    [['breathing_1'], ['breathing_2'], ['breathing_3'], ['breathing_4']],
  ],
  ['appetite', 'hs_appetite', [['appetite_1'], ['appetite_2'], ['appetite_3'], ['appetite_4']]],
];

export const healthScoreGroups: readonly HealthScoreGroup[] = questions.map(
  ([id, label, answers], id_nr) => ({
    id,
    id_nr,
    label,
    level: answers.map(([content, img = ''], place) => {
      const count = (place + 1) as HealthLevel;
      return { group: id_nr, label: `hs_${id}_${count}`, img, content, count };
    }),
  }),
);

/** By the place of the question; absent until it is answered. */
export type HealthAnswers = readonly (HealthLevel | undefined)[];

/** What a check is worth: `score` counts from 0, the healthiest, up to `total`. */
export interface HealthScores {
  total: number;
  score: number;
}

export function scoresOf(answers: HealthAnswers): HealthScores {
  return {
    total: healthScoreGroups.reduce((sum, { level }) => sum + level.length - 1, 0),
    score: answers.reduce<number>((sum, count = 1) => sum + count - 1, 0),
  };
}

export const percentOf = ({ total, score }: HealthScores): number =>
  Math.round((100 * (total - score)) / total);

/** The result of one calf, as its feeder takes it. */
export interface HealthScore {
  CALF_iso: string;
  scores: { name: string; score: HealthLevel }[];
  score_actual: number;
  score_max: number;
  /** Unix seconds. */
  timestamp: number;
}

export function healthScoreOf(
  CALF_iso: string,
  answers: HealthAnswers,
  timestamp: number,
): HealthScore {
  const { total, score } = scoresOf(answers);
  const scores = healthScoreGroups.flatMap(({ id, id_nr }) => {
    const count = answers[id_nr];
    return count === undefined ? [] : { name: id, score: count };
  });
  return { CALF_iso, scores, score_actual: total - score, score_max: total, timestamp };
}
