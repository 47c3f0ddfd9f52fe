/**
 * A table in which one row at a time is changed: in its cells, or in a dialog where these are too narrow
 * for fields.
 */
import {
  afterNextRender,
  computed,
  ElementRef,
  inject,
  Injector,
  linkedSignal,
  signal,
  type Signal,
} from '@angular/core';
import { typeOver } from '../../controls/type-over';
import { CanDeactiveService, type OpenDraft } from '../../core/editing/can-deactive-service';
import { once } from '../../core/editing/once';
import { PermissionsService } from '../../core/session/permissions-service';
import type { SizeClass } from '../../core/window/window-size';
import type { ListColumn } from '../table-header/columns';
import { isSmall } from '../table-header/fit-columns';

export interface RowEditOptions<Row> {
  keyOf: (row: Row) => string;
  /** Tells its user when he may not. */
  mayBegin?: (row: Row) => boolean;
  draft: () => OpenDraft;
  /** Of the table. */
  size: () => SizeClass;
  /** Ends when the dialog is closed. */
  openDialog: (row: Row) => Promise<unknown>;
  /** Why the entries cannot be saved yet. */
  fault: () => string | undefined;
  /** False when something of it is not saved: it stays in the fields. */
  send: (row: Row) => Promise<boolean>;
}

/** The page's component calls this; its options may speak of what it makes afterwards. */
export const injectRowEdit = <Row>(options: RowEditOptions<Row>): RowEdit<Row> =>
  new RowEdit(options);

export class RowEdit<Row> {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly leaving = inject(CanDeactiveService);
  private readonly permissions = inject(PermissionsService);

  /** As it stood when its edit began: so it keeps its place among the others. */
  private readonly edited = signal<Row | undefined>(undefined);
  readonly row = this.edited.asReadonly();

  /** A row keeps its fields also when the menu opens beside them. */
  readonly hasDialog: Signal<boolean> = linkedSignal<[boolean, boolean], boolean>({
    source: () => [
      this.permissions.isApp() || this.options.size() === 'xs',
      this.edited() !== undefined,
    ],
    computation: ([isNarrow, isEdited], before) => (isEdited && before ? before.value : isNarrow),
  });

  /** Fields need wider columns than values. A small table widens them only while it has fields. */
  readonly needsRoom = computed(
    () => !this.hasDialog() && (this.edited() !== undefined || !isSmall(this.options.size())),
  );

  constructor(private readonly options: RowEditOptions<Row>) {}

  keyOf(row: Row): string {
    return this.options.keyOf(row);
  }

  fault(): string | undefined {
    return this.options.fault();
  }

  hasFields(row: Row): boolean {
    const edited = this.edited();
    return !this.hasDialog() && edited !== undefined && this.keyOf(edited) === this.keyOf(row);
  }

  async begin(row: Row): Promise<void> {
    const { mayBegin = () => true, draft } = this.options;
    if (!mayBegin(row) || !(await this.leaving.mayDrop([draft()]))) return;
    this.edited.set(row);
    if (!this.hasDialog()) return this.focus(row, 'input');
    await this.options.openDialog(row);
    this.forget();
  }

  readonly save = once(async (row: Row): Promise<void> => {
    if (this.fault() === undefined && (await this.options.send(row))) this.end(row);
  });

  end(row: Row): void {
    this.forget();
    this.focus(row, 'button');
  }

  /** It is easily pressed by mistake. A calendar that it has closed leaves the row in edit. */
  async escape(event: Event, row: Row): Promise<void> {
    if (event.defaultPrevented) return;
    event.preventDefault();
    if (await this.leaving.mayDrop([this.options.draft()])) this.end(row);
  }

  private forget(): void {
    this.options.draft().drop();
    this.edited.set(undefined);
  }

  /** The keyboard goes on in the row that was pressed. */
  private focus(row: Row, what: 'input' | 'button'): void {
    const selector = `[data-row="${CSS.escape(this.keyOf(row))}"] ${what}`;
    const read = () => typeOver(this.element.querySelector(selector));
    afterNextRender({ read }, { injector: this.injector });
  }
}

/** The column with the buttons of each row. */
export const editColumn = <Row extends object>(): ListColumn<Row> => ({
  name: 'edit_mode',
  label: 'edit',
  icon: 'edit',
  width: 104,
  align: 'center',
  always_visible: true,
});

/** Widths in px of columns whose cells have fields. */
export const withRoomForField =
  <Row extends object>(widths: Partial<Record<string, number>>) =>
  (column: ListColumn<Row>): ListColumn<Row> => {
    const width = widths[column.name] ?? column.width;
    return { ...column, width, needs: Number(width) };
  };
