/** Works out which columns of a page fit into the width, and where the user's next step leads. */
import type { SizeClass } from '../../core/window/window-size';
import { sameJson } from '../../core/store/tables';
import type { Column, ListColumn } from './columns';

/** What the title of a column needs, or one of its longest cells. */
export interface MeasuredText {
  column: string;
  part: 'title' | 'cells';
  /** Px where it breaks, … */
  least: number;
  /** … and in one line. */
  whole: number;
}

export interface Room {
  /** Px of the whole table. */
  width: number;
  size: SizeClass;
  /** Keeps the left side area on small windows, where rows have a check box in it. */
  keepsLeft?: boolean;
  /** The width is still changing: a "MAX" column keeps clear of the edge. */
  isChanging?: boolean;
  texts?: readonly MeasuredText[];
  /** Least px between the texts of two columns, … */
  distance?: number;
  /** … where they have the usual size; so many times larger they may be. */
  scale?: number;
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
  /**
   * Px beside the columns, where wide windows have the buttons that turn them. Small ones have as
   * many as keep the last text clear of the scroll bar.
   */
  table_offset_left: number;
  table_offset_right: number;
}

/** Too narrow for buttons beside the columns, and for names under the icons. */
export const isSmall = (size: SizeClass) => size === 'xs' || size === 'sm';
/** Px between the texts of two columns at least, … */
const clear = 6;
/** … and where a phone would break some, or show but a few columns beside those that stay. */
const close = 4;
const few = 3;
const gapOf = (size: SizeClass) => (isSmall(size) ? 2 : 7);

type Buttons = Pick<FittedPage<never>, 'show_left_button' | 'show_right_button'>;
const noButtons: Buttons = { show_left_button: false, show_right_button: false };

/**
 * Shows the columns that always stay, then those from the focused one on, as many as their texts
 * allow, and fills what is left after the last one with earlier columns.
 */
export function fitColumns<Row extends object>(
  columns: readonly ListColumn<Row>[],
  focused: number,
  room: Room,
): FittedPage<Row> {
  const page = fitWithButtons(columns, focused, room);
  const closer = fitWithButtons(columns, focused, { ...room, distance: close });
  if (closer.shown.length > page.shown.length) {
    const turned = page.shown.filter(({ column }) => !column.always_visible);
    return turned.length > few ? page : closer;
  }
  return hasBreaks(page, room) && !hasBreaks(closer, room) ? closer : page;
}

const hasBreaks = <Row extends object>({ shown }: FittedPage<Row>, room: Room) =>
  shown.some(
    ({ column, calc_width }) => calc_width < boundsOf(column, { ...room, distance: 0 }).whole,
  );

/** A button that turns the columns takes room, which may bring the other one up. */
function fitWithButtons<Row extends object>(
  columns: readonly ListColumn<Row>[],
  focused: number,
  room: Room,
  buttons = noButtons,
): FittedPage<Row> {
  const page = fitBeside(buttons, columns, focused, room);
  const left = buttons.show_left_button || page.show_left_button;
  const right = buttons.show_right_button || page.show_right_button;
  if (left === buttons.show_left_button && right === buttons.show_right_button) return page;
  const more = { show_left_button: left, show_right_button: right };
  return fitWithButtons(columns, focused, room, more);
}

function fitBeside<Row extends object>(
  { show_left_button, show_right_button }: Buttons,
  columns: readonly ListColumn<Row>[],
  wanted: number,
  room: Room,
): FittedPage<Row> {
  const { size, keepsLeft, distance = clear, scale = 1 } = room;
  const gap = gapOf(size);
  const sideOf = (hasButton: boolean) => (hasButton ? 100 : 50) + gap;
  const table_offset_left = isSmall(size) && !keepsLeft ? 0 : sideOf(show_left_button);
  const table_offset_right = isSmall(size) ? scale * distance - gap : sideOf(show_right_button);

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
    widths[at] = column.width === 'MAX' ? restOf(free, room) : boundsOf(column, room).least;
    if (!column.always_visible) return;
    take(at);
    if (focused <= at) focused = at + 1;
  });
  const first = focused;
  // Where not even one fits beside those that stay, as in large text, they break between their words.
  if (!fits(first)) {
    for (const [at, column] of columns.entries()) {
      if (column.width === 'MAX' || (at !== first && !taken.has(at))) continue;
      const { broken } = boundsOf(column, room);
      if (taken.has(at)) free += (widths[at] ?? 0) - broken;
      widths[at] = broken;
    }
  }
  // One that is still wider has what room there is.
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

  const hidden = [...columns.keys()].filter((at) => !taken.has(at));
  const last = columns.findLastIndex((column, at) => taken.has(at) && !column.always_visible);
  const column_end = Math.max(last, 0) + 1;
  const shown = columns.flatMap((column, index) =>
    taken.has(index) ? [{ column, index, calc_width: widths[index] ?? 0 }] : [],
  );
  return {
    shown: widen(shown, free, room),
    focused_column: focused,
    column_length: columns.length,
    column_start: column_end - taken.size + 1,
    column_end,
    show_left_button: hidden.some((at) => at < first),
    show_right_button: hidden.some((at) => at >= first),
    table_offset_left,
    table_offset_right,
  };
}

