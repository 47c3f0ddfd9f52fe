/** The record through which a page, its long list and the list's scroll bar know each other. */
import { signal } from '@angular/core';
import type { ScrollPosition } from './scroll-bar';

export interface ScrollOptions<Row> {
  /** Px of one step; the rows' least height when not given. */
  scrollHeight?: number;
  /** Least px of a row. */
  itemMinimumHeight?: number;
  /** Touches anywhere on the page move the list, not only those in it. */
  enableTouchMoveGlobal?: boolean;
  /** Field that tells one row from another; without one the place counts. */
  positionIdentifierKey?: string;
  /** Hears of the rows that are drawn, whenever they change. */
  eventItemsChanged?: (rows: readonly Row[]) => void;
  /** The finger went left, to what lies right. */
  swipeRightCallback?: () => void;
  swipeLeftCallback?: () => void;
  /** Whenever this gives another value, the rows are read from the first on. */
  order?: () => unknown;
  /** Whenever this gives another value, the row that is read comes to the upper edge. */
  columns?: () => unknown;
}

/** What the list that is shown can do; calls while there is none are forgotten. */
export interface ScrolledList {
  scrollToIndex(index: number): void;
  scrollToKey(value: unknown): void;
  updateOnCurrentIndex(): void;
}

export class ScrollSettings<Row = unknown> {
  readonly itemMinimumHeight: number;
  readonly scrollHeight: number;
  readonly enableTouchMoveGlobal: boolean;
  readonly positionIdentifierKey?: string;
  eventItemsChanged?: (rows: readonly Row[]) => void;
  swipeRightCallback?: () => void;
  swipeLeftCallback?: () => void;

  /** Numbers of the first and last row in view, counted from 1. They follow a moving list at a distance. */
  readonly currentScrollMinIndex = signal(0);
  readonly currentScrollMaxIndex = signal(0);
  readonly maxScrollIndex = signal(0);
  /**
   * The scroll bar's own: it hears of every movement of the list, for which signals would be too slow.
   * No position means that all rows are in view.
   */
  updateScrollbar?: (position?: ScrollPosition) => void;
  readonly order?: () => unknown;
  readonly columns?: () => unknown;

  private list?: ScrolledList;

  constructor({
    itemMinimumHeight = 50,
    scrollHeight = itemMinimumHeight,
    enableTouchMoveGlobal = true,
    positionIdentifierKey,
    ...callbacks
  }: ScrollOptions<Row> = {}) {
    this.itemMinimumHeight = itemMinimumHeight;
    this.scrollHeight = scrollHeight;
    this.enableTouchMoveGlobal = enableTouchMoveGlobal;
    this.positionIdentifierKey = positionIdentifierKey;
    Object.assign(this, callbacks);
  }

  /** The list that is drawn now takes the calls; the result ends that. */
  connect(list: ScrolledList): () => void {
    this.list = list;
    return () => {
      if (this.list === list) this.list = undefined;
    };
  }

  scrollToIndex(index: number): void {
    this.list?.scrollToIndex(index);
  }

  scrollToTop(): void {
    this.list?.scrollToIndex(0);
  }

  scrollToBottom(): void {
    this.list?.scrollToIndex(this.maxScrollIndex() - 1);
  }

  scrollToKey(value: unknown): void {
    this.list?.scrollToKey(value);
  }

  /** Draws the rows anew, the one that is read at the upper edge. */
  updateOnCurrentIndex(): void {
    this.list?.updateOnCurrentIndex();
  }
}
