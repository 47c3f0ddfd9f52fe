/** Works out which columns of a page fit into the width, and where the user's next step leads. */
import type { SizeClass } from '../../core/app/window-size';
import { sameJson } from '../../core/store/tables';
import type { Column, ListColumn } from './columns';

export interface Room {
  /** Px of the whole table. */
  width: number;
  size: SizeClass;
  /** Keeps the left side area on small windows, where rows have a check box in it. */
  keepsLeft?: boolean;
  /** The width is still changing: a "MAX" column keeps clear of the edge. */
  isChanging?: boolean;
}

export interface ShownColumn<Row extends object> {
  column: ListColumn<Row>;
  /** Px. */
  calc_width: number;
  /** Among all columns of the page. */
  index: number;
}

/** What is drawn of a column page. */
export interface FittedPage<Row extends object> {
  shown: readonly ShownColumn<Row>[];
  /** The first column after those that always stay. */
  focused_column: number;
  /** The shown range, counted from 1. */
  column_start: number;
  column_end: number;
  column_length: number;
  /** More columns wait at this side. */
  show_left_button: boolean;
  show_right_button: boolean;
  /** Px beside the columns, where wide windows have the buttons that turn them. */
  table_offset_left: number;
  table_offset_right: number;
}

const isSmall = (size: SizeClass) => size === 'xs' || size === 'sm';
const gapOf = (size: SizeClass) => (isSmall(size) ? 2 : 7);
const scales: Partial<Record<SizeClass, number>> = { xs: 0.5, sm: 0.75 };

type Buttons = Pick<FittedPage<never>, 'show_left_button' | 'show_right_button'>;

/** A button takes room from the columns, which may bring the other one up. */
export function fitColumns<Row extends object>(
  columns: readonly ListColumn<Row>[],
  focused: number,
  room: Room,
  buttons: Buttons = { show_left_button: false, show_right_button: false },
): FittedPage<Row> {
  const page = fitBeside(buttons, columns, focused, room);
  const left = buttons.show_left_button || page.show_left_button;
  const right = buttons.show_right_button || page.show_right_button;
  if (left === buttons.show_left_button && right === buttons.show_right_button) return page;
  const more = { show_left_button: left, show_right_button: right };
  return fitColumns(columns, focused, room, more);
}

/**
 * Shows the columns that always stay, then those from the focused one on, and fills what is left
 * after the last one with earlier columns.
 */
function fitBeside<Row extends object>(
  { show_left_button, show_right_button }: Buttons,
  columns: readonly ListColumn<Row>[],
  wanted: number,
  room: Room,
): FittedPage<Row> {
  const { size, keepsLeft } = room;
  const gap = gapOf(size);
  const sideOf = (hasButton: boolean) => (hasButton ? 100 : 50) + gap;
  const table_offset_left = isSmall(size) && !keepsLeft ? 0 : sideOf(show_left_button);
  const table_offset_right = isSmall(size) ? 0 : sideOf(show_right_button);

  let free = room.width - table_offset_left - table_offset_right;
  let focused = wanted;
  const widths: number[] = [];
  const taken = new Set<number>();
  const take = (at: number) => {
    taken.add(at);
    free -= (widths[at] ?? 0) + gap;
  };
  const fits = (at: number) => free - (widths[at] ?? Infinity) - gap > 0;

  columns.forEach((column, at) => {
    widths[at] = widthOf(column, free, room);
    if (!column.always_visible) return;
    take(at);
    if (focused <= at) focused = at + 1;
  });
  const first = focused;
  // One that is wider than the table has what room there is.
  if (!fits(first)) widths[first] = Math.max(free - gap - 1, 0);
  let next = first;
  for (; next < columns.length && (taken.has(next) || fits(next)); next++) {
    if (!taken.has(next)) take(next);
  }
  for (let at = first - 1; at >= 0 && next === columns.length; at--) {
    if (taken.has(at) || !fits(at)) continue;
    take(at);
    focused = at;
  }

  const isHidden = (_: unknown, at: number) => !taken.has(at);
  const last = columns.findLastIndex((column, at) => taken.has(at) && !column.always_visible);
  const column_end = Math.max(last, 0) + 1;
  return {
    shown: columns.flatMap((column, index) =>
      taken.has(index) ? [{ column, index, calc_width: widths[index] ?? 0 }] : [],
    ),
    focused_column: focused,
    column_length: columns.length,
    column_start: column_end - taken.size + 1,
    column_end,
    show_left_button: columns.slice(0, first).some(isHidden),
    show_right_button: columns.slice(first).some((_, at) => isHidden(_, first + at)),
    table_offset_left,
    table_offset_right,
  };
}

function widthOf({ width, min_width = 0 }: Column, free: number, room: Room): number {
  const isRest = width === 'MAX';
  const margin = room.isChanging ? room.width / 10 : 25;
  return Math.max(isRest ? free - margin : width * (scales[room.size] ?? 1), min_width);
}

/** Turns on, or back, until a column appears that was out of view. */
export function turnColumns<Row extends object>(
  columns: readonly ListColumn<Row>[],
  { focused_column, shown }: FittedPage<Row>,
  step: 1 | -1,
  room: Room,
): number {
  const isNew = ({ index }: ShownColumn<Row>) => shown.every((old) => old.index !== index);
  for (let at = focused_column + step; columns[at]; at += step) {
    if (fitColumns(columns, at, room).shown.some(isNew)) return at;
  }
  return focused_column;
}

/** Whether a new fit would be drawn just like the last one. */
export function isSameFit<Row extends object>(a: FittedPage<Row>, b: FittedPage<Row>): boolean {
  const { shown, ...facts } = a;
  return (
    shown.length === b.shown.length &&
    shown.every(({ column, calc_width }, at) => {
      const other = b.shown[at];
      return column === other?.column && calc_width === other.calc_width;
    }) &&
    sameJson({ ...b, shown }, { ...facts, shown })
  );
}
