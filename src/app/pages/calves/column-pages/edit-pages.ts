/** How column pages are rearranged. Every function gives new pages and leaves the old ones alone. */
import type { StoredPage } from '../columns/stored-pages';

/** Opens one page, or closes it when it was open; -1 closes all. */
export const openPage = (pages: readonly StoredPage[], index: number): StoredPage[] =>
  pages.map((page, at) => ({ ...page, config_open: at === index && !page.config_open }));

/** As the farm server keeps them. */
export const closedPages = (pages: readonly StoredPage[]): StoredPage[] =>
  pages.map((page) => ({ ...page, config_open: false, show_more_columns: false }));

/** The first column stays in its place, as the others move beside it. */
export function canMove(columns: readonly string[], index: number, up: boolean): boolean {
  return up ? index > 1 : index > 0 && index < columns.length - 1;
}

export function moveColumn(columns: readonly string[], index: number, up: boolean): string[] {
  const moved = [...columns];
  moved.splice(up ? index - 1 : index + 1, 0, ...moved.splice(index, 1));
  return moved;
}
