import { Component, computed, inject, input, output } from '@angular/core';
import { OvSelectPpComponent } from '../../controls/select/ov-select-pp.component';
import { RadioGroupComponent } from '../../controls/toggle/radio-group.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { SelectItem } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import { labelKey } from '../../core/format/label-keys';
import { flagAddress } from '../../core/format/languages';
import { DataHandler } from '../../core/store/data-handler';
import {
  dateFormats,
  offeredLanguages,
  unitGroups,
  type DisplaySettings,
} from './display-settings';

/** The fields of language, units and date format. The form around them keeps what is chosen. */
@Component({
  selector: 'app-display-settings',
  imports: [LabelPipe, OvSelectPpComponent, RadioGroupComponent],
  templateUrl: './display-settings.component.html',
  styleUrl: './display-settings.component.css',
})
export class DisplaySettingsComponent {
  readonly settings = input.required<DisplaySettings>();
  readonly hidden = input<readonly (keyof DisplaySettings)[]>([]);
  /** Only the field that was chosen. */
  readonly changed = output<DisplaySettings>();

  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);

  protected readonly languages = computed(() =>
    this.hidden().includes('language') ? [] : offeredLanguages(this.dataHandler.getSettings()),
  );
  /** The list names each language in its own words, the closed button in those of the app. */
  protected readonly language = computed((): SelectItem | undefined => {
    const key = this.settings().language;
    if (!key) return undefined;
    return { key, value: this.converters.getLabel(labelKey(key)), img: flagAddress(key) };
  });

  protected readonly units = computed(() => {
    const farm = this.dataHandler.getSettings();
    const units = Object.values(this.dataHandler.getUnits());
    return unitGroups
      .filter(({ name }) => !this.hidden().includes(name))
      .map(({ name, label, context }) => {
        // A farm that does not count in such a unit has none to choose.
        const offers = name === 'weight' || farm[name] ? units : [];
        const options = offers
          .filter((unit) => unit.context === context)
          .map(({ id, einheiten_label }) => ({
            key: id,
            value: this.converters.getLabel(labelKey(einheiten_label)),
          }));
        return { name, options, label: this.converters.getLabel(label) };
      });
  });

  protected readonly formats = computed(() => {
    if (this.hidden().includes('dateformat')) return [];
    // A day that cannot be taken for a month.
    const day = `${new Date().getFullYear()}-12-31`;
    return dateFormats.map(([key, label]) => ({
      key,
      value: this.converters.getLabel(label),
      detail: this.converters.calcIsoDate(key, day),
    }));
  });

  protected choose(name: keyof DisplaySettings, { key }: SelectItem): void {
    this.changed.emit({ [name]: key });
  }
}
