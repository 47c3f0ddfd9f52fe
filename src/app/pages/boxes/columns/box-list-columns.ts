import { inject, Injectable } from '@angular/core';
import { DataHandler } from '../../../core/store/data-handler';
import { newPage, withColumns, type StoredPage } from '../../../widgets/column-pages/stored-pages';
import type { ColumnPage, ListColumn } from '../../../widgets/table-header/columns';
import type { BoxRow } from '../rows/box-row';
import { boxColumns } from './box-columns';
import { boxPages, editPage, storedPages } from './box-pages';

/** The columns of the box list, in the pages of its user. */
@Injectable({ providedIn: 'root' })
export class BoxListColumns {
  private readonly dataHandler = inject(DataHandler);

  getColumn(name: string): ListColumn<BoxRow> | undefined {
    return boxColumns.get(name);
  }

  /** In the order of the catalogue. */
  getBoxListColumnsAsArray(): ListColumn<BoxRow>[] {
    return [...boxColumns.values()];
  }

  /** Copies: the editor of the pages changes them. */
  getBoxesListPages(edit = false): StoredPage[] {
    if (edit) return [newPage(editPage)];
    return storedPages(this.dataHandler.getSettings().boxes_list_settings, boxPages);
  }

  getBoxesListPagesWithColumns(edit = false): ColumnPage<BoxRow>[] {
    return withColumns(this.getBoxesListPages(edit), (name) => this.getColumn(name));
  }
}
