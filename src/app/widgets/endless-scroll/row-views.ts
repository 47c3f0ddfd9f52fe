/**
 * The drawn rows of a long list. A row keeps its elements as long as its key is in view, so that
 * focus and open fields survive new data; a row that leaves hands its elements to one that comes.
 */
import type { EmbeddedViewRef, TemplateRef, ViewContainerRef } from '@angular/core';
import type { KeyedList } from './keyed-list';
import type { PlacedRow } from './row-window';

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

/** What a user may have begun in a row is not handed on to another record. */
const fields = 'input, select, textarea';
const outOfView = -20_000;
const restTime = 200;

const hasFocus = ({ element }: { element: HTMLElement }) =>
  element.contains(document.activeElement);

export class RowViews<Row> {
  /** In the order of the list. */
  private shown: RowView<Row>[] = [];
  /** Out of view, but somebody is in it. */
  private kept?: RowView<Row>;
  private rest?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly template: TemplateRef<RowContext<Row>>,
    private readonly container: ViewContainerRef,
    private readonly strip: HTMLElement,
    private readonly heights: ResizeObserver,
  ) {}

  /** Draws these rows, and beside them only one that has the focus. */
  draw(placed: readonly PlacedRow[], list: KeyedList<Row>): void {
    const free = this.kept ? [this.kept, ...this.shown] : this.shown;
    const matched = placed.map(({ index }) => {
      const key = list.keyAt(index);
      const at = free.findIndex((row) => row.key === key);
      return { index, key, row: at < 0 ? undefined : free.splice(at, 1)[0] };
    });
    this.kept = free.find((row) => hasFocus(row) && list.indexOf(row.key) >= 0);
    const reusable = free.filter((row) => {
      if (row === this.kept) return false;
      const isPlain = !hasFocus(row) && !row.element.querySelector(fields);
      if (!isPlain) this.destroy(row);
      return isPlain;
    });

    this.shown = matched.flatMap(({ index, key, row }) => {
      const record = list.rows[index];
      if (record === undefined) return [];
      const drawn = row ?? reusable.pop() ?? this.create(record, index);
      drawn.key = key;
      fill(drawn, record, index);
      return [drawn];
    });
    if (this.kept) {
      const index = list.indexOf(this.kept.key);
      const record = list.rows[index];
      if (record !== undefined) fill(this.kept, record, index);
      stand(this.kept, outOfView);
    }
    for (const row of reusable) this.destroy(row);
    this.place(placed);
    clearTimeout(this.rest);
    this.rest = setTimeout(() => this.arrange(), restTime);
  }

  end(): void {
    clearTimeout(this.rest);
  }

  private create(record: Row, index: number): RowView<Row> {
    const view = this.container.createEmbeddedView(this.template, { $implicit: record, index });
    const element = view.rootNodes.find((node) => node instanceof HTMLElement) as HTMLElement;
    Object.assign(element.style, { position: 'absolute', insetInline: '0' });
    element.tabIndex = -1;
    this.strip.append(element);
    view.detectChanges();
    this.heights.observe(element);
    return { key: undefined, view, element };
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

  /** Puts each row where it stands now. */
  place(placed: readonly PlacedRow[]): void {
    this.shown.forEach((row, at) => stand(row, placed[at]?.top ?? outOfView));
  }

  /** Takes a new height; false when the element is no row, or as high as before. */
  measure(element: Element, height: number): boolean {
    const row = this.shown.find((drawn) => drawn.element === element);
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
    const drawn = this.kept ? [this.kept, ...this.shown] : this.shown;
    return drawn.find(({ element }) => element.contains(target as Node))?.view.context.index;
  }
}

function stand<Row>(row: RowView<Row>, top: number): void {
  if (row.top === top) return;
  row.top = top;
  row.element.style.top = `${top}px`;
}

function fill<Row>({ view }: RowView<Row>, record: Row, index: number): void {
  const { context } = view;
  if (context.$implicit === record && context.index === index) return;
  context.$implicit = record;
  context.index = index;
  view.detectChanges();
}
