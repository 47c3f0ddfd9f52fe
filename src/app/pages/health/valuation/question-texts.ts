/** The names of questions and their answers. */
import { labelKey, type LabelKey } from '../../../core/format/label-keys';
import { answerText, type TextSource } from '../../../areas/health/answer-text';
import type { OptionKey } from '../../../areas/health/valuation-records';
import type { WalkQuestion } from './walk';

type Named = Pick<WalkQuestion, 'simple_path'>;

export const questionLabel = ({ simple_path }: Named): LabelKey =>
  labelKey(`healthscorer_${simple_path.replaceAll('@', '_')}`);

export const answerOf = (converters: TextSource, question: Named, answer: OptionKey): string =>
  answerText(converters, labelKey(`${questionLabel(question)}_${answer}`));
