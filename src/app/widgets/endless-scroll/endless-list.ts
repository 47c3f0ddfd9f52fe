/** A long list on the page: joins what it shows, where that stands, and what moves it. */
import type { TemplateRef, ViewContainerRef } from '@angular/core';
import { KeyedList } from './keyed-list';
import { rowSteps } from './row-keys';
import { RowViews, type DrawingOrder, type RowContext } from './row-views';
import { reach, RowWindow, type PlacedRow } from './row-window';
import type { ScrolledList, ScrollSettings } from './scroll-settings';
import type { StepDirection } from './touch-scroll';
import { WheelSteps } from './wheel-steps';

const glideTime = 100;
/** Nobody reads numbers that change with every frame. */
const tellTime = 200;

export class EndlessList<Row> implements ScrolledList {
  /** The element that shows a part of the list. */
  readonly area: HTMLElement;
  /** Told of a jump, which a finger or a rolling list must not carry on from. */
  jumped?: () => void;

  /** Moves the rows: the browser scrolls quicker than it moves elements. */
  private readonly view = document.createElement('div');
  private readonly strip = document.createElement('div');
  private readonly views: RowViews<Row>;
  private readonly window: RowWindow;
  private readonly wheel: WheelSteps;
  private readonly sizes = new ResizeObserver((entries) => this.resized(entries));
  private readonly ended = new AbortController();
  private list: KeyedList<Row>;
  private height = 0;
  private frame?: number;
  private telling?: ReturnType<typeof setTimeout>;
  /** Px to which the view was scrolled last. */
  private stands = 0;
  private lastStep = 0;
  /** The step to be drawn next stands alone. */
  private glides = false;
  /** Where a key that is held leads to next. */
  private ahead?: { index: number; from: EventTarget | null };
  /** Until somebody moves the list, it shows its first row, whatever comes before that one. */
  private isMoved = false;

  constructor(
    template: TemplateRef<RowContext<Row>>,
    container: ViewContainerRef,
    private readonly settings: ScrollSettings<Row>,
  ) {
    const anchor = container.element.nativeElement as Comment;
    this.area = anchor.parentElement as HTMLElement;
    this.list = new KeyedList([], settings.positionIdentifierKey);
    this.window = new RowWindow(settings.itemMinimumHeight);
    this.wheel = new WheelSteps(settings.scrollHeight);
    this.views = new RowViews(template, container, this.strip, this.sizes);
    this.prepareArea();
    this.sizes.observe(this.area);
    const disconnect = settings.connect(this);
    this.ended.signal.addEventListener('abort', disconnect);
  }

  private prepareArea(): void {
    const { area, view, strip, ended } = this;
    const { signal } = ended;
    const touchAction = 'pinch-zoom';
    Object.assign(area.style, { position: 'relative', contain: 'strict', touchAction });
    Object.assign(view.style, {
      position: 'absolute',
      inset: '0 var(--scroll-bar, 0px) 0 0',
      overflow: 'scroll',
      scrollbarWidth: 'none',
      overflowAnchor: 'none',
      contain: 'strict',
      touchAction,
      // Without a colour of its own the browser would draw all rows anew at each step.
      background: 'var(--behind, var(--ground))',
    });
    Object.assign(strip.style, { position: 'relative', height: `${2 * reach}px` });
    // For Safari before 18.2, which does not know `scrollbarWidth`.
    view.classList.add('without-scrollbar');
    // What has the rows in it has the focus as well: readers of the screen know nothing else.
    view.tabIndex = 0;
    view.role = area.role;
    area.role = null;
    view.append(strip);
    area.prepend(view);
    view.addEventListener('scroll', () => this.follow(), { signal });
    area.addEventListener('wheel', (event) => this.turn(event), { passive: false, signal });
    area.addEventListener('keydown', (event) => this.press(event), { signal });
    area.addEventListener('focusin', (event) => this.enter(event), { signal });
    area.addEventListener('focusout', (event) => this.leave(event), { signal });
  }

  end(): void {
    this.ended.abort();
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    clearTimeout(this.telling);
    this.sizes.disconnect();
    this.views.end();
    this.view.remove();
  }

  // What is shown

