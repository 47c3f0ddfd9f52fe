import { Component, inject } from '@angular/core';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { BoxesListSettingsComponent } from './boxes-list-settings.component';

/** The column pages of the box list alone, for whoever comes by their address. */
@Component({
  selector: 'app-box-list-settings-page',
  imports: [BoxesListSettingsComponent, PageComponent],
  template: `
    <app-page label="boxes_list_configuration" icon="bars"><app-boxes-list-settings /></app-page>
  `,
})
export class BoxListSettingsPageComponent {
  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-boxes-list-configuration';
  }
}
