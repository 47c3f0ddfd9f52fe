import type { LabelText } from '../../core/format/label-keys';
import { demoWord } from '../../core/transport/ask';

const withoutReason: LabelText = 'refused_without_reason';

/** What machines say of everything that they do not like. */
const reasons = new Map<string, LabelText>([
  ['', withoutReason],
  ['ERROR', withoutReason],
  ['FAILED', withoutReason],
  // It has agreed, and what it sent makes no sense.
  ['SUCCESS', withoutReason],
  ['OK', withoutReason],
  ['DENIED', 'refused_without_right'],
  [demoWord, 'demo_saves_nothing'],
  ['404', '4xx_http_error'],
  ['503', '5xx_http_error'],
]);

/** Why a machine refused something, from the word with which it did. */
export function refusalReason(word: string): LabelText {
  return reasons.get(word) ?? ['refused_with_word', word];
}
