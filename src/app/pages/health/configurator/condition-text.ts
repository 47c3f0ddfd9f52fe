import { signsOf } from '../../../areas/health/findings';
import type { Converters } from '../../../core/format/converters';
import { answerLabel, questionLabel } from '../valuation/question-texts';

/** "Temperature: > 39.5 °C" for "measure_temperature = 2". */
export const conditionText = (
  converters: Pick<Converters, 'getLabel'>,
  condition: string,
): string =>
  signsOf(condition)
    .map(({ question, answers }) => {
      const asked = { simple_path: `level_2@${question}` };
      const texts = answers.map((answer) => converters.getLabel(answerLabel(asked, answer)));
      return `${converters.getLabel(questionLabel(asked))}: ${texts.join(' / ')}`;
    })
    .join('; ');
