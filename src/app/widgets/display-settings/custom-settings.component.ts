import { Component, computed, input, linkedSignal, output, untracked } from '@angular/core';
import type { Settings } from '../../core/store/records';
import { isSet } from '../../core/values';
import { unitGroups, type DisplaySettings } from './display-settings';
import { DisplaySettingsComponent } from './display-settings.component';

/** How the farm server is to write an output: an exported file, or data for another program. */
export type CustomSettings = DisplaySettings & Pick<Settings, 'lom'>;

const names = ['language', ...unitGroups.map(({ name }) => name), 'dateformat'] as const;

export type InitialSettings = CustomSettings & {
  readonly [Name in (typeof names)[number] as `hide_${Name}`]?: boolean;
};

/**
 * Edits the language, units and date format of an output. It keeps and sends nothing: each choice
 * goes to its page as the whole record. Fields that the page hides come back as they were.
 */
@Component({
  selector: 'app-custom-settings',
  imports: [DisplaySettingsComponent],
  template: `
    <app-display-settings
      [settings]="choice()"
      [hidden]="hidden()"
      (changed)="saveSettings($event)"
    />
  `,
})
export class CustomSettingsComponent {
  /** Read once: whoever wants to show others makes the editor anew. */
  readonly initial_settings = input<InitialSettings>({});
  readonly settings_changed = output<CustomSettings>();

  protected readonly hidden = computed(() =>
    names.filter((name) => isSet(this.initial_settings()[`hide_${name}`])),
  );
  protected readonly choice = linkedSignal((): CustomSettings => {
    const given = untracked(this.initial_settings);
    const { weight, smallweight, volume, smallvolume, temp, speed, dateformat } = given;
    const units = { weight, smallweight, volume, smallvolume, temp, speed };
    return { language: given.language ?? 'en', ...units, dateformat, lom: given.lom ?? {} };
  });

  protected saveSettings(change: DisplaySettings): void {
    this.choice.update((choice) => ({ ...choice, ...change }));
    this.settings_changed.emit(this.choice());
  }
}
