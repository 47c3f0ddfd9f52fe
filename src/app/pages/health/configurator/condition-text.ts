import { signsOf } from '../../../areas/health/findings';
import type { TextSource } from '../../../areas/health/answer-text';
import { answerOf, questionLabel } from '../valuation/question-texts';

/** "Temperature: > 39.5 °C" for "measure_temperature = 2". */
export const conditionText = (converters: TextSource, condition: string): string =>
  signsOf(condition)
    .map(({ question, answers }) => {
      const asked = { simple_path: `level_2@${question}` };
      const texts = answers.map((answer) => answerOf(converters, asked, answer));
      return `${converters.getLabel(questionLabel(asked))}: ${texts.join(' / ')}`;
    })
    .join('; ');
