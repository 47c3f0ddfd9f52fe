/**
 * The geometry of a long list of which only the rows in view are drawn: which rows those are, where
 * each stands, and what a step moves. Rows may differ in height, and each one's height is known only
 * after it was drawn; until then it counts with the least.
 */

/** A row that is drawn. `top` is in px from the list's own origin, which does not move in a step. */
export interface PlacedRow {
  index: number;
  top: number;
  height: number;
}

/** Numbers of the first and the last row in view, counted from 1. */
export interface ShownRange {
  first: number;
  last: number;
}

/** Px from the origin to both ends of what a browser is given to scroll. */
export const reach = 1_000_000;

/** Rows kept beside those that a view needs. */
const spare = 3;

const bottomOf = ({ top, height }: PlacedRow) => top + height;

export class RowWindow {
  /** In the order of the list, without a gap. */
  rows: PlacedRow[] = [];
  /** Px by which the rows are moved up. */
  scrolled = 0;
  range: ShownRange = { first: 0, last: 0 };

  /** Px in which the rows are seen. */
  area = 0;
  private length = 0;
  /**
   * Where the last jump wanted to be, until the user goes on from there: the heights that become
   * known after it must not lead away from it.
   */
  private goal?: { index: number; offset: number };

  constructor(private readonly leastHeight: number) {}

  /** Rows that would fill the area if all had the least height. */
  get capacity(): number {
    return Math.ceil(this.area / this.leastHeight);
  }

  /** Whether all rows are in view at once: then nothing moves them. */
  get fits(): boolean {
    const [first] = this.rows;
    const last = this.rows.at(-1);
    if (!first || !last) return true;
    const isWhole = first.index === 0 && last.index === this.length - 1;
    return isWhole && bottomOf(last) - first.top <= this.area;
  }

  /** Begins with the row that is read: it crosses the upper edge, or begins there. */
  get rowsInView(): PlacedRow[] {
    const first = this.crossing(this.scrolled);
    const end = this.scrolled + this.area;
    return this.rows.filter((row) => row.index >= (first?.index ?? 0) && row.top < end);
  }

  /** An edge between two rows belongs to the later one. */
  private crossing(edge: number): PlacedRow | undefined {
    return this.rows.findLast((row) => row.top <= edge && bottomOf(row) >= edge);
  }

  /**
   * Draws the rows around one that stands `offset` px below the upper edge. `heightOf` gives the
   * height of those that are drawn already.
   */
  show(
    index: number,
    { offset = 0, length = this.length, area = this.area, heightOf = this.heightOf } = {},
  ): void {
    this.length = length;
    this.area = area;
    const start = Math.max(0, Math.min(index, length - 1));
    const above = Math.ceil(Math.max(0, offset) / this.leastHeight);
    // An even number: rows that take turns keep their shade.
    const count = 2 * Math.ceil((this.capacity + 2 + spare) / 2);
    const first = Math.max(0, start - above);
    const from = this.keepsRows(first, count) ?? Math.max(0, Math.min(first - 1, length - count));
    const to = Math.min(length, from + count);

    const rows: PlacedRow[] = [];
    for (let at = from; at < to; at++) {
      rows.push({ index: at, top: 0, height: heightOf(at) ?? this.leastHeight });
    }
    this.rows = rows;
    this.goal = { index: start, offset };
    this.stayInReach();
    this.place();
    this.range = this.rangeInView();
  }

  /** New data that leave the list where it is change nothing out of view either. */
  private keepsRows(first: number, count: number): number | undefined {
    const { rows, capacity, length } = this;
    const from = rows[0]?.index ?? length;
    const end = Math.min(first + capacity + 1, length);
    const isEnough = rows.length === count && from <= first && from + count >= end;
    return isEnough && from + count <= length ? from : undefined;
  }

  private readonly heightOf = (index: number) =>
    this.rows.find((row) => row.index === index)?.height;

  /** Takes the heights as drawn. The row that is read stays where it is. */
  resize(heightOf: (index: number) => number | undefined): void {
    const first = this.crossing(this.scrolled);
    let changed = false;
    for (const row of this.rows) {
      const height = Math.max(heightOf(row.index) ?? row.height, this.leastHeight);
      changed ||= height !== row.height;
      row.height = height;
    }
    if (!changed) return;
    this.goal ??= first && { index: first.index, offset: first.top - this.scrolled };
    this.place();
    this.range = this.rangeInView();
  }

