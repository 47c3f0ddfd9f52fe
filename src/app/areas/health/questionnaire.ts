/**
 * The questions of the health check in two levels. Each answer says how many points it costs, what is
 * to be done, and which further questions it opens.
 */
import type {
  HealthCheckQuestionnaire,
  OptionKey,
  Question,
  QuestionOption,
} from './valuation-records';

/** Actions that the app knows by itself: their texts are labels. */
export const ov_dos = [
  'NSAID',
  'inform_manager',
  'drenchen',
  'disinfect_navel',
  'fresh_litter',
  'vet_plan',
  'b_pill',
  'electrolytes',
] as const;

export type BuiltInAction = (typeof ov_dos)[number];

/** Every other action is the farm's own, and is shown as it was typed. */
export function isOriginalDo(action: string): action is BuiltInAction {
  return ov_dos.some((known) => known === action);
}

interface Consequence {
  do?: readonly string[];
  next?: readonly string[];
}

function option(points: number, { do: actions, next }: Consequence = {}): QuestionOption {
  return {
    points,
    ...(actions && { do: actions.map((label) => ({ label, done: false })) }),
    ...(next && { next: [...next] }),
  };
}

/** On the first level: all is well, or it is looked at more closely. */
const first = (next: readonly string[], points = 2): Question => ({
  1: option(1),
  2: option(points, { next }),
});

/** On the second level, from the best answer to the worst. */
const second = (...consequences: Partial<Record<OptionKey, Consequence>>[]): Question => {
  const of = Object.assign({}, ...consequences) as Partial<Record<OptionKey, Consequence>>;
  return { 1: option(1, of[1]), 2: option(2, of[2]), 3: option(3, of[3]) };
};

const onBad = (consequence: Consequence) => ({ 2: consequence, 3: consequence });

const condition = (name: string) => `level_2@general_condition@${name}`;
const excrement = (name: string) => `level_2@excrement@${name}`;
const respiration = (name: string) => `level_2@respiration@${name}`;

/** Each question has a record of its own, as the answers are marked in it. */
const breathes = () => second(onBad({ next: [respiration('temperature')] }));

export const questionnaire: HealthCheckQuestionnaire = {
  level_1: {
    general_condition: first([condition('general_condition')]),
    excrement: first([excrement('excrement')]),
    respiration: first(['general_condition', 'eyes', 'respiration', 'nose'].map(respiration), 4),
  },
  level_2: {
    general_condition: {
      general_condition: second({
        1: { next: [condition('drinking')] },
        2: { next: [condition('drinking')] },
        3: { do: ['inform_manager'], next: [condition('drinking')] },
      }),
      drinking: second(
        { 1: { next: [condition('navel')] } },
        onBad({ next: [condition('navel')] }),
      ),
      navel: second(
        { 1: { next: [condition('temperature')] } },
        onBad({ do: ['disinfect_navel'], next: [condition('temperature')] }),
      ),
      temperature: second({
        2: { do: ['NSAID', 'fresh_litter'] },
        3: { do: ['NSAID', 'fresh_litter', 'inform_manager'] },
      }),
    },
    excrement: {
      excrement: second(
        onBad({
          do: ['NSAID', 'electrolytes'],
          next: [excrement('dehydration'), excrement('general_condition')],
        }),
      ),
      dehydration: second(onBad({ do: ['NSAID', 'electrolytes', 'fresh_litter'] })),
      general_condition: second(
        onBad({ do: ['measure_temperature'], next: [excrement('temperature')] }),
      ),
      temperature: second(),
    },
    respiration: {
      general_condition: breathes(),
      eyes: breathes(),
      respiration: breathes(),
      nose: breathes(),
      temperature: second(),
    },
  },
};
