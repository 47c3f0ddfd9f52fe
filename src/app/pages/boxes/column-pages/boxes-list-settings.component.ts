import { Component, inject } from '@angular/core';
import {
  ColumnPagesEditorComponent,
  type PagesToEdit,
} from '../../../widgets/column-pages/column-pages-editor.component';
import { newPage } from '../../../widgets/column-pages/stored-pages';
import { BoxListColumns } from '../columns/box-list-columns';

/** The column pages of the box list. */
@Component({
  selector: 'app-boxes-list-settings',
  imports: [ColumnPagesEditorComponent],
  template: '<app-column-pages-editor [source]="source" />',
})
export class BoxesListSettingsComponent {
  private readonly columns = inject(BoxListColumns);

  protected readonly source: PagesToEdit = {
    setting: 'boxes_list_settings',
    saveLabel: 'save_boxes_list_config',
    pages: () => this.columns.getBoxesListPages(),
    newPage: () => newPage(['taxi_id', 'box_number']),
    fixed: 2,
    keepsLastPage: false,
    offered: () => this.columns.getBoxListColumnsAsArray(),
    columnOf: (name) => this.columns.getColumn(name),
  };
}
