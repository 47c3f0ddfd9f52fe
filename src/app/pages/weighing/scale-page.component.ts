import { Component, computed, input } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import type { PageIconName } from '../../shell/frame/page-icons';
import { PageComponent } from '../../shell/frame/page.component';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { scales } from '../../widgets/machines/machine-kinds';
import type { Scale } from './told-by-scale';

/** A page with one table about a scale, or the cloud: above it one chooses which. */
@Component({
  selector: 'app-scale-page',
  imports: [MachineChoiceComponent, PageComponent],
  template: `
    <app-page
      [label]="label()"
      [icon]="icon()"
      [fills]="true"
      [filterButton]="true"
      [infoButton]="true"
    >
      <app-machine-choice [of]="choice" />
      <div class="table"><ng-content /></div>
    </app-page>
  `,
  styles: `
    .table {
      display: grid;
      grid-template-rows: minmax(0, 1fr);
      flex: 1;
      min-height: 0;
    }
  `,
})
export class ScalePageComponent {
  readonly label = input.required<LabelKey>();
  readonly icon = input.required<PageIconName>();

  protected readonly choice = injectMachines(scales);
  readonly scalora = computed<Scale>(() => this.choice.machine() ?? { device_mac: 'CLOUD' });
}
