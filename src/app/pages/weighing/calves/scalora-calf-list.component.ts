import { Component, inject } from '@angular/core';
import { HelpService } from '../../../shell/help/help-service';
import { ScalePageComponent } from '../scale-page.component';
import { WeighingCalfListComponent } from './weighing-calf-list.component';

/** The page of the weighed calves: which scale, or the cloud, and how they grow. */
@Component({
  selector: 'app-scalora-calf-list',
  imports: [ScalePageComponent, WeighingCalfListComponent],
  template: `
    <app-scale-page #page label="NAV_List_active" icon="scalora-calf">
      <app-calf-list [scalora]="page.scalora()" />
    </app-scale-page>
  `,
})
export class ScaloraCalfListComponent {
  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-scalora-calves-list';
  }
}
