/**
 * The stored settings have a picked language at once; its texts come when the server has it too.
 * Whoever gives his entries up gives it back.
 */
import { inject } from '@angular/core';
import { registerEntries } from '../../core/editing/section-entries';
import { DataHandler } from '../../core/store/data-handler';
import type { Settings } from '../../core/store/records';

export interface PickedLanguage {
  pick(language: string): void;
  /** The server has it. */
  keep(): void;
}

export function injectPickedLanguage(): PickedLanguage {
  const dataHandler = inject(DataHandler);
  let before: { settings: Settings; language?: string } | undefined;
  registerEntries({
    // The server's next word replaces the settings, and with them what was picked.
    hasChanges: () =>
      before?.settings === dataHandler.getSettings() &&
      before.language !== before.settings.language,
    drop() {
      if (before) before.settings.language = before.language;
      before = undefined;
    },
  });
  return {
    pick(language) {
      const settings = dataHandler.getSettings();
      if (before?.settings !== settings) before = { settings, language: settings.language };
      settings.language = language;
    },
    keep: () => (before = undefined),
  };
}
