import { Component, inject } from '@angular/core';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { ColumnPagesEditorComponent } from '../../widgets/column-pages/column-pages-editor.component';
import { injectListPages } from './columns/edited-pages';

/** The column pages of the box list alone, for whoever comes by their address. */
@Component({
  selector: 'app-box-list-settings-page',
  imports: [ColumnPagesEditorComponent, PageComponent],
  template: `
    <app-page label="boxes_list_configuration" icon="bars">
      <app-column-pages-editor [source]="pages" />
    </app-page>
  `,
})
export class BoxListSettingsPageComponent {
  protected readonly pages = injectListPages();

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-boxes-list-configuration';
  }
}
