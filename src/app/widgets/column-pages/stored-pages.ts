/** The column pages that users make themselves. The farm server keeps them with the settings. */
import { isRecord, listOf } from '../../core/values';
import type { ColumnPage, ListColumn } from '../table-header/columns';

export interface StoredPage {
  /** Column names, in their order. A name that the catalogue lacks is kept, but not shown. */
  columns: string[];
  /** Of the calves' pages. */
  active?: unknown;
  /** How older apps showed the page in their editor; stored as false. */
  config_open: boolean;
  show_more_columns: boolean;
}

export const newPage = (columns: readonly string[], more: { active?: boolean } = {}) => ({
  ...more,
  columns: [...columns],
  config_open: false,
  show_more_columns: false,
});

/** The pages of a setting, as copies; nothing when it holds none that can be used. */
export function readPages(setting: unknown): StoredPage[] | undefined {
  // Older apps kept them in a record.
  const pages = isRecord(setting) ? listOf(setting['pages']) : setting;
  if (!Array.isArray(pages) || !isRecord(pages[0]) || !pages[0]['columns']) return undefined;
  return (pages as unknown[]).filter(isRecord).map(({ columns, ...others }) => {
    const names = Array.isArray(columns) ? (columns as unknown[]) : [];
    return { ...others, ...newPage(names.filter((name) => typeof name === 'string')) };
  });
}

/** The pages with those of their columns that the catalogue gives for their names. */
export const withColumns = <Row extends object>(
  pages: readonly StoredPage[],
  columnOf: (name: string) => ListColumn<Row> | undefined,
): ColumnPage<Row>[] =>
  pages.map(({ columns }) => ({
    columns: columns.map(columnOf).filter((column) => column !== undefined),
  }));
