import { Component, computed, inject } from '@angular/core';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { scales } from '../../widgets/machines/machine-kinds';
import { WeightsTableComponent } from './weights-table.component';

/** The page of the weighings: which scale, or the cloud, and what was weighed there. */
@Component({
  selector: 'app-scalora-list',
  imports: [MachineChoiceComponent, PageComponent, WeightsTableComponent],
  template: `
    <app-page
      label="NAV_List"
      icon="scalora-weight"
      [fills]="true"
      [filterButton]="true"
      [infoButton]="true"
    >
      <div class="content">
        <app-machine-choice [of]="scale" />
        <app-weights-table [scalora]="scalora()" />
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
    app-weights-table {
      flex: 1;
    }
  `,
})
export class ScaloraListComponent {
  protected readonly scale = injectMachines(scales);
  protected readonly scalora = computed(() => this.scale.machine() ?? { device_mac: 'CLOUD' });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-scalora-weighing-list';
  }
}
