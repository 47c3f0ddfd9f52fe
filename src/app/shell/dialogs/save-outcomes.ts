/** How dialogs tell what came of a command that was to save something. */
import { refusalReason } from '../../controls/state/refusal';
import type { StateKind } from '../../controls/state/state.component';
import type { SavedPart } from '../../core/editing/save-report';
import type { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import type { Answer } from '../../core/transport/ask';

/** From what needs the user to what is well. */
export const outcomes: Record<Answer['state'], { rank: number; kind: StateKind; word: LabelKey }> =
  {
    refused: { rank: 0, kind: 'alarm', word: 'save_refused' },
    timeout: { rank: 1, kind: 'warning', word: 'save_unanswered' },
    aborted: { rank: 2, kind: 'warning', word: 'save_stopped' },
    offline: { rank: 3, kind: 'warning', word: 'save_unsent' },
    done: { rank: 4, kind: 'normal', word: 'saved' },
  };

/** Why it is not saved. What was not sent has a reason only where the page knows it. */
export function reasonOf(
  { answer, why }: Pick<SavedPart, 'answer' | 'why'>,
  converters: Converters,
): string | undefined {
  if (answer.state === 'offline') return why;
  if (answer.state === 'timeout' && answer.isMissing)
    return converters.getLabel('change_not_arrived');
  if (answer.state !== 'refused') return undefined;
  return why || converters.getText(refusalReason(answer.word));
}
