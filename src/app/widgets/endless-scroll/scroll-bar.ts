/** The geometry of the scroll bar: how high its cursor is, where it stands, and where it leads. */

export interface ScrollPosition {
  /** Px of the area in which the rows are seen; the track is as high. */
  area: number;
  rows: number;
  /** Rows that fill the view at their least height. */
  capacity: number;
  /** Numbers of the first and the last row in view, counted from 1. */
  first: number;
  last: number;
}

const leastCursor = 50;

export function cursorHeight({ area, rows, capacity }: ScrollPosition): number {
  return Math.min(Math.max((area / rows) * capacity, leastCursor), 0.9 * area);
}

/** How much of the way the list has gone, from 0 to 1. */
export function progressOf({ rows, first, last }: ScrollPosition): number {
  const hidden = rows - (last - first + 1);
  return hidden > 0 ? Math.min(Math.max((first - 1) / hidden, 0), 1) : 0;
}

/** Index of the row that a cursor stands for whose top is so many px below the track's. */
export function rowAt(top: number, position: ScrollPosition): number {
  const way = position.area - cursorHeight(position);
  const progress = Math.min(Math.max(top / way, 0), 1);
  return Math.max(Math.round(position.rows * progress) - 1, 0);
}
