import type { SopComponent, SopStep } from '../../../../areas/instructions/sop-records';

/** What has a title or a text that may have been written before. */
export type Completed = SopStep | SopComponent;
