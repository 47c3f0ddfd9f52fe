/** Works out which columns of a page fit into the width, and where the user's next step leads. */
import type { SizeClass } from '../../core/app/window-size';
import type { ColumnPage, ListColumn } from './columns';

export interface Room {
  /** Px of the whole table. */
  width: number;
  size: SizeClass;
  /** Keeps the left side area on small windows, where rows have a check box in it. */
  keepsLeft?: boolean;
  /** The width is still changing: a "MAX" column keeps clear of the edge. */
  isChanging?: boolean;
}

export interface Offsets {
  left: number;
  right: number;
}

const isSmall = (size: SizeClass) => size === 'xs' || size === 'sm';
const gapOf = (size: SizeClass) => (isSmall(size) ? 2 : 7);
const scales: Partial<Record<SizeClass, number>> = { xs: 0.5, sm: 0.75 };

/** Px beside the columns, where wide windows have the buttons that turn them. */
export function offsetsOf(page: ColumnPage, { size, keepsLeft }: Room): Offsets {
  const sideOf = (hasButton?: boolean) => (hasButton ? 100 : 50) + gapOf(size);
  return {
    left: isSmall(size) && !keepsLeft ? 0 : sideOf(page.show_left_button),
    right: isSmall(size) ? 0 : sideOf(page.show_right_button),
  };
}

/**
 * Shows the columns that always stay, then those from the focused one on, and fills what is left
 * after the last one with earlier columns. The room at the sides is that of the previous fit.
 */
export function fitColumns(page: ColumnPage, room: Room): ColumnPage {
  const columns = page.columns.map((column) => ({ ...column, visible: false }));
  const gap = gapOf(room.size);
  const offsets = offsetsOf(page, room);
  let free = room.width - offsets.left - offsets.right;
  const take = (column: ListColumn) => {
    column.visible = true;
    free -= (column.calc_width ?? NaN) + gap;
  };
  const fits = ({ calc_width = NaN }: ListColumn) => free - calc_width - gap > 0;

  let focused = page.focused_column ?? 0;
  columns.forEach((column, at) => {
    column.calc_width = widthOf(column, free, room);
    if (!column.always_visible) return;
    take(column);
    if (focused <= at) focused = at + 1;
  });

  let next = focused;
  for (let column = columns[next]; column && fits(column); column = columns[++next]) take(column);
  const columns_full = next < columns.length;
  const first = focused;
  for (let at = first - 1; at >= 0 && !columns_full; at--) {
    const column = columns[at];
    if (!column || column.visible || !fits(column)) continue;
    take(column);
    focused = at;
  }
  return { ...page, columns, focused_column: focused, columns_full, ...rangeOf(columns, first) };
}

function widthOf({ width, min_width = 0 }: ListColumn, free: number, room: Room): number {
  const isRest = width === 'MAX';
  const margin = room.isChanging ? room.width / 10 : 25;
  return Math.max(isRest ? free - margin : width * (scales[room.size] ?? 1), min_width);
}

/** What is hidden before the `first` column counts as left of the view, the rest as right of it. */
function rangeOf(columns: readonly ListColumn[], first: number) {
  const isScrolled = ({ visible, always_visible }: ListColumn) => visible && !always_visible;
  const column_end = Math.max(columns.findLastIndex(isScrolled), 0) + 1;
  return {
    column_length: columns.length,
    column_start: column_end - columns.filter(({ visible }) => visible).length + 1,
    column_end,
    show_left_button: columns.slice(0, first).some(({ visible }) => !visible),
    show_right_button: columns.slice(first + 1).some(({ visible }) => !visible),
  };
}

/** One column further, or back; the next fit keeps it right of the columns that always stay. */
export function stepColumn(page: ColumnPage, step: 1 | -1): ColumnPage {
  const { focused_column = 0, columns } = page;
  const focused = Math.min(Math.max(focused_column + step, 0), Math.max(columns.length - 1, 0));
  return { ...page, focused_column: focused };
}

/** Whether a new fit would be drawn just like the last one. */
export function isSameFit(a: ColumnPage, b: ColumnPage): boolean {
  return (
    a.columns.length === b.columns.length &&
    a.columns.every((column, at) => {
      const other = b.columns[at];
      return column.visible === other?.visible && column.calc_width === other?.calc_width;
    }) &&
    a.focused_column === b.focused_column &&
    a.column_start === b.column_start &&
    a.column_end === b.column_end &&
    a.show_left_button === b.show_left_button &&
    a.show_right_button === b.show_right_button
  );
}
