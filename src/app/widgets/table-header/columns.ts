/** The columns of a table, arranged in pages that the user turns. */
import type { LabelKey } from '../../core/format/label-keys';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import type { IconName } from '../../controls/icon/icons';

export type ColumnType = 'number' | 'string' | 'date' | 'time' | 'month';

/** One of several icons in a column's head; a click on it sorts by its own key. */
export interface ColumnIcon {
  icon: IconName;
  /** Stands beside the icon, such as the number of a weighing. */
  text?: string;
  tooltip: string;
  sort: string;
  sort_type: ColumnType;
  /** Share of the column's width; alike for all when not given. */
  share?: number;
}

export interface ListColumn {
  name: string;
  /** Field of the rows by which a click on the head sorts. */
  sort?: string;
  /** Label key of the title; `text` is a title that needs no translation. */
  label?: LabelKey;
  text?: string;
  /** A name of the table of icons, or a glyph that only this page loads. */
  icon?: IconName | Pick<IconDefinition, 'icon'>;
  /** Px on wide windows; "MAX" takes the rest of the row. */
  width: number | 'MAX';
  min_width?: number;
  /** "center" or, with any other word, at the start. */
  align?: string;
  /** Stays while the others scroll sideways. */
  always_visible?: boolean;
  border_left?: boolean;

  /** Place among the fields of the filter bar; a column without one cannot be filtered. */
  filter_order?: number;
  filter_type?: ColumnType;
  /** Field of the rows that a filter tests. */
  filter_key?: string;

  /** Bounds of a weight cluster, in the farm's unit. */
  cluster_0?: number | string;
  cluster_1?: number | string;
  control_day?: number;
  icons?: readonly ColumnIcon[];

  /** Written by the header whenever it fits the columns. */
  visible?: boolean;
  calc_width?: number;
}

export interface ColumnPage {
  columns: readonly ListColumn[];
  /** Where the user has scrolled to: the first column after those that always stay. */
  focused_column?: number;
  /** Written by the header: the shown range, counted from 1, and whether more wait beside it. */
  column_start?: number;
  column_end?: number;
  column_length?: number;
  columns_full?: boolean;
  show_left_button?: boolean;
  show_right_button?: boolean;
}

export const isShown = ({ visible, always_visible }: ListColumn) =>
  Boolean(visible || always_visible);

/** Both orders are copies: a record of the server or of a catalogue is never changed. */
export interface SortOrder {
  key: string;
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
