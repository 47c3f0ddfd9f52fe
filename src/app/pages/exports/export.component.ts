import { Component, computed, inject } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { LabelPipe } from '../../core/format/label.pipe';
import { isVersion, noLimit } from '../../core/store/device-versions';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { feeders } from '../../widgets/machines/machine-kinds';
import { ExportFormComponent } from './export-form.component';
import { ExportRunComponent } from './export-run.component';

/** Files of what a feeder knows about its calves and its days. */
@Component({
  selector: 'app-export',
  imports: [
    ExportFormComponent,
    ExportRunComponent,
    IconComponent,
    LabelPipe,
    MachineChoiceComponent,
    PageComponent,
  ],
  templateUrl: './export.component.html',
})
export class ExportComponent {
  protected readonly machines = injectMachines(feeders, { begins: 'online', keepsEntries: true });
  /** Since 1.5.0 feeders of the first family give their data away. */
  protected readonly isTooOld = computed(() => {
    const feeder = this.machines.connected();
    return feeder && !feeder.vorda_api && !isVersion(feeder.packet_version, 1_005_000, noLimit);
  });
  protected readonly device = computed(() => {
    const feeder = this.machines.connected();
    if (!feeder || this.isTooOld()) return undefined;
    const { velmora, api, vorda_api, vorda_feeder } = feeder;
    return { velmora, api, feeder: feeder.feeder, vorda_api, vorda_feeder };
  });
  protected readonly name = computed(() => `feeder${this.machines.machine()?.KRV_number ?? ''}_`);

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-drovik-export';
  }
}
