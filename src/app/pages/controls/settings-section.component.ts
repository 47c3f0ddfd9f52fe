import { Component } from '@angular/core';
import { getApiConfig, setApiConfig } from '../../areas/feeders/feeder-commands';
import { SaveComponent } from '../../controls/settings/save.component';
import type { Conversion, SettingField } from '../../controls/settings/setting-field';
import { SettingFieldsComponent } from '../../controls/settings/setting-fields.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { injectDraft } from '../../core/editing/draft';
import { FieldFaults } from '../../core/editing/field-faults';
import { injectSaving } from '../../core/editing/saving';
import { injectAsked } from '../../core/transport/asked';
import { numberOf, type UnknownRecord } from '../../core/values';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { vordaFeeders } from '../../widgets/machines/machine-kinds';

/** The feeder counts in millilitres. */
const litres: Conversion = {
  shown: (stored) => (numberOf(stored) ?? 0) / 1000,
  stored: (typed) => Math.round(typed * 1000),
};

const fields: readonly SettingField<UnknownRecord>[] = [
  {
    name: 'api_config_alarm_speed_enabled',
    label: 'consumption_speed',
    kind: 'switch',
    beside: [
      {
        name: 'api_config_alarm_speed',
        label: 'consumption_speed',
        kind: 'integer',
        min: 10,
        max: 100,
        unit: 'percent',
      },
    ],
  },
  {
    name: 'api_config_alarm_amount_adlib',
    label: 'amount',
    kind: 'float',
    min: 4,
    max: 20,
    digits: 1,
    measure: litres,
  },
  { name: 'api_config_show_iso', label: 'calfnr', kind: 'tick' },
];

/** A panel of settings whose fields are data, with the settings of the farm's own feeder. */
@Component({
  selector: 'app-settings-section',
  imports: [NoAnswerComponent, SaveComponent, SettingFieldsComponent],
  template: `
    <h2>Settings</h2>
    <app-no-answer [to]="config" />
    <app-setting-fields [fields]="fields" [draft]="draft" />
    <app-save [saving]="saving" />
  `,
  providers: [FieldFaults],
})
export class SettingsSectionComponent {
  protected readonly fields = fields;
  private readonly feeder = injectMachines(vordaFeeders);
  protected readonly config = injectAsked(() => {
    const feeder = this.feeder.connected();
    return feeder && getApiConfig(feeder);
  });
  protected readonly draft = injectDraft(this.config.data, {
    id: () => this.feeder.machine()?.feeder_mac,
  });
  protected readonly saving = injectSaving(
    this.draft,
    async (settings, ask) => {
      const feeder = this.feeder.machine();
      if (!feeder) return;
      for (const name of Object.keys(settings).filter((name) => name.includes('alarm'))) {
        await ask(setApiConfig(feeder, name.replace('api_config_', ''), Number(settings[name])));
      }
      this.config.again();
    },
    { onlyChanges: true, of: () => this.feeder.machine()?.feeder_mac },
  );
}
