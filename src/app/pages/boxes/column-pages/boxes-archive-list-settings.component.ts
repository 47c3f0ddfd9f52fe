import { Component, inject } from '@angular/core';
import {
  ColumnPagesEditorComponent,
  type PagesToEdit,
} from '../../../widgets/column-pages/column-pages-editor.component';
import { newPage } from '../../../widgets/column-pages/stored-pages';
import { ArchivedBoxListColumns } from '../columns/archived-box-list-columns';

/** The column pages of the archive of boxes. */
@Component({
  selector: 'app-boxes-archive-list-settings',
  imports: [ColumnPagesEditorComponent],
  template: '<app-column-pages-editor [source]="source" />',
})
export class BoxesArchiveListSettingsComponent {
  private readonly columns = inject(ArchivedBoxListColumns);

  protected readonly source: PagesToEdit = {
    setting: 'boxes_archive_settings',
    saveLabel: 'save_archive_list_configuration',
    pages: () => this.columns.getBoxesArchivePages(),
    newPage: () => newPage(['taxi_id', 'box_number']),
    fixed: 2,
    keepsLastPage: false,
    offered: () => this.columns.getBoxArchiveColumnsAsArray(),
    columnOf: (name) => this.columns.getColumn(name),
  };
}
