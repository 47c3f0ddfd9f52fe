import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  linkedSignal,
  output,
  signal,
  type Signal,
} from '@angular/core';
import { setPvn4Box } from '../../../areas/taxis/box-list-commands';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { CanDeactiveService } from '../../../core/app/can-deactive-service';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/app/dialogs';
import { FieldFaults } from '../../../core/app/field-faults';
import { PermissionsService } from '../../../core/app/permissions-service';
import { reportSave } from '../../../core/app/save-report';
import { Converters } from '../../../core/format/converters';
import { injectAsk } from '../../../core/transport/ask';
import type { ListColumn } from '../../../widgets/table-header/columns';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { BoxListColumns } from '../columns/box-list-columns';
import { editPage } from '../columns/box-pages';
import { injectBoxTable } from '../list/box-table';
import { BoxCellComponent } from '../rows/box-cell.component';
import type { BoxRow } from '../rows/box-row';
import { injectBoxDraft, injectBoxFault } from './box-draft';
import { BoxFieldComponent, isBoxField } from './box-field.component';

const editColumn: ListColumn<BoxRow> = {
  name: 'edit_mode',
  label: 'edit',
  icon: 'edit',
  width: 104,
  align: 'center',
  always_visible: true,
};

/** Px of each column where rows have fields: all of them stand beside one another on a laptop. */
const fieldWidths: Partial<Record<string, number>> = {
  taxi_id: 90,
  box_number: 52,
  age: 66,
  birth: 118,
  number: 60,
  buckets: 60,
  curve: 60,
  earmarks: 190,
};

function withRoomForField(column: ListColumn<BoxRow>): ListColumn<BoxRow> {
  const width = fieldWidths[column.name] ?? column.width;
  return { ...column, width, min_width: Number(width) };
}

/**
 * The list in which one box at a time is changed: in its row, or in a dialog where a row is too narrow
 * for its fields.
 */
@Component({
  selector: 'app-box-edit-table',
  imports: [
    BoxCellComponent,
    BoxFieldComponent,
    CellDirective,
    IconButtonComponent,
    ListTableComponent,
  ],
  templateUrl: './box-edit-table.component.html',
  styleUrl: './box-edit-table.component.css',
  providers: [FieldFaults],
})
export class BoxEditTableComponent {
  readonly open_box = output<BoxRow>();

  private readonly columns = inject(BoxListColumns);
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly faults = inject(FieldFaults);
  private readonly injector = inject(Injector);
  private readonly leaving = inject(CanDeactiveService);
  private readonly permissions = inject(PermissionsService);
  private readonly ask = injectAsk();

  protected readonly columnNames = editPage;
  protected readonly isBoxField = isBoxField;
  /** The box in edit, as its row stood when that began: so it keeps its place among the others. */
  private readonly edited = signal<BoxRow | undefined>(undefined);
  protected readonly draft = injectBoxDraft(() => this.edited()?.box);
  private readonly boxFault = injectBoxFault(() => this.draft);
  protected readonly fault = computed(() => this.boxFault() ?? this.faults.first());
  /** What no field says of itself. */
  protected readonly obstacle = computed(() => (this.faults.first() ? undefined : this.boxFault()));

  /** A row keeps its fields also when the menu opens beside them. */
  private readonly hasDialog: Signal<boolean> = linkedSignal<[boolean, boolean], boolean>({
    source: () => [
      this.permissions.isApp() || this.table.tableHeaderSettings.size() === 'xs',
      this.edited() !== undefined,
    ],
    computation: ([isNarrow, isEdited], before) => (isEdited && before ? before.value : isNarrow),
  });

  protected readonly table = injectBoxTable({
    name: 'edit_box',
    pages: () =>
      this.columns.getBoxesListPagesWithColumns(true).map((page) => {
        const columns = [editColumn, ...page.columns];
        return { columns: this.hasDialog() ? columns : columns.map(withRoomForField) };
      }),
    held: () => this.edited(),
    rowState: (row) => (this.hasFields(row) ? 'edited' : undefined),
  });

  protected hasFields({ row_key }: BoxRow): boolean {
    return !this.hasDialog() && this.edited()?.row_key === row_key;
  }

  protected async editBox(row: BoxRow): Promise<void> {
    if (!(await this.leaving.mayDrop([this.draft]))) return;
    this.edited.set(row);
    if (this.hasDialog()) {
      const { draft } = this;
      await answerOf(this.config, {
        type: 'app-edit-box-modal',
        draft,
        save: () => this.send(row),
      });
      this.forget();
    } else this.focus(row, 'input');
  }

  protected async saveEditBox(row: BoxRow): Promise<void> {
    if (this.fault() === undefined && (await this.send(row))) this.endEdit(row);
  }

  /** What the server has not taken stays in the fields. */
  private async send({ box_number, taxi }: BoxRow): Promise<boolean> {
    const box = await this.draft.toSave();
    if (!box) return false;
    const answer = await this.ask(setPvn4Box(box), { tellSilence: false });
    if (answer.state === 'done') this.draft.saved(box);
    const name = this.converters.getExtLabel('box_of_taxi', box_number, taxi);
    return reportSave(this.config, [{ name, answer }]);
  }

  protected endEdit(row: BoxRow): void {
    this.forget();
    this.focus(row, 'button');
  }

  private forget(): void {
    this.draft.drop();
    this.edited.set(undefined);
  }

  /** It is easily pressed by mistake. A calendar that it has closed leaves the row in edit. */
  protected async escape(event: Event, row: BoxRow): Promise<void> {
    if (event.defaultPrevented) return;
    event.preventDefault();
    if (await this.leaving.mayDrop([this.draft])) this.endEdit(row);
  }

  /** The keyboard goes on in the row that was pressed, and types over the number in it. */
  private focus({ row_key }: BoxRow, what: 'input' | 'button'): void {
    const read = () => {
      const target = this.element.querySelector<HTMLElement>(`[data-box="${row_key}"] ${what}`);
      target?.focus();
      if (target instanceof HTMLInputElement) target.select();
    };
    afterNextRender({ read }, { injector: this.injector });
  }
}
