/** The names of questions and their answers. */
import { labelKey, type LabelKey } from '../../../core/format/label-keys';
import type { OptionKey } from '../../../areas/health/valuation-records';
import type { WalkQuestion } from './walk';

type Named = Pick<WalkQuestion, 'simple_path'>;

export const questionLabel = ({ simple_path }: Named): LabelKey =>
  labelKey(`healthscorer_${simple_path.replaceAll('@', '_')}`);

export const answerLabel = (question: Named, answer: OptionKey): LabelKey =>
  labelKey(`${questionLabel(question)}_${answer}`);