  /** Draws a new list. Unless it begins anew, the row that is read stays where it stands. */
  take(rows: readonly Row[], fromTop: boolean): void {
    const focused = this.views.indexOf(document.activeElement);
    const old = this.list;
    const list = new KeyedList(rows, this.settings.positionIdentifierKey);
    this.list = list;
    const isDrawn = ({ index }: PlacedRow) => rows[index] === old.rows[index];
    const isOutOfView = rows.length === old.length && this.window.rows.every(isDrawn);
    // Mostly there is news of a row that nobody sees.
    if (isOutOfView && !fromTop && focused === undefined) return;
    if (fromTop) {
      this.jumped?.();
      this.isMoved = false;
    }
    const inView = this.isMoved ? this.window.rowsInView : [];
    const stays = inView.find(({ index }) => list.indexOf(old.keyAt(index)) >= 0);
    const index = stays ? list.indexOf(old.keyAt(stays.index)) : (inView[0]?.index ?? 0);
    this.show(index, this.offsetOf(stays ?? inView[0]), true);
    if (focused !== undefined) this.keepFocus(focused);
  }

  private offsetOf(row?: PlacedRow): number {
    return row ? row.top - this.window.scrolled : 0;
  }

  private show(index: number, offset = 0, isWhole = false): void {
    if (index > 0) this.isMoved = true;
    if (this.height === 0) return;
    const { length } = this.list;
    const heightOf = (at: number) => this.views.heightOf(this.list.keyAt(at));
    this.window.show(index, { offset, length, area: this.height, heightOf });
    this.draw({ isWhole });
    this.publish();
  }

  /** All that moves the list until the next frame is drawn together. */
  private drawSoon(): void {
    this.frame ??= requestAnimationFrame(() => {
      const { ahead, glides, stands } = this;
      if (ahead) this.focusRow(ahead.index, ahead.from);
      else this.draw();
      if (glides) this.glide(this.stands - stands);
    });
  }

