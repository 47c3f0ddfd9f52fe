import type { Saving } from '../../core/editing/saving';

/**
 * A server that changes its own network may be gone before it could answer. What leads back to it stays
 * in view until it has.
 */
export const mayBeGone = ({ isSaving, outcome }: Saving): boolean =>
  isSaving() || ['timeout', 'offline'].includes(outcome()?.state ?? '');
