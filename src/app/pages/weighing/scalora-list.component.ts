import { Component, inject } from '@angular/core';
import { HelpService } from '../../shell/help/help-service';
import { ScalePageComponent } from './scale-page.component';
import { WeightsTableComponent } from './weights-table.component';

/** The page of the weighings: which scale, or the cloud, and what was weighed there. */
@Component({
  selector: 'app-scalora-list',
  imports: [ScalePageComponent, WeightsTableComponent],
  template: `
    <app-scale-page #page label="NAV_List" icon="scalora-weight">
      <app-weights-table [scalora]="page.scalora()" />
    </app-scale-page>
  `,
})
export class ScaloraListComponent {
  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-scalora-weighing-list';
  }
}
