/** What an answer can do, in the order in which it is offered, and how that is called. */
import { SopActionType } from '../../../../areas/instructions/sop-records';
import type { LabelKey } from '../../../../core/format/label-keys';

interface Words {
  readonly label: LabelKey;
  readonly detail: LabelKey;
}

export const actionWords: Readonly<Record<SopActionType, Words>> = {
  [SopActionType.append]: { label: 'append', detail: 'append_detail' },
  [SopActionType.repeat]: { label: 'repeat', detail: 'repeat_detail' },
  [SopActionType.exclude]: { label: 'exclude', detail: 'exclude_detail' },
  [SopActionType.continue]: { label: 'continue', detail: 'continue_detail' },
};