// Widths

const restOf = (free: number, { isChanging, width }: Room) => free - (isChanging ? width / 10 : 25);

/**
 * Px below which a column is not shown, those at which its texts break only between words, and those
 * at which they, and its title, do not break.
 */
function boundsOf({ name, width, breaks, needs = 0 }: Column, room: Room) {
  const { size, texts = [], distance = clear, scale = 1 } = room;
  const own = texts.filter(({ column }) => column === name);
  const most = breaks === 'anywhere' ? Number(width) : Infinity;
  const between = Math.max(scale * distance - gapOf(size), 0);
  const longest = (part: MeasuredText['part'], px: 'least' | 'whole') => {
    const widest = Math.max(0, ...own.map((text) => (text.part === part ? text[px] : 0)));
    return widest && Math.min(widest, most) + between;
  };
  const wish = Number(width) * ({ xs: 0.5, sm: 0.75 }[String(size)] ?? 1);
  const floor = Math.max(scale * needs, longest('title', 'least'));
  const whole = Math.max(longest('cells', 'whole') || wish, floor);
  const broken = Math.max(longest('cells', 'least') || wish, floor);
  return {
    least: breaks && size === 'xs' ? broken : whole,
    broken,
    whole,
    wish: Math.max(wish, whole),
    title: longest('title', 'whole'),
  };
}

/** What is left over goes first to columns whose text would break, then to all alike, then to titles. */
function widen<Row extends object>(
  shown: readonly ShownColumn<Row>[],
  free: number,
  room: Room,
): readonly ShownColumn<Row>[] {
  let left = Math.max(free, 0);
  let wider = shown;
  for (const step of ['whole', 'wish', 'title'] as const) {
    const lacks = wider.map(({ column, calc_width }) =>
      column.width === 'MAX' ? 0 : Math.max(boundsOf(column, room)[step] - calc_width, 0),
    );
    const lack = lacks.reduce((sum, px) => sum + px, 0);
    const share = lack > left ? left / lack : 1;
    wider = wider.map((entry, at) => ({
      ...entry,
      calc_width: entry.calc_width + share * (lacks[at] ?? 0),
    }));
    left = Math.max(left - lack, 0);
  }
  return wider;
}

/** Names of the column that comes first, and of the one for which somebody has turned the others. */
export type Turn = readonly [first: string, wanted: string];

/** Turns on, or back, until a column appears that was out of view; nothing where there is none. */
export function turnColumns<Row extends object>(
  columns: readonly ListColumn<Row>[],
  { focused_column, shown }: FittedPage<Row>,
  step: 1 | -1,
  room: Room,
): Turn | undefined {
  const isNew = ({ index }: ShownColumn<Row>) => shown.every((old) => old.index !== index);
  for (let at = focused_column + step; ; at += step) {
    const first = columns[at];
    if (!first) return undefined;
    const wanted = fitColumns(columns, at, room).shown.findLast(isNew);
    if (wanted) return [first.name, wanted.column.name];
  }
}

/** Where others have grown, the wanted column stays in view in place of the first ones. */
export function fitTurned<Row extends object>(
  columns: readonly ListColumn<Row>[],
  [first, wanted]: Turn | readonly [] = [],
  room: Room,
): FittedPage<Row> {
  const placeOf = (name?: string) => columns.findIndex((column) => column.name === name);
  const last = placeOf(wanted);
  let at = Math.max(placeOf(first), 0);
  let page = fitColumns(columns, at, room);
  while (at < last && page.shown.every(({ index }) => index !== last)) {
    page = fitColumns(columns, ++at, room);
  }
  return page;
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
