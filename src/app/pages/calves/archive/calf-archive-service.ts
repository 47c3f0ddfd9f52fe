import { inject, Injectable } from '@angular/core';
import { DataHandler } from '../../../core/store/data-handler';
import type { ColumnPage, ListColumn } from '../../../widgets/table-header/columns';
import {
  newPage,
  readPages,
  withColumns,
  type StoredPage,
} from '../../../widgets/column-pages/stored-pages';
import { archiveColumns, archivePages } from './archive-columns';
import type { ArchiveRow } from './archive-row';

/** The columns of the archive, in the pages of its user. */
@Injectable({ providedIn: 'root' })
export class CalfArchiveService {
  private readonly dataHandler = inject(DataHandler);

  getColumn(name: string): ListColumn<ArchiveRow> | undefined {
    return archiveColumns.get(name);
  }

  /** In the order of the catalogue. */
  getCalfArchiveColumnsAsArray(): ListColumn<ArchiveRow>[] {
    return [...archiveColumns.values()];
  }

  /** Copies: the editor of the pages changes them. */
  getCalfArchivePages(): StoredPage[] {
    return (
      readPages(this.dataHandler.getSettings().calf_archive_settings) ??
      archivePages.map((columns) => newPage(columns, { active: true }))
    );
  }

  getCalfArchivePagesWithColumns(): ColumnPage<ArchiveRow>[] {
    return withColumns(this.getCalfArchivePages(), (name) => this.getColumn(name));
  }
}
