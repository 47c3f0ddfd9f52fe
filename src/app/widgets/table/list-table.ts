/**
 * What a table page consists of beside its cells: the columns, the order, the filters, and what the
 * user can do with them. A page makes one, hands it to `app-list-table`, and keeps its own data.
 */
import type { LabelKey } from '../../core/format/label-keys';
import { computed, inject, signal, type Signal } from '@angular/core';
import type { StateChange } from '../../controls/toggle/toggle';
import type { IconName } from '../../controls/icon/icons';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { sameJson } from '../../core/store/tables';
import type { Question } from '../../core/transport/asked';
import { ScrollSettings, type ScrollOptions } from '../endless-scroll/scroll-settings';
import { FilterService } from '../filters/filter-service';
import {
  restoreFilterInstances,
  type FilterField,
  type FilterInstance,
  type Switches,
} from '../filters/filters';
import { filterTest } from '../filters/match-filter';
import type {
  ColumnPage,
  ColumnType,
  FieldOf,
  ListColumn,
  SortOrder,
} from '../table-header/columns';
import { TableHeaderSettings } from '../table-header/table-header-settings';

/** A box beside the filter bar that keeps only some rows. */
export interface TableSwitch<Row> {
  /** Under this name it is kept in saved filters. */
  name: string;
  icon: IconName;
  /** Label key. */
  label: LabelKey;
  keeps: (row: Row) => boolean;
  /** A button beside the box that sorts by a field without a column. */
  sort?: {
    key: FieldOf<Row>;
    label: LabelKey;
    /** Shown while the order is ascending; the other one while it is descending. */
    caret: 'caret-up' | 'caret-down';
  };
}

/** Drawn as the ground of a row: ticked, full of fields, in a station, offline, or not to be edited. */
export type RowState = 'chosen' | 'edited' | 'good' | 'bad' | 'locked';

export interface TableOptions<Row extends object> {
  /** Id for the table's element, unique on the page. */
  id: string;
  /** Label key of what the table lists. No other table of the app has it. */
  name: LabelKey;
  /** Every row, in any order. */
  rows: () => readonly Row[];
  /** Field that tells one row from another; without one the place counts. */
  key?: FieldOf<Row>;
  /**
   * A row that keeps its place, as it stood when somebody began to work in it: whatever the table sorts
   * and filters by may change meanwhile.
   */
  held?: () => Row | undefined;
  /** Tells readers of the screen which row they are in. */
  rowName?: (row: Row) => string;
  rowState?: (row: Row) => RowState | undefined;
  /** How many rows are ticked, where they have boxes: a narrow table says it over these. */
  ticked?: () => number;
  /** Label key of what is said when there is no row at all. */
  empty?: LabelKey | (() => LabelKey);
  /** The rows are still on their way. */
  isWaiting?: () => boolean;
  /** In place of `isWaiting`, where the table also says who refuses or does not answer. */
  awaited?: Question;
  /** Where several machines tell the rows: says above those of the others whose are not there. */
  missing?: Question;

  pages: () => readonly ColumnPage<Row>[];
  sort: SortOrder<FieldOf<Row>>;

  /** Under this word the farm server keeps the page's saved filters. */
  filterType: string;
  /** The columns that can be filtered by, also those on no page. */
  catalogue?: () => readonly ListColumn<Row>[];
  /** Comes before the columns' fields, such as a search in several of them. */
  firstField?: { key: FieldOf<Row>; label: LabelKey; type?: ColumnType };
  /** Whether the user may save filters; without it the page has none. */
  canSaveFilters?: () => boolean;
  switches?: readonly TableSwitch<Row>[];

  /** Least px of a row. */
  rowHeight?: number;
  swipe?: 'column' | 'page' | 'none';
  /** False where the table is a part of a page that scrolls: only touches in it move its rows. */
  touchAnywhere?: boolean;
  /** Hears of the rows that are drawn, whenever they change. */
  rowsInView?: (rows: readonly Row[]) => void;
}

export class ListTable<Row extends object> {
  readonly filter = signal<Switches>({});
  readonly filter_instances = signal<readonly FilterInstance[]>([]);

  readonly tableHeaderSettings: TableHeaderSettings<Row>;
  readonly scrollSettings: ScrollSettings<Row>;

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly filterService = inject(FilterService);

  /** The rows that pass every filter, in order. */
  readonly rows: Signal<readonly Row[]> = computed(() => {
    const { rows, switches = [] } = this.options;
    const { sort, multi_sort } = this.tableHeaderSettings;
    const filter = this.filter();
    const active = switches.filter(({ name }) => filter[name]);
    const passes = filterTest(this.filter_instances());
    const { all, held, present } = this.withHeld(rows());
    const kept = all.filter(
      (row) => row === held || (active.every(({ keeps }) => keeps(row)) && passes(row)),
    );
    const inOrder = (): Row[] => {
      const several = this.isSortedBySeveral() ? multi_sort() : undefined;
      // Until the first column is chosen the rows keep their order.
      if (several?.length) return this.converters.multiSortArray(kept, several);
      const { key, order } = sort();
      return this.converters.orderArray(kept, key, order);
    };
    return present ? inOrder().map((row) => (row === held ? present : row)) : inOrder();
  });

  /** Place of the held row among all. */
  private heldAt = Infinity;

