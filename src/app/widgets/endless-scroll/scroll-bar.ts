/** The geometry of the scroll bar: how high its cursor is, where it stands, and where it leads. */

export interface ScrollPosition {
  rows: number;
  /** Rows that fill the view at their least height. */
  capacity: number;
  /** Numbers of the first and the last row in view, counted from 1. */
  first: number;
  last: number;
}

const leastCursor = 50;

export function cursorHeight(track: number, { rows, capacity }: ScrollPosition): number {
  return Math.min(Math.max((track / rows) * capacity, leastCursor), 0.9 * track);
}

/** How much of the way the list has gone, from 0 to 1. */
export function progressOf({ rows, first, last }: ScrollPosition): number {
  const hidden = rows - (last - first + 1);
  return hidden > 0 ? Math.min(Math.max((first - 1) / hidden, 0), 1) : 0;
}

/** Index of the row that a cursor at this height, in px below the track's top, stands for. */
export function rowAt(position: number, track: number, cursor: number, rows: number): number {
  const progress = Math.min(Math.max(position / (track - cursor), 0), 1);
  return Math.max(Math.round(rows * progress) - 1, 0);
}