  /** After thousands of steps the rows go back to the origin, together with the view. */
  private stayInReach(): void {
    if (Math.abs(this.scrolled) < reach / 2) return;
    for (const row of this.rows) row.top -= this.scrolled;
    this.scrolled = 0;
  }

  /** Rows stand below one another, with the goal at its place as far as the ends allow. */
  private place(): void {
    const { rows, goal } = this;
    const at = rows.findIndex(({ index }) => index === goal?.index);
    const anchor = rows[at];
    if (!anchor || !goal) return;
    anchor.top = this.scrolled + goal.offset;
    for (let i = at + 1; i < rows.length; i++) follow(rows[i], rows[i - 1]);
    for (let i = at - 1; i >= 0; i--) precede(rows[i], rows[i + 1]);
    this.keepWithinEnds();
  }

  /** No gap below the last row, and none above the first. */
  private keepWithinEnds(): void {
    const [first] = this.rows;
    const last = this.rows.at(-1);
    if (!first || !last) return;
    if (last.index === this.length - 1) {
      this.scrolled = Math.min(this.scrolled, bottomOf(last) - this.area);
    }
    if (first.index === 0) this.scrolled = Math.max(this.scrolled, first.top);
  }

  /**
   * Goes down by some px, or up. Rows that leave the view make room for those that come: several at
   * once, as that costs the browser no more than one.
   */
  move(distance: number): void {
    if (this.fits) return;
    this.goal = undefined;
    this.stayInReach();
    this.scrolled += distance;
    this.keepWithinEnds();
    if (distance > 0) this.bringLater();
    else this.bringEarlier();
    this.range = this.rangeInView();
  }

  private bringLater(): void {
    const { rows, length } = this;
    const end = this.scrolled + this.area;
    if (rows.some(({ top }) => top > end)) return;
    for (;;) {
      const [, second] = rows;
      const last = rows.at(-1);
      if (!second || !last || bottomOf(second) >= this.scrolled || last.index === length - 1)
        return;
      rows.shift();
      rows.push({ index: last.index + 1, top: bottomOf(last), height: this.leastHeight });
    }
  }

  private bringEarlier(): void {
    const { rows } = this;
    if (rows.some((row) => bottomOf(row) < this.scrolled)) return;
    for (;;) {
      const [first] = rows;
      const secondToLast = rows.at(-2);
      if (!first || !secondToLast || first.index === 0) return;
      if (secondToLast.top <= this.scrolled + this.area) return;
      rows.pop();
      const height = this.leastHeight;
      rows.unshift({ index: first.index - 1, top: first.top - height, height });
    }
  }

  /** Whether a row is in view as a whole. */
  shows(index: number): boolean {
    const row = this.rows.find((drawn) => drawn.index === index);
    return !!row && row.top >= this.scrolled && bottomOf(row) <= this.scrolled + this.area;
  }

  /** Goes as far as needed to have a whole row in view. */
  reveal(index: number): void {
    const row = this.rows.find((drawn) => drawn.index === index);
    if (!row) {
      const isBelow = index > (this.rows.at(-1)?.index ?? 0);
      this.show(index, { offset: isBelow ? this.area - this.leastHeight : 0 });
      return;
    }
    const above = row.top - this.scrolled;
    const below = bottomOf(row) - this.scrolled - this.area;
    if (above < 0) this.move(above);
    else if (below > 0) this.move(Math.min(below, above));
  }

  private rangeInView(): ShownRange {
    if (this.fits) return { first: Math.min(1, this.length), last: this.length };
    return {
      first: (this.crossing(this.scrolled)?.index ?? 0) + 1,
      last: (this.crossing(this.scrolled + this.area)?.index ?? 0) + 1,
    };
  }
}

function follow(row?: PlacedRow, previous?: PlacedRow): void {
  if (row && previous) row.top = bottomOf(previous);
}

function precede(row?: PlacedRow, next?: PlacedRow): void {
  if (row && next) row.top = next.top - row.height;
}
