import { inject } from '@angular/core';
import type { PagesToEdit } from '../../../widgets/column-pages/column-pages-editor.component';
import { newPage } from '../../../widgets/column-pages/stored-pages';
import { ArchivedBoxListColumns } from './archived-box-list-columns';
import { BoxListColumns } from './box-list-columns';

const firstColumns = ['taxi_id', 'box_number'];

/** The column pages of the box list, for their editor. */
export function injectListPages(): PagesToEdit {
  const columns = inject(BoxListColumns);
  return {
    setting: 'boxes_list_settings',
    saveLabel: 'save_boxes_list_config',
    pages: () => columns.getBoxesListPages(),
    newPage: () => newPage(firstColumns),
    fixed: firstColumns.length,
    keepsLastPage: false,
    offered: () => columns.getBoxListColumnsAsArray(),
    columnOf: (name) => columns.getColumn(name),
  };
}

/** The same for the archive of boxes. */
export function injectArchivePages(): PagesToEdit {
  const columns = inject(ArchivedBoxListColumns);
  return {
    setting: 'boxes_archive_settings',
    saveLabel: 'save_archive_list_configuration',
    pages: () => columns.getBoxesArchivePages(),
    newPage: () => newPage(firstColumns),
    fixed: firstColumns.length,
    keepsLastPage: false,
    offered: () => columns.getBoxArchiveColumnsAsArray(),
    columnOf: (name) => columns.getColumn(name),
  };
}
