import { inject, Injectable } from '@angular/core';
import { DataHandler } from '../../../core/store/data-handler';
import { withColumns, type StoredPage } from '../../../widgets/column-pages/stored-pages';
import type { ColumnPage, ListColumn } from '../../../widgets/table-header/columns';
import { archivedBoxColumns, type ArchivedBoxRow } from './archived-box-columns';
import { archivedBoxPages, storedPages } from './box-pages';

/** The columns of the archive of boxes, in the pages of its user. */
@Injectable({ providedIn: 'root' })
export class ArchivedBoxListColumns {
  private readonly dataHandler = inject(DataHandler);

  getColumn(name: string): ListColumn<ArchivedBoxRow> | undefined {
    return archivedBoxColumns.get(name);
  }

  /** In the order of the catalogue. */
  getBoxArchiveColumnsAsArray(): ListColumn<ArchivedBoxRow>[] {
    return [...archivedBoxColumns.values()];
  }

  /** Copies: the editor of the pages changes them. */
  getBoxesArchivePages(): StoredPage[] {
    return storedPages(this.dataHandler.getSettings().boxes_archive_settings, archivedBoxPages);
  }

  getBoxesArchivePagesWithColumns(): ColumnPage<ArchivedBoxRow>[] {
    return withColumns(this.getBoxesArchivePages(), (name) => this.getColumn(name));
  }
}
