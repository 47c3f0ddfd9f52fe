/*
 * Supplies the shared column page editor with the pages, columns and setting of the calf list.
 * source is built once, but its functions ask CalfListService at each call and so give the present
 * state.
 */
import { Component, inject } from '@angular/core';
import { CalfListService } from '../columns/calf-list-service';
import { newPage } from '../../../widgets/column-pages/stored-pages';
import {
  ColumnPagesEditorComponent,
  type PagesToEdit,
} from '../../../widgets/column-pages/column-pages-editor.component';

/** The column pages of the calf list. The last one shows the visits of the last days. */
@Component({
  selector: 'app-calf-list-settings',
  imports: [ColumnPagesEditorComponent],
  template: '<app-column-pages-editor [source]="source" />',
})
export class CalfListSettingsComponent {
  private readonly columns = inject(CalfListService);

  /**
   * keepsLastPage is true because the page of visits is no list of columns to be arranged.
   */
  protected readonly source: PagesToEdit = {
    setting: 'calves_list_settings',
    saveLabel: 'save_calf_list_config',
    pages: () => this.columns.getCalvesListPages(),
    newPage: () => newPage(['CALF_number', 'KRV_number'], { active: true }),
    fixed: 1,
    keepsLastPage: true,
    offered: () => this.columns.getCalfListColumsAsArray(),
    columnOf: (name) => this.columns.getColumn(name),
  };
}
