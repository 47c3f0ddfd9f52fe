import { effect, untracked, type OutputEmitterRef } from '@angular/core';
import type { Saving } from '../../core/editing/saving';

/** Ends a dialog as soon as the server has what was entered there, however late it says so. */
export function endOnceSaved({ outcome }: Saving, ended: OutputEmitterRef<void>): void {
  effect(() => {
    if (outcome()?.state === 'done') untracked(() => ended.emit());
  });
}
