/**
 * The save of a form with some of the user's settings. They are sent whole, so what others have saved
 * during an interruption must be known first, also when that has only just ended.
 */
import { inject } from '@angular/core';
import { filter, firstValueFrom } from 'rxjs';
import type { Draft } from '../../core/editing/draft';
import { injectSaving, type Saving, type SavingOptions } from '../../core/editing/saving';
import { inTime } from '../../core/in-time';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import type { Settings } from '../../core/store/records';
import { getSettings, setSettings } from './settings-commands';

/** Milliseconds that a save waits for the texts of a language that somebody else has chosen. */
const patience = 2000;

export interface SettingsSavingOptions extends SavingOptions {
  /** Who is to take them: the id of a farm server. */
  server?: () => string | undefined;
}

export function injectSettingsSaving<Form extends object | undefined>(
  draft: Draft<Form>,
  settingsOf: (form: NonNullable<Form>) => Partial<Settings>,
  { server, ...options }: SettingsSavingOptions = {},
): Saving {
  const dataHandler = inject(DataHandler);
  const devices = inject(DevicesService);
  return injectSaving(draft, (form, ask) => ask(setSettings(settingsOf(form), server?.())), {
    ...options,
    async news(ask) {
      if (devices.getStatesAsOf() === undefined) return;
      const messages = dataHandler.getMessage();
      const told = firstValueFrom(messages.pipe(filter(({ state }) => state === 'GET_SETTINGS')));
      if ((await ask(getSettings())).state === 'done') await inTime(told, patience);
    },
  });
}
