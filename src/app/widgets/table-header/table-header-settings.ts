/** The two records that a table page shares with its column header. */
import { signal } from '@angular/core';
import type { ColumnPage, ColumnType, ListColumn, MultiSortElement, SortOrder } from './columns';

export interface TableHeaderOptions {
  sort: SortOrder;
  pages?: readonly ColumnPage[];
}

export class TableHeaderSettings {
  readonly current_page = signal(0);
  readonly pages;
  readonly sort;
  /** Kept by the header; nothing until several are sorted by for the first time. */
  readonly multi_sort = signal<readonly MultiSortElement[] | undefined>(undefined);
  /** Px beside the columns; the rows have the same. */
  readonly table_offset_left = signal(0);
  readonly table_offset_right = signal(0);
  /** Rows have a check box at their left, also on small windows. */
  readonly override_left_table_offset = signal(false);
  /** Something that belongs to the header follows below it. */
  readonly hide_bottom_border = signal(false);

  constructor({ sort, pages = [] }: TableHeaderOptions) {
    this.sort = signal(sort);
    this.pages = signal(pages);
  }

  get page(): ColumnPage | undefined {
    return this.pages()[this.current_page()];
  }
}

/** The page supplies the first three; the header adds the others when it starts. */
export interface TableHeaderCallbacks {
  sortTable?: (key: string) => void;
  multiSortTable?: () => void;
  updateEndlessScroll?: () => void;

  getColumn?: (index: number) => ListColumn | undefined;
  setMultiSort?: (state: boolean, list?: readonly MultiSortElement[]) => void;
  navigateLeft?: () => void;
  navigateRight?: () => void;
  navigateLeftPage?: () => void;
  navigateRightPage?: () => void;
  hideLeftButton?: () => boolean | undefined;
  hideRightButton?: () => boolean | undefined;
  calculateHeader?: () => void;
  setPages?: (pages: readonly ColumnPage[]) => void;
}

/** A click on a key: a new one comes last and ascending, a known one turns round. */
export function withSortKey(
  list: readonly MultiSortElement[] = [],
  key: string,
  type: ColumnType = 'number',
): MultiSortElement[] {
  if (!list.some((element) => element.key === key)) {
    const datatype = type === 'string' ? 'string' : 'number';
    return [...list, { key, datatype, order: 'ASC', index: list.length + 1 }];
  }
  return list.map((element) =>
    element.key === key
      ? { ...element, order: element.order === 'DESC' ? 'ASC' : 'DESC' }
      : element,
  );
}

export type SortMark = { order: 'ASC' | 'DESC'; index?: number } | undefined;
