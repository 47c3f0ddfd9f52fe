import { inject } from '@angular/core';
import { CanDeactiveService } from '../core/app/can-deactive-service';
import { registerEntries } from '../core/app/section-entries';

/**
 * Registers what a screen has not saved yet, where it has no draft. Gives the question for the
 * screen's own ways out; it settles with true to go on.
 */
export function guardChanges(hasChanges: () => boolean): () => Promise<boolean> {
  const leaving = inject(CanDeactiveService);
  const draft = { hasChanges, drop: () => undefined };
  registerEntries(draft);
  return () => leaving.mayDrop([draft]);
}
