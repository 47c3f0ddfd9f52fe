import { Component, inject, input, output } from '@angular/core';
import { OvCheckboxComponent } from '../../controls/toggle/ov-checkbox.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import type { Settings } from '../../core/store/records';
import type { DisplaySettings } from '../../widgets/display-settings/display-settings';
import { DisplaySettingsComponent } from '../../widgets/display-settings/display-settings.component';

export type PanelSettings = DisplaySettings & Pick<Settings, 'fix_notch'>;

/** How the app itself shows the farm: language, units, date format, and on iPhones the notch. */
@Component({
  selector: 'app-display-panel',
  imports: [DisplaySettingsComponent, LabelPipe, OvCheckboxComponent],
  template: `
    <app-display-settings [settings]="settings()" (changed)="changed.emit($event)" />
    @if (isIphone) {
      <strong>{{ 'NAV_UI' | label }}</strong>
      <app-ov-checkbox
        label="no_notch"
        [state]="settings().fix_notch"
        (output)="changed.emit({ fix_notch: $event.state })"
      />
      <small>{{ 'no_notch_info' | label }}</small>
    }
  `,
  styles: `
    strong,
    small {
      display: block;
    }

    strong {
      margin-top: var(--space-16);
    }
  `,
})
export class DisplayPanelComponent {
  readonly settings = input.required<PanelSettings>();
  /** Only the field that was chosen. */
  readonly changed = output<PanelSettings>();

  protected readonly isIphone = inject(Config).is_iphone;
}
