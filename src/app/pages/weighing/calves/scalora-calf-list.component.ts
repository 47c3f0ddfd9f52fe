import { Component, computed, inject } from '@angular/core';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../../widgets/machines/machine-choice';
import { scales } from '../../../widgets/machines/machine-kinds';
import { WeighingCalfListComponent } from './weighing-calf-list.component';

/** The page of the weighed calves: which scale, or the cloud, and how they grow. */
@Component({
  selector: 'app-scalora-calf-list',
  imports: [MachineChoiceComponent, PageComponent, WeighingCalfListComponent],
  template: `
    <app-page
      label="NAV_List_active"
      icon="scalora-calf"
      [fills]="true"
      [filterButton]="true"
      [infoButton]="true"
    >
      <div class="content">
        <app-machine-choice [of]="scale" />
        <app-calf-list [scalora]="scalora()" />
      </div>
    </app-page>
  `,
  styles: `
    .content {
      display: flex;
      flex-direction: column;
      gap: var(--space-8);
      height: 100%;
    }
    app-calf-list {
      flex: 1;
    }
  `,
})
export class ScaloraCalfListComponent {
  protected readonly scale = injectMachines(scales);
  protected readonly scalora = computed(() => this.scale.machine() ?? { device_mac: 'CLOUD' });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-scalora-calves-list';
  }
}
