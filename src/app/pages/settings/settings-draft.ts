/** The draft of a page that edits the user's own settings, and its save. */
import { computed, inject } from '@angular/core';
import { injectSettingsSaving } from '../../areas/settings/settings-saving';
import { injectDraft, type Draft, type DraftOptions } from '../../core/editing/draft';
import { LoginService } from '../../core/session/login-service';
import type { Saving } from '../../core/editing/saving';
import { DataHandler } from '../../core/store/data-handler';
import type { Settings } from '../../core/store/records';
import { injectPickedLanguage } from './picked-language';

export interface SettingsForm<Form extends Partial<Settings>> {
  readonly draft: Draft<Form | undefined>;
  readonly saving: Saving;
}

/** `part` takes out of the settings what the page edits; all of that is sent, also what it hides. */
export function injectSettingsForm<Form extends Partial<Settings>>(
  part: (settings: Settings) => Form,
  options?: DraftOptions<Form>,
): SettingsForm<Form> {
  const dataHandler = inject(DataHandler);
  const login = inject(LoginService);
  const stored = computed(() => {
    const settings = dataHandler.getSettings();
    return Object.keys(settings).length > 0 ? part(settings) : undefined;
  });
  const entered = injectDraft(stored, { ...options, id: () => login.getFarmId() });
  const language = injectPickedLanguage();
  const draft: typeof entered = {
    ...entered,
    change(part: Partial<Form>) {
      if (part.language) language.pick(part.language);
      entered.change(part);
    },
    saved(part: Partial<Form>) {
      language.keep();
      entered.saved(part);
    },
  };
  return { draft, saving: injectSettingsSaving(draft, (form) => form) };
}
