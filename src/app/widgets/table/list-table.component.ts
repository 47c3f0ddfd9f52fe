import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  contentChildren,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  output,
} from '@angular/core';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { OvCheckboxComponent } from '../../controls/toggle/ov-checkbox.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { sameJson } from '../../core/store/tables';
import { PhoneRoom } from '../phone-room';
import { EndlessScrollDirective } from '../endless-scroll/endless-scroll.directive';
import { ScrollBarDirective } from '../endless-scroll/scroll-bar.directive';
import { ListSearchComponent } from '../filters/list-search.component';
import { textOf, type Column, type ListColumn } from '../table-header/columns';
import { TableHeaderComponent } from '../table-header/table-header.component';
import { cellsOf, nextCell } from './cell-keys';
import { figuresOf } from './figures';
import { CellDirective } from './cell.directive';
import { ColumnTextsComponent } from './column-texts.component';
import { ConnectionLineComponent } from './connection-line.component';
import type { ListTable, TableSwitch } from './list-table';
import { TableCountersComponent } from './table-counters.component';

/** Every table can be sorted by several columns at once. */
const several: Omit<TableSwitch<never>, 'keeps'> = {
  name: 'filter_multi_sort',
  icon: 'ordered',
  label: 'multi_sort',
};

/** Draws a whole table page: all that its `ListTable` names, with the page's own cells. */
@Component({
  selector: 'app-list-table',
  imports: [
    ColumnTextsComponent,
    ConnectionLineComponent,
    EmptyComponent,
    EndlessScrollDirective,
    IconButtonComponent,
    IconComponent,
    ListSearchComponent,
    NgTemplateOutlet,
    NoAnswerComponent,
    OvCheckboxComponent,
    ScrollBarDirective,
    TableHeaderComponent,
    WaitingRowsComponent,
    TableCountersComponent,
    LabelPipe,
  ],
  templateUrl: './list-table.component.html',
  styleUrls: ['./table-row.css', './list-table.component.css'],
  host: {
    '[class.keyboard]': 'room.hasKeyboard()',
    '[class.small]': 'settings().isSmall()',
  },
})
export class ListTableComponent<Row extends object> {
  readonly table = input.required<ListTable<Row>>();
  /** A press anywhere in a row opens something; wide windows have a button for it too. */
  readonly opens = input(false);
  readonly open = output<Row>();

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly room = inject(PhoneRoom);
  private readonly cells = contentChildren<CellDirective<Row>>(CellDirective);

  protected readonly templates = computed(
    () => new Map(this.cells().map((cell) => [cell.column(), cell.template])),
  );

