import { Component, inject } from '@angular/core';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { HelpIframeComponent } from './help-iframe.component';

/** The manual of the Drovik feeders. */
@Component({
  selector: 'app-help-calf-list',
  imports: [HelpIframeComponent, PageComponent],
  template: `
    <app-page label="page_manual" icon="book" [standsAlone]="true" [fills]="true">
      <app-help-iframe [product_id]="7" />
    </app-page>
  `,
})
export class HelpCalfListComponent {
  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-drovik-help';
  }
}
