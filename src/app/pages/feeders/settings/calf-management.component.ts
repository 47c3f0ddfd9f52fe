import { faGear, faStairs, faSuitcaseMedical } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject } from '@angular/core';
import { FoldComponent } from '../../../controls/fold/fold.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { DevicesService } from '../../../core/store/devices-service';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../../widgets/machines/machine-choice';
import { vordaFeeders } from '../../../widgets/machines/machine-kinds';
import { machinePictures } from '../../../widgets/machines/machine-pictures';
import { ConfigPanelComponent } from './config-panel.component';
import { amountAlert, behaviorAlert, calfManagement } from './config-panels';
import { PenSettingsComponent } from './pen-settings.component';

/** The settings of the Vorda feeders, one feeder at a time: pens, alarms and calf management. */
@Component({
  selector: 'app-calf-management',
  imports: [
    ConfigPanelComponent,
    FoldComponent,
    IconComponent,
    LabelPipe,
    MachineChoiceComponent,
    PageComponent,
    PenSettingsComponent,
  ],
  template: `
    <app-page label="ur_feeder_settings" icon="presentation">
      <app-machine-choice [of]="machines" />
      @if (devices.hasDvxDevices()) {
        <p class="note"><app-icon name="info" />{{ 'only_vorda_settings' | label }}</p>
      }
      <!-- A feeder that falls silent for a moment takes away nobody's entries. -->
      @if (mayManage() && machines.machine(); as feeder) {
        <app-fold
          group="feeder-settings"
          [hidden]="!machines.connected()"
          [heading]="'pen_stall_assign' | label"
          [icon]="feederPicture"
        >
          <ng-template><app-pen-settings [selected_feeder]="feeder" /></ng-template>
        </app-fold>
        @for (section of sections; track section.label) {
          <app-fold
            group="feeder-settings"
            [hidden]="!machines.connected()"
            [heading]="section.label | label"
            [icon]="section.icon"
          >
            <ng-template>
              <app-config-panel [selected_feeder]="feeder" [panel]="section.panel" />
            </ng-template>
          </app-fold>
        }
      }
    </app-page>
  `,
})
export class CalfManagementComponent {
  protected readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);

  protected readonly machines = injectMachines(vordaFeeders, { showsOne: true });
  protected readonly mayManage = computed(() =>
    this.permissions.getUserAccess('manage', 'feeder', 'feeder_config'),
  );
  protected readonly feederPicture = machinePictures.feeder;
  protected readonly sections = [
    { label: 'NAV_alarm_amount', icon: faSuitcaseMedical, panel: amountAlert },
    { label: 'NAV_alarm_add', icon: faStairs, panel: behaviorAlert },
    { label: 'config', icon: faGear, panel: calfManagement },
  ] as const;

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-vorda-feeder-settings';
  }
}
