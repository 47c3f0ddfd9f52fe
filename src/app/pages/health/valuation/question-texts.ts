/** The names of questions and their answers. */
import { labelKey, type LabelKey } from '../../../core/format/label-keys';
import type { OptionKey } from '../../../areas/health/valuation-records';
import type { WalkQuestion } from './walk';

export const questionLabel = ({ simple_path }: WalkQuestion): LabelKey =>
  labelKey(`healthscorer_${simple_path.replaceAll('@', '_')}`);

export const answerLabel = (question: WalkQuestion, answer: OptionKey): LabelKey =>
  labelKey(`${questionLabel(question)}_${answer}`);
