/*
 * Supplies the shared column page editor with what belongs to the archive: the setting to save
 * under, the label, the columns on offer and the start of a new page. It has no logic of its own;
 * the functions in source turn to CalfArchiveService whenever the editor calls them.
 */
import { Component, inject } from '@angular/core';
import { CalfArchiveService } from '../archive/calf-archive-service';
import { newPage } from '../../../widgets/column-pages/stored-pages';
import {
  ColumnPagesEditorComponent,
  type PagesToEdit,
} from '../../../widgets/column-pages/column-pages-editor.component';

/**
 * Handed to newPage in this order, so a new page does not begin empty.
 */
const firstColumns = ['CALF_number', 'feeder', 'time_attach', 'time_detach', 'percentage_amount'];

/** The column pages of the archive. */
@Component({
  selector: 'app-calf-archive-list-settings',
  imports: [ColumnPagesEditorComponent],
  template: '<app-column-pages-editor [source]="source" />',
})
export class CalfArchiveListSettingsComponent {
  private readonly columns = inject(CalfArchiveService);

  protected readonly source: PagesToEdit = {
    setting: 'calf_archive_settings',
    saveLabel: 'save_archive_list_configuration',
    pages: () => this.columns.getCalfArchivePages(),
    newPage: () => newPage(firstColumns, { active: true }),
    fixed: 1,
    keepsLastPage: false,
    offered: () => this.columns.getCalfArchiveColumnsAsArray(),
    columnOf: (name) => this.columns.getColumn(name),
  };
}
