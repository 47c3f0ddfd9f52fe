/**
 * The drawn rows of a long list. A row keeps its elements as long as its key is in view, so that
 * focus and open fields survive new data; a row that leaves hands its elements to one that comes.
 */
import type { EmbeddedViewRef, TemplateRef, ViewContainerRef } from '@angular/core';
import type { KeyedList } from './keyed-list';
import { reach, type PlacedRow } from './row-window';

export interface RowContext<Row> {
  $implicit: Row;
  index: number;
}

/** What is drawn of one row. */
interface RowView<Row> {
  key: unknown;
  view: EmbeddedViewRef<RowContext<Row>>;
  element: HTMLElement;
  /** As last measured; unknown until the row was laid out. */
  height?: number;
  top?: number;
}

export interface DrawingOrder {
  /** Indexes of the first and the last row in view. */
  seen: readonly [number, number];
  /** Index of the row that is needed before the others. */
  urgent?: number;
  /** All rows are needed at once, also in their order. */
  isWhole?: boolean;
}

/** What a user may have begun in a row is not handed on to another record. */
const fields = 'input, select, textarea';
/** No step leads to the very top of what the browser can scroll. */
const outOfView = -reach;
const restTime = 200;
/** Ms in which as many rows are filled as a slow machine can show in one frame. */
const fillingTime = 1.5;

const hasFocus = ({ element }: { element: HTMLElement }) =>
  element.contains(document.activeElement);

