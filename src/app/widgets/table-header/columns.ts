/** The columns of a table, arranged in pages that the user turns. */
import type { LabelKey } from '../../core/format/label-keys';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import type { IconName } from '../../controls/icon/icons';
import type { Converters } from '../../core/format/converters';

/** An "ear_tag" is a text that holds one as it is stored and as it is shown. */
export type ColumnType = 'number' | 'string' | 'ear_tag' | 'date' | 'time' | 'month';

export const isText = (type?: ColumnType): boolean => type === 'string' || type === 'ear_tag';

/** A field of a table's rows, by name. */
export type FieldOf<Row> = Extract<keyof Row, string>;

/** A name of the table of icons, or a glyph that only this page loads. */
type Glyph = IconName | Pick<IconDefinition, 'icon'>;

/** One of several icons in a column's head; a click on it sorts by its own key. */
export interface ColumnIcon<Field extends string = string> {
  icon: Glyph;
  /** Stands beside the icon where no title is below it, such as the number of a weighing. */
  text?: string;
  /** Stands below it on wide windows. */
  title?: string;
  tooltip: string;
  sort: Field;
  sort_type: ColumnType;
  /** Share of the column's width; alike for all when not given. */
  share?: number;
}

/** What everybody needs to know of a column who has not its rows: heads, filters, editors. */
export interface Column<Field extends string = string> {
  name: string;
  /** Field of the rows by which a click on the head sorts. */
  sort?: Field;
  /** Label key of the title; `text` is a title that needs no translation. */
  label?: LabelKey;
  text?: string;
  icon?: Glyph;
  /** Px that it likes to have on wide windows; "MAX" takes the rest of the row. */
  width: number | 'MAX';
  /** Px of its fields, buttons and drawings. What its texts need a table measures itself. */
  needs?: number;
  /**
   * Its cells may have several lines: on phones ear tags between their words, and everywhere the
   * names that people give.
   */
  breaks?: 'between_words' | 'anywhere';
  /** "center" or, with any other word, at the start. */
  align?: string;
  /** Stays while the others scroll sideways. */
  always_visible?: boolean;
  border_left?: boolean;

  /** Place among the fields of the filter bar; a column without one cannot be filtered. */
  filter_order?: number;
  filter_type?: ColumnType;
  /** Field of the rows that a filter tests. */
  filter_key?: Field;
  /** What that is measured in, where the cells show something else. */
  filter_unit?: string;

  /** Bounds of a weight cluster, in the farm's unit. */
  cluster_0?: number | string;
  cluster_1?: number | string;
  control_day?: number;
  icons?: readonly ColumnIcon<Field>[];
}

/** A column of a table with such rows. */
export interface ListColumn<Row extends object> extends Column<FieldOf<Row>> {
  /** What a cell says; the field of the column's name when not given. */
  write?: (row: Row, converters: Converters) => unknown;
  /**
   * Characters of its longest figure, where the text of the greatest value does not tell; 0 where
   * there are none.
   */
  figures?: number;
}

/** The text of a cell. Whatever else a field holds is no text. */
export function textOf<Row extends object>(
  row: Row,
  { name, write }: Pick<ListColumn<Row>, 'name' | 'write'>,
  converters: Converters,
): string | number {
  const value = write ? write(row, converters) : (row as Record<string, unknown>)[name];
  return typeof value === 'string' || typeof value === 'number' ? value : '';
}

export interface ColumnPage<Row extends object> {
  columns: readonly ListColumn<Row>[];
}

const isSameColumn = <Row extends object>(a: ListColumn<Row>, b?: ListColumn<Row>) =>
  a === b ||
  (b !== undefined &&
    Object.keys(a).length === Object.keys(b).length &&
    (Object.keys(a) as (keyof ListColumn<Row>)[]).every((key) => a[key] === b[key]));

/** Whether two pages have the same columns, also where these were made anew. */
export const isSamePage = <Row extends object>(a: ColumnPage<Row>, b?: ColumnPage<Row>) =>
  a.columns.length === b?.columns.length &&
  a.columns.every((column, at) => isSameColumn(column, b.columns[at]));

/** Both orders are copies: a record of the server or of a catalogue is never changed. */
export interface SortOrder<Field extends string = string> {
  key: Field;
  /** True for ascending. */
  order: boolean;
}

/** One key of an order by several. */
export interface MultiSortElement {
  key: string;
  datatype: 'number' | 'string';
  order: 'ASC' | 'DESC';
  /** Counted from 1; shown beside the arrow. */
  index: number;
}
