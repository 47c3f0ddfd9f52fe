/** The head of a table: its column pages, how far they are turned, and the order of the rows. */
import { computed, inject, Injectable, signal, type Signal } from '@angular/core';
import { Config } from '../../core/app/config';
import { sizeClassOf } from '../../core/window/window-size';
import {
  isSamePage,
  isText,
  type ColumnPage,
  type ColumnType,
  type MultiSortElement,
  type SortOrder,
} from './columns';
import {
  fitTurned,
  isSameFit,
  isSmall,
  turnColumns,
  type MeasuredText,
  type Room,
  type Turn,
} from './fit-columns';

/** Ms between the presses of somebody in a hurry. */
const pressInterval = 600;

/** How far the columns of every table were turned, until the app starts anew. */
@Injectable({ providedIn: 'root' })
class TurnedColumns {
  /** By table and page. */
  readonly turns = signal<ReadonlyMap<string, Turn>>(new Map());
}

export interface TableHeaderOptions<Row extends object> {
  /** Names the table among all others. */
  name: string;
  pages: () => readonly ColumnPage<Row>[];
  sort: SortOrder;
  /** How many rows are ticked. */
  ticked?: () => number;
  /** Whether several columns sort the rows, one after the other. */
  multi_sort_state: Signal<boolean>;
}

export class TableHeaderSettings<Row extends object> {
  private readonly config = inject(Config);
  private readonly turned = inject(TurnedColumns).turns;

  readonly pages: Signal<readonly ColumnPage<Row>[]>;
  private readonly chosen_page = signal(0);
  /** There may be fewer pages by now. */
  readonly current_page = computed(() =>
    Math.min(this.chosen_page(), Math.max(this.pages().length - 1, 0)),
  );
  readonly columns = computed(() => this.pages()[this.current_page()]?.columns ?? []);

  readonly sort;
  /** Nothing until several are sorted by for the first time. */
  readonly multi_sort = signal<readonly MultiSortElement[] | undefined>(undefined);
  readonly multi_sort_state;

  /** Px of the whole table; 0 until it was measured. */
  readonly element_width = signal(0);
  readonly isChanging = signal(false);
  /** What the columns' texts need; nothing until they were measured for the first time. */
  readonly texts = signal<readonly MeasuredText[] | undefined>(undefined);
  /** How many times larger than usual the user has his texts. */
  readonly scale = signal(1);
  /** Rows have a check box at their left, also on small windows. */
  readonly override_left_table_offset = signal(false);
  readonly ticked = computed(() => this.options.ticked?.() ?? 0);
  /** Something that belongs to the header follows below it. */
  readonly hide_bottom_border = signal(false);

  /** By the room that the open menu leaves; by the window until the table was measured. */
  readonly size = computed(() =>
    this.element_width() ? sizeClassOf(this.element_width()) : this.config.window_size(),
  );
  readonly isSmall = computed(() => isSmall(this.size()));
  private readonly room = computed((): Room => ({
    width: this.element_width(),
    size: this.size(),
    keepsLeft: this.override_left_table_offset(),
    isChanging: this.isChanging(),
    texts: this.texts(),
    scale: this.scale(),
  }));
  private readonly key = computed(() => `${this.options.name} ${this.current_page()}`);
  /** Another value whenever somebody has turned the columns or the pages. */
  readonly place = computed(() => [this.current_page(), this.turned().get(this.key())].join());
  /** What is drawn of the current page; nothing before there are columns, and px for them. */
  readonly page = computed(
    () => {
      const columns = this.columns();
      const room = this.room();
      if (columns.length === 0 || !room.width || !room.texts) return undefined;
      return fitTurned(columns, this.turned().get(this.key()), room);
    },
    { equal: (a, b) => a === b || Boolean(a && b && isSameFit(a, b)) },
  );

  /** When the columns were turned to their end, in ms. */
  private lastTurn = 0;

  /** There are buttons at this side, for columns or for pages. */
  readonly hasLeftButtons = computed(
    () => this.pages().length > 1 || Boolean(this.page()?.show_left_button),
  );
  readonly hasRightButtons = computed(
    () => this.pages().length > 1 || Boolean(this.page()?.show_right_button),
  );

  constructor(private readonly options: TableHeaderOptions<Row>) {
    this.sort = signal(options.sort);
    this.multi_sort_state = options.multi_sort_state;
    // Whatever the farm tells makes the pages anew, mostly just as they were.
    this.pages = computed(options.pages, {
      equal: (a, b) => a.length === b.length && a.every((page, at) => isSamePage(page, b[at])),
    });
  }

  // Columns

  navigateLeft(): void {
    this.turn(-1);
  }

  navigateRight(): void {
    this.turn(1);
  }

  private turn(step: 1 | -1): void {
    const page = this.page();
    if (!page) return;
    const turn = turnColumns(this.columns(), page, step, this.room());
    if (turn) this.turned.update((turned) => new Map(turned).set(this.key(), turn));
    const now = this.page();
    const hasButton = step > 0 ? now?.show_right_button : now?.show_left_button;
    if (!hasButton) this.lastTurn = Date.now();
  }

  navigateLeftPage(): void {
    this.turnPage(-1);
  }

  navigateRightPage(): void {
    this.turnPage(1);
  }

  /** After the last page comes the first. */
  private turnPage(step: 1 | -1): void {
    const { length } = this.pages();
    if (length > 0) this.chosen_page.set((this.current_page() + step + length) % length);
  }

  // Order

  /** A click on a head. One press too many on a column button that has just gone is none. */
  sortTable(key: string, type?: ColumnType): void {
    const now = Date.now();
    const isMeant = now - this.lastTurn > pressInterval;
    if (!isMeant) this.lastTurn = now;
    else if (this.multi_sort_state())
      this.multi_sort.update((list) => withSortKey(list, key, type));
    else this.sortBy(key);
  }

  /** A new key sorts ascending, the present one turns round. */
  sortBy(key: string): void {
    this.sort.update((old) => ({ key, order: old.key === key ? !old.order : true }));
  }

  /** How the rows are sorted by a key: its arrow, and its place among several. */
  markOf(key?: string): { isAscending: boolean; index?: number } | undefined {
    if (!this.multi_sort_state()) {
      const { key: present, order } = this.sort();
      return present === key ? { isAscending: order } : undefined;
    }
    const element = this.multi_sort()?.find((entry) => entry.key === key);
    return element && { isAscending: element.order === 'ASC', index: element.index };
  }
}

/** A click on a key: a new one comes last and ascending, a known one turns round. */
function withSortKey(
  list: readonly MultiSortElement[] = [],
  key: string,
  type: ColumnType = 'number',
): MultiSortElement[] {
  if (!list.some((element) => element.key === key)) {
    const datatype = isText(type) ? 'string' : 'number';
    return [...list, { key, datatype, order: 'ASC', index: list.length + 1 }];
  }
  return list.map((element) =>
    element.key === key
      ? { ...element, order: element.order === 'DESC' ? 'ASC' : 'DESC' }
      : element,
  );
}