  /** Draws nothing but rows; the page hears of them a little later. */
  private draw(order?: Omit<DrawingOrder, 'seen'>): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    this.frame = undefined;
    this.ahead = undefined;
    this.glides = false;
    const { window, views, settings, list } = this;
    const { first: from, last: to } = window.range;
    const isDone = views.draw(window.rows, list, { ...order, seen: [from - 1, to - 1] });
    this.settle();
    if (!isDone) this.drawSoon();
    this.telling ??= setTimeout(() => this.publish(), tellTime);
    const [first] = window.rows;
    const last = window.rows.at(-1);
    if (first && last) settings.eventItemsChanged?.(list.rows.slice(first.index, last.index + 1));
  }

  /** Places the rows by the heights that they have by now. */
  private settle(): void {
    const { window, views, view, list } = this;
    window.resize((index) => views.heightOf(list.keyAt(index)));
    views.place(window.rows);
    const { area, capacity, range, fits } = window;
    // Where nothing is to be scrolled, the wheel moves the page.
    view.style.overflow = fits ? 'hidden' : 'scroll';
    this.stands = reach + window.scrolled;
    if (Math.abs(view.scrollTop - this.stands) >= 1) view.scrollTop = this.stands;
    const position = { area, capacity, rows: list.length, ...range };
    this.settings.updateScrollbar?.(fits ? undefined : position);
  }

  /** A single step is seen as a movement. In a quick series the rows would stay behind. */
  private glide(way: number): void {
    // The rows may have gone back to the origin with this step.
    if (Math.abs(way) > this.height) return;
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    this.strip.animate({ transform: [`translateY(${way}px)`, 'none'] }, glideTime);
  }

  /** Tells the page what is in view. */
  private publish(): void {
    clearTimeout(this.telling);
    this.telling = undefined;
    const { window, settings, list } = this;
    settings.currentScrollMinIndex.set(window.range.first);
    settings.currentScrollMaxIndex.set(window.range.last);
    settings.maxScrollIndex.set(list.length);
  }

  /** The browser tells of new sizes after the layout and before it paints. */
  private resized(entries: readonly ResizeObserverEntry[]): void {
    let changed = false;
    for (const { target, borderBoxSize } of entries) {
      const height = borderBoxSize[0]?.blockSize;
      // A list that is hidden for a while keeps its rows and its place.
      if (!height) continue;
      if (target === this.area) this.height = height;
      else changed = this.views.measure(target, height) || changed;
    }
    const [first] = this.window.rowsInView;
    if (this.height !== this.window.area) this.show(first?.index ?? 0, this.offsetOf(first));
    else if (changed) {
      this.settle();
      this.publish();
    }
  }

  // What moves it

  scrollToIndex(index: number): void {
    this.jumped?.();
    this.show(index);
  }

  scrollToKey(value: unknown): void {
    const index = this.list.indexOf(value);
    if (index >= 0) this.scrollToIndex(index);
  }

  updateOnCurrentIndex(): void {
    this.show(this.window.rowsInView[0]?.index ?? 0);
  }

  /** The browser scrolls by itself to what somebody types or searches, and with the space bar. */
  private follow(): void {
    const way = this.view.scrollTop - this.stands;
    if (Math.abs(way) < 1) return;
    if (Math.abs(way) < this.height) {
      this.isMoved = true;
      this.window.move(way);
    } else {
      // Somebody types in a row out of view. Without one, a list that was hidden has lost its place.
      const index = this.views.indexOf(document.activeElement);
      if (index !== undefined) this.window.reveal(index);
    }
    this.drawSoon();
  }

  step(direction: StepDirection): void {
    if (this.window.fits) return;
    const now = performance.now();
    this.glides = now - this.lastStep > glideTime;
    this.lastStep = now;
    this.isMoved = true;
    this.window.move(direction * this.settings.scrollHeight);
    this.drawSoon();
  }

  private turn(event: WheelEvent): void {
    if (event.ctrlKey || this.window.fits) return;
    event.preventDefault();
    const direction = this.wheel.take(event);
    if (direction) this.step(direction);
  }

  /** A key that is held may come more often than rows can be drawn. */
  private press(event: KeyboardEvent): void {
    const { first, last } = this.window.range;
    const from = this.ahead?.index ?? this.views.indexOf(event.target) ?? first - 1;
    const index = rowSteps(event, { from, length: this.list.length, page: last - first });
    if (index === undefined) return;
    event.preventDefault();
    if (event.repeat) {
      this.ahead = { index, from: event.target };
      this.drawSoon();
    } else this.focusRow(index, event.target);
  }

  /**
   * With a cell that has the focus now, it goes to the one in the same place. An entry of a list is
   * nothing to press: there it goes to the first button.
   */
  private focusRow(index: number, from?: EventTarget | null): void {
    this.isMoved = true;
    this.window.reveal(index);
    this.draw({ urgent: index });
    const row = this.views.elementOf(this.list.keyAt(index));
    const cell = from instanceof HTMLElement && from.role ? placeOf(from) : -1;
    const button = row?.role === 'listitem' ? row.querySelector('button:enabled') : null;
    const target = row?.children[cell] ?? button ?? row;
    if (target instanceof HTMLElement) target.focus({ preventScroll: true });
  }

  /** The focus that comes to the list goes on to a row, and a row that has it comes into view. */
  private enter({ target }: FocusEvent): void {
    const index = this.views.indexOf(target);
    if (index === undefined) {
      if (target === this.view && this.list.length > 0) this.focusRow(this.window.range.first - 1);
      return;
    }
    if (this.view.tabIndex === 0) this.view.tabIndex = -1;
    // Under the mouse the list must not move away.
    if (this.window.shows(index) || !(target as Element).matches(':focus-visible')) return;
    this.window.reveal(index);
    // The next press of the Tab key may come at once.
    this.draw({ isWhole: true });
  }

  private leave({ relatedTarget }: FocusEvent): void {
    if (!this.area.contains(relatedTarget as Node | null)) this.view.tabIndex = 0;
  }

  /** A row that is gone leaves the focus to the one in its place. */
  private keepFocus(index: number): void {
    if (this.strip.contains(document.activeElement)) return;
    const { first, last } = this.window.range;
    if (last > 0) this.focusRow(Math.min(Math.max(index, first - 1), last - 1));
  }
}

/** Of a cell among those of its row; a row itself has none. */
const placeOf = (cell: HTMLElement) =>
  cell.role === 'row' ? -1 : [...(cell.parentElement?.children ?? [])].indexOf(cell);