  protected readonly settings = computed(() => this.table().tableHeaderSettings);
  protected readonly page = computed(() => this.settings().page());
  protected readonly rows = computed(() => this.table().rows());
  protected readonly count = computed(() => this.rows().length);
  /** Also where none of them passes the filters. */
  protected readonly hasRows = computed(() => this.table().options.rows().length > 0);
  protected readonly switches = computed(() => [several, ...(this.table().options.switches ?? [])]);
  protected readonly empty = computed(() => {
    const { empty = 'no_data_available' } = this.table().options;
    return typeof empty === 'function' ? empty() : empty;
  });
  /** What the heads of the present page mean, and the boxes beside the filters. */
  protected readonly legend = computed(() => {
    const entries: Pick<Column, 'name' | 'icon' | 'label' | 'text'>[] = [
      ...this.settings().columns(),
      ...this.switches(),
    ];
    return entries
      .map(({ name, icon, label, text }) => ({
        name,
        icon,
        title: text ?? (label && this.converters.getLabel(label)),
      }))
      .filter(({ title }) => title);
  });
  protected readonly startCell = computed(() => this.templates().get('start'));
  protected readonly hasStart = computed(() => (this.page()?.table_offset_left ?? 0) > 0);
  /** In the order of the columns. Those that the filters hide count as well: nothing is to move. */
  private readonly figures = computed(
    () => {
      const rows = this.table().options.rows();
      return (this.page()?.shown ?? []).map(({ column }) =>
        column.align === 'center' ? figuresOf(column, rows, this.converters) : undefined,
      );
    },
    { equal: sameJson },
  );
  protected readonly columns = computed(() =>
    (this.page()?.shown ?? []).map(({ column, index }, at) => {
      const { name, align, border_left, breaks, always_visible } = column;
      const template = this.templates().get(name);
      const figures = this.figures()[at];
      const classes = [
        `td-${name}`,
        align === 'center' && 'centered',
        border_left && 'bordered',
        breaks === 'anywhere' && 'name',
        figures && 'figures',
        !template && 'plain',
      ];
      return {
        name,
        column,
        template,
        figures,
        classes: classes.filter(Boolean).join(' '),
        role: always_visible ? 'rowheader' : 'gridcell',
        place: index + 2,
      };
    }),
  );
  /** The widths of all columns, with those of the areas beside them. */
  protected readonly tracks = computed(() => {
    const { shown = [], table_offset_left = 0, table_offset_right = 0 } = this.page() ?? {};
    return [table_offset_left, ...shown.map(({ calc_width }) => calc_width), table_offset_right]
      .filter((width) => width > 0)
      .map((width) => `${width}px`)
      .join(' ');
  });

  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    // A listener of the template would draw the whole table anew with every key.
    this.element.addEventListener('keydown', (event) => this.press(event));
    const { filter_hides_rows } = this.config;
    effect(() => filter_hides_rows.set(this.rows().length < this.table().options.rows().length));
    inject(DestroyRef).onDestroy(() => filter_hides_rows.set(false));
  }

  /** The button goes with it, and the keyboard goes on in the rows. */
  protected clearFilters(): void {
    this.table().clearFilters();
    const read = () => this.element.querySelector<HTMLElement>('.area [tabindex="0"]')?.focus();
    afterNextRender({ read }, { injector: this.injector });
  }

  /** Left and right go from cell to cell, and bring the columns that are out of view. */
  private press(event: KeyboardEvent): void {
    const next = nextCell(event);
    if (next === undefined) return;
    event.preventDefault();
    if (typeof next !== 'number') {
      next.focus();
      return;
    }
    const cell = event.target as HTMLElement;
    const row = cell.closest<HTMLElement>('[role=row]');
    const page = this.page();
    if (next > 0 && page?.show_right_button) {
      this.settings().navigateRight();
      const place = Number(cell.ariaColIndex);
      const isNext = ({ ariaColIndex }: HTMLElement) => Number(ariaColIndex) > place;
      afterNextRender(() => cellsOf(row).find(isNext)?.focus(), { injector: this.injector });
    } else if (next < 0 && page?.show_left_button) this.settings().navigateLeft();
    else if (next < 0) row?.focus();
  }

  /** Two arrows until the rows are sorted by it. */
  protected caretOf({ key, caret }: { key: string; caret: IconName }): IconName {
    const { sort } = this.settings();
    if (sort().key !== key) return 'sort';
    if (sort().order) return caret;
    return caret === 'caret-up' ? 'caret-down' : 'caret-up';
  }

  protected classOf(row: Row): string {
    const state = this.table().options.rowState?.(row);
    return ['table-row', state, this.opens() && 'opens'].filter(Boolean).join(' ');
  }

  protected textOf(row: Row, column: ListColumn<Row>): string | number {
    return textOf(row, column, this.converters);
  }

  /** Enter on a cell presses its button or leads into its field; elsewhere it opens the row. */
  protected enter({ target }: Event, row: Row): void {
    if (!(target instanceof HTMLElement) || !target.matches('[role]')) return;
    const part = target.role === 'row' ? null : target.querySelector<HTMLElement>('button, input');
    if (!part) this.open.emit(row);
    else if (part.matches('button, [type=checkbox]')) part.click();
    else part.focus();
  }
}
