import { effect, inject } from '@angular/core';
import { CanDeactiveService } from '../core/app/can-deactive-service';
import { Config } from '../core/app/config';
import { answerOf } from '../core/app/dialogs';
import type { LabelKey } from '../core/format/label-keys';

/**
 * Registers what a screen has not saved yet: whoever turns to another view, page or farm is asked
 * first. Gives the same question for the screen's own ways out; it settles with true to go on.
 */
export function guardChanges(
  hasChanges: () => boolean,
  content: LabelKey = 'unsaved_changes',
): () => Promise<boolean> {
  const config = inject(Config);
  const leaving = inject(CanDeactiveService);
  const mayDiscard = async () => {
    const discard = await answerOf(config, {
      type: 'text_dialog',
      header: 'caution',
      content,
      cancel_button: 'cancel',
      ok_button: 'discard_changes',
      destroys: true,
    });
    return discard !== undefined;
  };
  effect((onCleanup) => {
    // A screen without changes must not hide those of another that it lies over.
    if (!hasChanges()) return;
    leaving.setChange(true, mayDiscard);
    onCleanup(() => leaving.setChange(false));
  });
  return mayDiscard;
}
