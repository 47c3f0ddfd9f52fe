/** What the answers of a health check mean: the rules by which signs make a finding. */
import type { LabelKey } from '../../core/format/label-keys';
import { getValueFromOption } from './points';
import type { DiseaseRule, HealthCheckQuestionnaire, OptionKey } from './valuation-records';

interface Finding extends DiseaseRule {
  /** The signs that must be there. The farm server keeps the actions of each finding under this text. */
  condition: string;
}

const finding = (condition: string, simple_label: LabelKey, ext_label: LabelKey): Finding => ({
  condition,
  simple_label,
  ext_label,
});

export const findings: readonly Finding[] = [
  finding('general_condition = 2', 'general_condition_bad', 'noticeable_general_condition'),
  finding('general_condition = 3', 'general_condition_bad', 'bad_general_condition'),
  finding('drinking = 3', 'general_condition_bad', 'bad_drinking'),
  finding(
    'measure_temperature = 1, navel = 2',
    'umbilical_inflammation',
    'umbilical_inflammation_temperature_normal',
  ),
  finding(
    'measure_temperature = 2, navel = 2|3',
    'umbilical_inflammation',
    'umbilical_inflammation_temperature_high',
  ),
  finding('measure_temperature = 3, navel = 2|3', 'navel_noticeable', 'navel_noticeable'),
  finding('measure_temperature = 3', 'temperature_low', 'temperature_low'),
  finding('measure_temperature = 2', 'temperature_high', 'temperature_high'),
  finding('excrement = 2', 'diarrhea', 'diarrhea_light'),
  finding('dehydration = 2|3, excrement = 2|3', 'diarrhea', 'diarrhea_strong_with_dehydration'),
  finding(
    'respiration = 2, eyes = 2, measure_temperature = 1, nose = 2',
    'respiratory_disease',
    'light_respiratory_disease_with_temperature_normal',
  ),
  finding(
    'respiration = 2, eyes = 2, measure_temperature = 2, nose = 2',
    'respiratory_disease',
    'light_respiratory_disease_with_temperature_high',
  ),
  finding(
    'general_condition = 2|3, respiration = 3, eyes = 3, measure_temperature = 2, nose = 3',
    'respiratory_disease',
    'severe_respiratory_disease_with_temperature_high',
  ),
];

/** The rules as the farm has them, by their conditions. */
export type DiseaseRules = ReadonlyMap<string, DiseaseRule>;

/** `actions` are the farm's, by condition; a finding without a list has none to change. */
export function rulesWith(actions: ReadonlyMap<string, readonly string[]>): DiseaseRules {
  return new Map(
    findings.map(({ condition, ...labels }) => {
      const chosen = actions.get(condition);
      return [condition, { ...labels, ...(chosen && { do: [...chosen] }) }];
    }),
  );
}

/** Where the second level asks for each sign. The worst answer counts. */
const signs: Readonly<Record<string, readonly (readonly [group: string, question: string])[]>> = {
  general_condition: [
    ['general_condition', 'general_condition'],
    ['excrement', 'general_condition'],
    ['respiration', 'general_condition'],
  ],
  measure_temperature: [
    ['general_condition', 'temperature'],
    ['excrement', 'temperature'],
    ['respiration', 'temperature'],
  ],
  drinking: [['general_condition', 'drinking']],
  navel: [['general_condition', 'navel']],
  excrement: [['excrement', 'excrement']],
  dehydration: [['excrement', 'dehydration']],
  respiration: [['respiration', 'respiration']],
  eyes: [['respiration', 'eyes']],
  nose: [['respiration', 'nose']],
};

function signOf({ level_2 }: HealthCheckQuestionnaire, name: string): number {
  const answers = signs[name] ?? [];
  return Math.max(
    0,
    ...answers.map(([group, question]) => getValueFromOption(level_2[group]?.[question])),
  );
}

interface Sign {
  name: string;
  /** What is asked about it. */
  question: string;
  /** Each of these will do. */
  answers: OptionKey[];
}

/** "measure_temperature = 1, navel = 2|3" needs two signs. */
export const signsOf = (condition: string): Sign[] =>
  condition.split(',').map((part) => {
    const [name = '', answers = ''] = part.split('=').map((text) => text.trim());
    const question = signs[name]?.[0]?.[1] ?? name;
    return { name, question, answers: answers.split('|') as OptionKey[] };
  });

/** The rules that the answers meet, in their order; several may be met at once. */
export function getDisease(
  valuation: HealthCheckQuestionnaire,
  rules: DiseaseRules = rulesWith(new Map()),
): DiseaseRule[] {
  const isThere = ({ name, answers }: Sign) =>
    answers.map(Number).includes(signOf(valuation, name));
  return [...rules]
    .filter(([condition]) => signsOf(condition).every(isThere))
    .map(([, rule]) => rule);
}
