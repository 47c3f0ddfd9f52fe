/** What an answer can do, in the order in which it is offered, and how that is called. */
import { SopActionType } from '../../../../areas/instructions/sop-records';
import type { LabelKey } from '../../../../core/format/label-keys';
import type { End } from './targets';

export const actionLabels: Readonly<Record<SopActionType, LabelKey>> = {
  [SopActionType.append]: 'append',
  [SopActionType.repeat]: 'repeat',
  [SopActionType.exclude]: 'exclude',
  [SopActionType.continue]: 'continue',
};

export const actionDetails: Readonly<Record<SopActionType, LabelKey>> = {
  [SopActionType.append]: 'append_detail',
  [SopActionType.repeat]: 'repeat_detail',
  [SopActionType.exclude]: 'exclude_detail',
  [SopActionType.continue]: 'continue_detail',
};

/** Which ends of its stretch the author chooses. */
export const actionEnds: Readonly<Record<SopActionType, readonly End[]>> = {
  [SopActionType.append]: ['from', 'to'],
  [SopActionType.repeat]: ['from'],
  [SopActionType.exclude]: ['to'],
  [SopActionType.continue]: [],
};