  private readonly isSortedBySeveral = computed(() => Boolean(this.filter()['filter_multi_sort']));
  /** Another list whenever the rows have another order, or are others. */
  private readonly order = computed(() => {
    const { sort, multi_sort } = this.tableHeaderSettings;
    return [sort(), multi_sort(), this.filter(), this.filter_instances()];
  });

  private readonly firstField = computed((): FilterField | undefined => {
    const { firstField: field } = this.options;
    return field && { type: 'string', ...field, value: this.converters.getLabel(field.label) };
  });
  /** The fields that the filter bar offers. */
  readonly fields = computed(() => {
    const first = this.firstField();
    return this.filterService.getFilter(
      this.options.filterType,
      first ? [first] : [],
      () => this.columns(),
      (name) => this.fieldByName(name),
    );
  });
  private readonly columns = computed(() => {
    const { catalogue, pages } = this.options;
    const columns = catalogue?.() ?? pages().flatMap((page) => page.columns);
    return Object.fromEntries(columns.map((column) => [column.name, column]));
  });

  constructor(readonly options: TableOptions<Row>) {
    const { name, pages, sort, ticked, key, rowHeight, rowsInView, touchAnywhere } = options;
    const header = new TableHeaderSettings<Row>({
      name,
      pages,
      sort,
      ticked,
      multi_sort_state: this.isSortedBySeveral,
    });
    this.tableHeaderSettings = header;
    this.scrollSettings = new ScrollSettings({
      itemMinimumHeight: rowHeight,
      positionIdentifierKey: key,
      enableTouchMoveGlobal: touchAnywhere,
      eventItemsChanged: rowsInView,
      order: this.order,
      columns: header.place,
      ...swipesOf(header, options.swipe),
    });
  }

  // Filters

  setFilter({ state }: StateChange, name: string): void {
    if (state !== Boolean(this.filter()[name])) {
      this.filter.update((filter) => ({ ...filter, [name]: state }));
    }
    if (name === 'filter_multi_sort' && !state) this.tableHeaderSettings.multi_sort.set([]);
  }

  /** A saved filter stands among the fields, and takes the place of all rows. */
  filterChanged(instances: readonly FilterInstance[]): void {
    const saved = instances.find(({ selected_filter }) => selected_filter.type === 'CUSTOM');
    if (saved && this.options.canSaveFilters) {
      this.applyCustomFilter(saved.selected_filter.key ?? '');
    } else if (!sameJson(instances, this.filter_instances())) this.filter_instances.set(instances);
  }

  applyCustomFilter(name: string): void {
    const saved = this.filterService.getFilterSetting(this.options.filterType, name);
    const { multi_sort, sort } = this.tableHeaderSettings;
    multi_sort.set([]);
    if (!saved) return this.setFilter({ state: false }, 'filter_multi_sort');
    const { filter = {} } = saved;
    this.filter_instances.set(
      restoreFilterInstances(saved, (column) => this.fieldByName(column), this.firstField()),
    );
    this.filter.set(filter);
    if (filter['filter_multi_sort']) multi_sort.set(saved.multi_sort);
    sort.update((old) => ({ ...old, ...saved.sort }));
  }

  /** Shows every row again, in the same order. */
  clearFilters(): void {
    this.filter_instances.set([]);
    this.filter.update(({ filter_multi_sort = false }) => ({ filter_multi_sort }));
  }

  openSaveFilterDialog(): void {
    const { sort, multi_sort } = this.tableHeaderSettings;
    const content = {
      filter_type: this.options.filterType,
      filter: {
        filter_instances: this.filter_instances(),
        filter: this.filter(),
        sort: sort(),
        multi_sort: multi_sort(),
      },
    };
    this.config.openModal({
      type: 'app-list-search-modal',
      content: this.converters.copy(content),
    });
  }

  /** The rows with the held one as it stood; it is there even while the farm does not name it. */
  private withHeld(all: readonly Row[]): { all: readonly Row[]; held?: Row; present?: Row } {
    const { held, key } = this.options;
    const row = key && held?.();
    if (!row) return { all };
    const at = all.findIndex((other) => other[key] === row[key]);
    const present = all[at] ?? row;
    // Among rows that sort alike it stays where it was last.
    if (at < 0) return { all: all.toSpliced(this.heldAt, 0, row), held: row, present };
    this.heldAt = at;
    return { all: all.with(at, row), held: row, present };
  }

  private fieldByName(name: string): FilterField | undefined {
    const column = this.columns()[name];
    if (!column) return undefined;
    const { filter_key: key, filter_type: type, filter_unit: unit, label, text } = column;
    const title = text ?? (label ? this.converters.getLabel(label) : '');
    const value = unit ? `${title} (${unit})` : title;
    return { column_name: name, key, type, label: label ?? '', value };
  }
}

/** A finger that goes left brings what lies right. */
function swipesOf<Row extends object>(
  header: TableHeaderSettings<Row>,
  swipe: TableOptions<Row>['swipe'] = 'column',
): Pick<ScrollOptions<Row>, 'swipeRightCallback' | 'swipeLeftCallback'> {
  if (swipe === 'none') return {};
  const isPage = swipe === 'page';
  return {
    swipeRightCallback: () => (isPage ? header.navigateRightPage() : header.navigateRight()),
    swipeLeftCallback: () => (isPage ? header.navigateLeftPage() : header.navigateLeft()),
  };
}
