import { inject } from '@angular/core';
import type { PagesToEdit } from '../../../widgets/column-pages/column-pages-editor.component';
import { newPage } from '../../../widgets/column-pages/stored-pages';
import { CalfArchiveService } from '../archive/calf-archive-service';
import { CalfListService } from './calf-list-service';

/** The column pages of the calf list, for their editor. The last one shows the visits of the last days. */
export function injectListPages(): PagesToEdit {
  const columns = inject(CalfListService);
  return {
    setting: 'calves_list_settings',
    saveLabel: 'save_calf_list_config',
    pages: () => columns.getCalvesListPages(),
    newPage: () => newPage(['CALF_number', 'KRV_number'], { active: true }),
    fixed: 1,
    keepsLastPage: true,
    offered: () => columns.getCalfListColumsAsArray(),
    columnOf: (name) => columns.getColumn(name),
  };
}

const firstOfArchive = ['CALF_number', 'feeder', 'time_attach', 'time_detach', 'percentage_amount'];

/** The same for the archive. */
export function injectArchivePages(): PagesToEdit {
  const columns = inject(CalfArchiveService);
  return {
    setting: 'calf_archive_settings',
    saveLabel: 'save_archive_list_configuration',
    pages: () => columns.getCalfArchivePages(),
    newPage: () => newPage(firstOfArchive, { active: true }),
    fixed: 1,
    keepsLastPage: false,
    offered: () => columns.getCalfArchiveColumnsAsArray(),
    columnOf: (name) => columns.getColumn(name),
  };
}
