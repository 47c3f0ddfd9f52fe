import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  signal,
  untracked,
  type OnInit,
} from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { DataHandler } from '../../core/store/data-handler';
import { ColumnButtonsComponent } from './column-buttons.component';
import {
  isShown,
  type ColumnPage,
  type ColumnType,
  type ListColumn,
  type MultiSortElement,
} from './columns';
import { fitColumns, isSameFit, offsetsOf, stepColumn } from './fit-columns';
import {
  withSortKey,
  type TableHeaderCallbacks,
  type TableHeaderSettings,
} from './table-header-settings';

/** A "MAX" column is drawn at its full width once the table's own has rested for so many ms. */
const settleTime = 100;

/**
 * The heads of a table's columns. It fits as many as the table's width allows, turns the others in,
 * and tells the page by what to sort; the page sorts and draws the rows from the same columns.
 */
@Component({
  selector: 'app-table-header',
  imports: [ColumnButtonsComponent, IconComponent, NgTemplateOutlet],
  templateUrl: './table-header.component.html',
  styleUrls: ['../table/table-row.css', './table-header.component.css'],
  host: { role: 'rowgroup' },
})
export class TableHeaderComponent implements OnInit {
  readonly settings = input.required<TableHeaderSettings>();
  readonly callbacks = input.required<TableHeaderCallbacks>();
  /** Id of the element whose width the columns share. */
  readonly document_id = input.required<string>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);

  private readonly element_width = signal(0);
  private readonly multi_sort_state = signal(false);
  private isChanging = false;
  private settling?: ReturnType<typeof setTimeout>;

  protected readonly page = computed(() => this.settings().page);
  protected readonly columns = computed(() => {
    const columns = this.page()?.columns.map((column, at) => ({ column, place: at + 2 })) ?? [];
    return columns.filter(({ column }) => isShown(column));
  });
  protected readonly weightUnit = computed(() => {
    const { weight } = this.dataHandler.getSettings();
    return weight === undefined ? '' : this.converters.getUnits(weight);
  });

  constructor() {
    effect((onCleanup) => {
      const id = this.document_id();
      if (!id) return;
      const listener = this.converters.registerContainerWidthListener(
        (width) => this.takeWidth(width),
        document,
        id,
      );
      const measure = () => this.converters.calcWidthForSingleIdentifier(listener);
      untracked(measure);
      const again = setTimeout(measure, 250);
      onCleanup(() => {
        clearTimeout(again);
        this.converters.unregisterContainerWidthListener(listener);
      });
    });
    effect(() => {
      this.settings().override_left_table_offset();
      this.config.window_size();
      untracked(() => this.calculateHeader());
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.settling));
  }

  ngOnInit(): void {
    const published: TableHeaderCallbacks = {
      getColumn: (index) => this.page()?.columns[index],
      setMultiSort: (state, list) => this.setMultiSort(state, list),
      navigateLeft: () => this.turnColumn(-1),
      navigateRight: () => this.turnColumn(1),
      navigateLeftPage: () => this.turnPage(-1),
      navigateRightPage: () => this.turnPage(1),
      hideLeftButton: () => this.hides('show_left_button'),
      hideRightButton: () => this.hides('show_right_button'),
      calculateHeader: () => this.calculateHeader(),
      setPages: (pages) => {
        this.settings().pages.set(pages);
        this.calculateHeader();
      },
    };
    Object.assign(this.callbacks(), published);
  }

  private hides(button: 'show_left_button' | 'show_right_button'): boolean | undefined {
    const page = this.page();
    return page && !page[button];
  }

  // Widths

  private takeWidth(width: number): void {
    this.element_width.set(width);
    this.isChanging = this.page()?.columns.some((column) => column.width === 'MAX') ?? false;
    this.calculateHeader();
    clearTimeout(this.settling);
    this.settling = setTimeout(() => {
      this.isChanging = false;
      this.calculateHeader();
    }, settleTime);
  }

  private calculateHeader(): void {
    const settings = this.settings();
    const { page } = settings;
    const width = this.element_width();
    if (!page || width === 0) return;
    const room = {
      width,
      size: this.config.window_size(),
      keepsLeft: settings.override_left_table_offset(),
      isChanging: this.isChanging,
    };
    const fitted = fitColumns(page, room);
    if (!isSameFit(page, fitted)) this.replacePage(fitted);
    const { left, right } = offsetsOf(fitted, room);
    settings.table_offset_left.set(left);
    settings.table_offset_right.set(right);
  }

  private replacePage(page: ColumnPage): void {
    const { pages, current_page } = this.settings();
    pages.update((all) => all.map((old, at) => (at === current_page() ? page : old)));
  }

  private turnColumn(step: 1 | -1): void {
    const page = this.page();
    if (page) this.replacePage(stepColumn(page, step));
    this.turned();
  }

  /** After the last page comes the first. */
  private turnPage(step: 1 | -1): void {
    const { pages, current_page } = this.settings();
    const { length } = pages();
    if (length > 0) current_page.update((page) => (page + step + length) % length);
    this.turned();
  }

  private turned(): void {
    this.calculateHeader();
    this.callbacks().updateEndlessScroll?.();
  }

  // Order

  protected sortTable(key?: string, type?: ColumnType): void {
    if (!key) return;
    const { sortTable, multiSortTable } = this.callbacks();
    if (!this.multi_sort_state()) sortTable?.(key);
    else if (multiSortTable) {
      this.settings().multi_sort.update((list) => withSortKey(list, key, type));
      multiSortTable();
    }
  }

  private setMultiSort(state: boolean, list?: readonly MultiSortElement[]): void {
    this.multi_sort_state.set(state);
    if (list) this.settings().multi_sort.set(list);
    if (state) return;
    this.settings().multi_sort.set([]);
    this.callbacks().multiSortTable?.();
  }

  /** How the rows are sorted by a key: its arrow, and its place among several. */
  protected markOf(key?: string): { isAscending: boolean; index?: number } | undefined {
    const { sort, multi_sort } = this.settings();
    if (!this.multi_sort_state()) {
      return sort().key === key ? { isAscending: sort().order } : undefined;
    }
    const element = multi_sort()?.find((entry) => entry.key === key);
    return element && { isAscending: element.order === 'ASC', index: element.index };
  }

  protected sortStateOf(column: ListColumn): 'ascending' | 'descending' | 'none' | null {
    const keys = [column.sort, ...(column.icons ?? []).map(({ sort }) => sort)].filter(Boolean);
    const mark = keys.map((key) => this.markOf(key)).find(Boolean);
    if (!mark) return keys.length > 0 ? 'none' : null;
    return mark.isAscending ? 'ascending' : 'descending';
  }

  protected boundsOf({ cluster_0, cluster_1 }: ListColumn): (number | string)[] {
    return [cluster_0, cluster_1].filter((bound) => bound !== undefined);
  }

  protected titleOf({ text, label }: ListColumn): string {
    return text ?? (label ? this.converters.getLabel(label) : '');
  }
}
