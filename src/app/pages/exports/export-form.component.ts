import { faSliders } from '@fortawesome/free-solid-svg-icons';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import type { ExportSettings } from '../../areas/exports/export-commands';
import { injectSettingsSaving } from '../../areas/settings/settings-saving';
import { FoldComponent } from '../../controls/fold/fold.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../controls/input/input-two-way-databinding.component';
import {
  OvDatepickerComponent,
  type DateSelection,
} from '../../controls/pickers/ov-datepicker.component';
import { OvSelectPpComponent } from '../../controls/select/ov-select-pp.component';
import { SaveComponent } from '../../controls/settings/save.component';
import { Config } from '../../core/app/config';
import { injectDraft } from '../../core/editing/draft';
import { FieldFaults } from '../../core/editing/field-faults';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { DataHandler } from '../../core/store/data-handler';
import { isRecord, isSet } from '../../core/values';
import { unitGroups, type DisplaySettings } from '../../widgets/display-settings/display-settings';
import { injectDisplayWords } from '../../widgets/display-settings/display-words';
import { DisplaySettingsComponent } from '../../widgets/display-settings/display-settings.component';

const beginning: ExportSettings = {
  language: 'en',
  weight: 1,
  smallweight: 15,
  volume: 9,
  smallvolume: 24,
  temp: 13,
  speed: 20,
  dateformat: 'd.m.y',
  export_csv_separator: ';',
  export_decimal_separator: ',',
  export_type: 'XLSX',
};

const displayNames = ['language', 'dateformat', ...unitGroups.map(({ name }) => name)] as const;

const daySeconds = 86_400;

interface Days {
  start: number;
  end: number;
}

/**
 * What is common to all exports of a page: the days, how the file is written, and why there can be none
 * now. Each `<app-export-run>` takes it from here, saved or not.
 */
@Component({
  selector: 'app-export-form',
  imports: [
    DisplaySettingsComponent,
    FoldComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    NgTemplateOutlet,
    OvDatepickerComponent,
    OvSelectPpComponent,
    SaveComponent,
  ],
  templateUrl: './export-form.component.html',
  styleUrl: './export-form.component.css',
  providers: [FieldFaults],
})
export class ExportFormComponent {
  /** Under which name the server keeps the settings. */
  readonly stored = input.required<'drovik_export_settings' | 'scalora_export_settings'>();
  /** Units that the file does not need. */
  readonly hidden = input<readonly (keyof DisplaySettings)[]>([]);
  /** The id of the farm server that makes the files, where the user has chosen one. */
  readonly server = input<string>();
  /** Why the server cannot be asked, in words. */
  readonly silent = input<string>();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);

  private readonly displayWords = injectDisplayWords();
  protected readonly draft = injectDraft(
    () => {
      // Kept whole, also what only the server understands.
      const farm = this.dataHandler.getSettings();
      const known = farm[this.stored()];
      if (isRecord(known)) return known as unknown as ExportSettings;
      // The first file speaks as the app does.
      const shown = displayNames.filter((name) => isSet(farm[name]));
      const own = Object.fromEntries(shown.map((name) => [name, farm[name]]));
      const settings: ExportSettings = { ...beginning, ...own };
      for (const name of this.hidden()) delete settings[name];
      return settings;
    },
    {
      tell: (settings) => [
        ['export_format', settings.export_type],
        ['csv_separator', settings.export_csv_separator],
        ['numberformat', settings.export_decimal_separator],
        ...this.displayWords(settings),
      ],
    },
  );
  protected readonly saving = injectSettingsSaving(
    this.draft,
    (settings) => ({ [this.stored()]: settings }),
    { onlyChanges: true, server: this.server },
  );

  readonly settings = computed(() => this.draft.value());
  private readonly picked = signal<Days | undefined>(undefined);
  /** Days of the farm, as this device writes them. Until somebody picks others: the last ones. */
  protected readonly days = computed((): Days => {
    const { farmClock } = this.converters;
    const now = this.config.minute();
    return this.picked() ?? { start: farmClock.at(now - 90 * daySeconds), end: farmClock.at(now) };
  });
  readonly range = computed(() => ({
    timestamp_start: this.converters.farmClock.when(this.days().start),
    timestamp_end: this.converters.farmClock.when(this.days().end),
  }));

  protected readonly sliders = faSliders;
  protected readonly String = String;
  protected readonly isSame = computed(() => {
    const { export_type, export_csv_separator, export_decimal_separator } = this.settings();
    return export_type === 'CSV' && export_csv_separator === export_decimal_separator;
  });
  protected readonly isOpen = signal(false);
  /** Why nothing can be started or stopped, in words. */
  readonly blocked = computed(() =>
    isSet(this.config.is_demo_version())
      ? this.converters.getLabel('demo_saves_nothing')
      : this.silent(),
  );
  readonly canStart = computed(() => this.blocked() === undefined && !this.isSame());

  protected readonly formats = computed(() => [
    { key: 'XLSX', value: this.converters.getLabel('excel_export') },
    { key: 'CSV', value: this.converters.getLabel('csv_export') },
  ]);
  protected readonly marks = [
    { key: ',', value: ',' },
    { key: '.', value: '.' },
  ];

  protected setStartDate({ timestamp = this.days().start }: DateSelection): void {
    const { end } = this.days();
    this.picked.set({ start: Math.min(timestamp, end), end });
  }

  protected setEndDate({ timestamp = this.days().end }: DateSelection): void {
    const { start } = this.days();
    this.picked.set({ start, end: Math.max(timestamp, start) });
  }

  protected setFormat(key: string | number): void {
    this.draft.change({ export_type: key === 'CSV' ? 'CSV' : 'XLSX' });
  }
}