export class RowViews<Row> {
  /** In the order of the list. */
  private shown: RowView<Row>[] = [];
  /** The last call left rows in view for the next one, which leaves none. */
  private isHalfDone = false;
  /** Beside the view, and not filled yet. */
  private waiting: readonly Filling<Row>[] = [];
  /** Out of view, but somebody is in it. */
  private kept?: RowView<Row>;
  private rest?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly template: TemplateRef<RowContext<Row>>,
    private readonly container: ViewContainerRef,
    private readonly strip: HTMLElement,
    private readonly heights: ResizeObserver,
  ) {}

  /**
   * Draws these rows, and beside them only one that has the focus. After a jump a slow machine fills
   * some of them in one frame and the others in the next; until then they keep what they had. False
   * asks for that other call.
   */
  draw(placed: readonly PlacedRow[], list: KeyedList<Row>, order: DrawingOrder): boolean {
    const free = this.drawn;
    const matched = placed.map(({ index, top }) => {
      const key = list.keyAt(index);
      const at = free.findIndex((row) => row.key === key);
      return { index, top, key, row: at < 0 ? undefined : free.splice(at, 1)[0] };
    });
    this.kept = free.find((row) => hasFocus(row) && list.indexOf(row.key) >= 0);
    const reusable = free.filter((row) => {
      if (row === this.kept) return false;
      const isPlain = !hasFocus(row) && !row.element.querySelector(fields);
      if (!isPlain) this.destroy(row);
      return isPlain;
    });

    const rows = matched.flatMap(({ index, top, key, row }) => {
      const record = list.rows[index];
      if (record === undefined) return [];
      const drawn = row ?? takeFrom(reusable, top) ?? this.create(record, index, key);
      return [{ row: drawn, record, index, key }];
    });
    this.shown = rows.map(({ row }) => row);
    for (const row of reusable) this.destroy(row);
    if (this.kept) {
      const index = list.indexOf(this.kept.key);
      const record = list.rows[index];
      if (record !== undefined) fill({ row: this.kept, record, index, key: this.kept.key });
      stand(this.kept, outOfView);
    }
    const hasMoved = this.place(placed);
    clearTimeout(this.rest);
    this.rest = setTimeout(() => {
      this.waiting.forEach(fill);
      this.arrange();
    }, restTime);
    const isDone = this.fillRows(
      rows.filter((row) => !isFilled(row)),
      order,
      hasMoved,
    );
    if (order.isWhole) this.arrange();
    return isDone;
  }

  /** Rows in view come first. The others follow one by one as the list moves on, or when it rests. */
  private fillRows(
    waiting: readonly Filling<Row>[],
    { seen: [first, last], urgent, isWhole }: DrawingOrder,
    hasMoved: boolean,
  ): boolean {
    const seen = waiting.filter(({ index }) => index >= first && index <= last);
    const next = hasMoved ? undefined : waiting.find((row) => !seen.includes(row));
    const due = isWhole ? waiting : [...seen.filter(({ index }) => index === urgent), ...seen];
    const end = performance.now() + (isWhole || this.isHalfDone ? Infinity : fillingTime);
    for (const row of due) {
      fill(row);
      if (performance.now() > end) break;
    }
    const isDone = seen.every(isFilled);
    if (isDone && next) fill(next);
    this.waiting = waiting.filter((row) => !isFilled(row));
    this.isHalfDone = !isDone;
    return isDone;
  }

  private get drawn(): RowView<Row>[] {
    return this.kept ? [this.kept, ...this.shown] : [...this.shown];
  }

  end(): void {
    clearTimeout(this.rest);
  }

  private create(record: Row, index: number, key: unknown): RowView<Row> {
    const view = this.container.createEmbeddedView(this.template, { $implicit: record, index });
    const element = view.rootNodes.find((node) => node instanceof HTMLElement) as HTMLElement;
    Object.assign(element.style, { position: 'absolute', insetInline: '0' });
    element.tabIndex = -1;
    this.strip.append(element);
    view.detectChanges();
    this.heights.observe(element);
    return { key, view, element };
  }

  private destroy({ view, element }: RowView<Row>): void {
    this.heights.unobserve(element);
    view.destroy();
  }

  /**
   * Brings the elements into the order of the rows, for the Tab key and readers of the screen. The
   * one with the focus is never moved. Each move costs more than a whole step of the list, so this
   * waits until the list rests.
   */
  private arrange(): void {
    const { shown } = this;
    const focused = shown.findIndex(hasFocus);
    const fixed = focused < 0 ? shown.length >> 1 : focused;
    for (let at = fixed; at > 0; at--) {
      const [element, next] = [shown[at - 1]?.element, shown[at]?.element];
      if (element && next && element.nextSibling !== next) next.before(element);
    }
    for (let at = fixed + 1; at < shown.length; at++) {
      const [previous, element] = [shown[at - 1]?.element, shown[at]?.element];
      if (previous && element && previous.nextSibling !== element) previous.after(element);
    }
  }

  /** Puts each row where it stands now, and tells whether one has moved. */
  place(placed: readonly PlacedRow[]): boolean {
    return this.shown.filter((row, at) => stand(row, placed[at]?.top ?? outOfView)).length > 0;
  }

  /** Takes a new height; false when the element is no row, or as high as before. */
  measure(element: Element, height: number): boolean {
    const row = this.drawn.find((drawn) => drawn.element === element);
    if (!row || row.height === height) return false;
    row.height = height;
    return true;
  }

  heightOf(key: unknown): number | undefined {
    return this.shown.find((row) => row.key === key)?.height;
  }

  elementOf(key: unknown): HTMLElement | undefined {
    return this.shown.find((row) => row.key === key)?.element;
  }

  /** Index of the row that something on the page belongs to. */
  indexOf(target: EventTarget | null): number | undefined {
    return this.drawn.find(({ element }) => element.contains(target as Node))?.view.context.index;
  }
}

function stand<Row>(row: RowView<Row>, top: number): boolean {
  if (row.top === top) return false;
  row.top = top;
  row.element.style.top = `${reach + top}px`;
  return true;
}

/** At best the one that stands in the place already, else the first, which keeps its shade. */
function takeFrom<Row>(rows: RowView<Row>[], top: number): RowView<Row> | undefined {
  const at = rows.findIndex((row) => row.top === top);
  return rows.splice(Math.max(at, 0), 1)[0];
}

/** What a row is to show. */
interface Filling<Row> {
  row: RowView<Row>;
  record: Row;
  index: number;
  key: unknown;
}

const isFilled = <Row>({ row, record, index }: Filling<Row>) =>
  row.view.context.$implicit === record && row.view.context.index === index;

function fill<Row>(filling: Filling<Row>): void {
  if (isFilled(filling)) return;
  const { row, record, index, key } = filling;
  row.key = key;
  row.view.context.$implicit = record;
  row.view.context.index = index;
  row.view.detectChanges();
}
