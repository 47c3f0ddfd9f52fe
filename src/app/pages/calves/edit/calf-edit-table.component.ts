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
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { CanDeactiveService } from '../../../core/app/can-deactive-service';
import { Config } from '../../../core/app/config';
import { FieldFaults } from '../../../core/app/field-faults';
import { answerOf } from '../../../core/app/dialogs';
import { PermissionsService } from '../../../core/app/permissions-service';
import { Converters } from '../../../core/format/converters';
import type { ListColumn } from '../../../widgets/table-header/columns';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { editPage } from '../columns/calf-pages';
import { CalfListService } from '../columns/calf-list-service';
import { injectCalfTable } from '../list/calf-table';
import { ConnectionLineComponent } from '../list/connection-line.component';
import { Stations } from '../list/stations';
import { CalfCellComponent } from '../rows/calf-cell.component';
import type { CalfRow } from '../rows/calf-row';
import { injectCalfDraft, injectEntryFault, injectObstacle } from './calf-draft';
import { CalfFieldComponent, isCalfField, type CalfField } from './calf-field.component';
import { injectEditPermit } from './edit-permit';
import { injectSaveCalf } from './save-calf';

const editColumn: ListColumn<CalfRow> = {
  name: 'edit_mode',
  label: 'edit',
  icon: 'edit',
  width: 104,
  align: 'center',
  always_visible: true,
};

/** Px of each column where rows have fields: all of them stand beside one another on a laptop. */
const fieldWidths: Partial<Record<string, number>> = {
  edit_mode: 104,
  CALF_number: 84,
  KRV_number: 52,
  CALF_lom: 184,
  CALF_pen: 44,
  CALF_age: 66,
  CALF_birth: 118,
  next_right: 96,
  CALF_grp: 72,
};

function withRoomForField(column: ListColumn<CalfRow>): ListColumn<CalfRow> {
  const width = fieldWidths[column.name] ?? column.width;
  return { ...column, width, min_width: Number(width) };
}

/**
 * The list in which one calf at a time is changed: in its row, or in a dialog where a row is too
 * narrow for its fields.
 */
@Component({
  selector: 'app-calf-edit-table',
  imports: [
    CalfCellComponent,
    CalfFieldComponent,
    CellDirective,
    ConnectionLineComponent,
    IconButtonComponent,
    ListTableComponent,
  ],
  templateUrl: './calf-edit-table.component.html',
  styleUrl: './calf-edit-table.component.css',
  providers: [FieldFaults, Stations],
})
export class CalfEditTableComponent {
  readonly open_calves_details = output<CalfRow>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  protected readonly permit = injectEditPermit();
  private readonly columns = inject(CalfListService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly leaving = inject(CanDeactiveService);
  private readonly permissions = inject(PermissionsService);
  private readonly sendCalf = injectSaveCalf();

  protected readonly columnNames = editPage;
  /** The calf in edit, as its row stood when that began: so it keeps its place among the others. */
  private readonly edited = signal<CalfRow | undefined>(undefined);
  protected readonly draft = injectCalfDraft(() => this.edited()?.CALF_iso);
  protected readonly obstacle = injectObstacle(() => this.draft);
  private readonly entryFault = injectEntryFault(() => this.draft);
  protected readonly fault = computed(() => this.obstacle() ?? this.entryFault());

  /** A row keeps its fields also when the menu opens beside them. */
  private readonly hasDialog: Signal<boolean> = linkedSignal<[boolean, boolean], boolean>({
    source: () => [
      this.permissions.isApp() || this.table.tableHeaderSettings.size() === 'xs',
      this.edited() !== undefined,
    ],
    computation: ([isNarrow, isEdited], before) => (isEdited && before ? before.value : isNarrow),
  });

  protected readonly table = injectCalfTable({
    name: 'edit',
    pages: () =>
      this.columns.getCalvesListPagesWithColumns(true).map((page) => {
        const columns = [editColumn, ...page.columns];
        return { columns: this.hasDialog() ? columns : columns.map(withRoomForField) };
      }),
    held: () => this.edited(),
    ownState: (calf) => (this.hasFields(calf) ? 'edited' : undefined),
    isLocked: (calf) => this.permit.isVorda(calf),
  });

  protected hasFields({ CALF_iso }: CalfRow): boolean {
    return !this.hasDialog() && this.edited()?.CALF_iso === CALF_iso;
  }

  /** A calf that may drink already needs no right. */
  protected fieldOf(column: string, { has_right }: CalfRow): CalfField | undefined {
    return isCalfField(column) && (column !== 'next_right' || !has_right) ? column : undefined;
  }

  protected async switchForEdit(row: CalfRow): Promise<void> {
    if (!this.permit.mayEdit(row) || !(await this.leaving.mayDrop([this.draft]))) return;
    this.edited.set(row);
    if (this.hasDialog()) {
      const { draft } = this;
      const save = () => this.sendCalf(draft);
      await answerOf(this.config, { type: 'app-edit-calf-modal', draft, save });
      this.forget();
    } else this.focus(row, 'input');
  }

  protected async saveCalf(row: CalfRow): Promise<void> {
    if (this.fault() === undefined && (await this.sendCalf(this.draft))) this.endEdit(row);
  }

  protected endEdit(row: CalfRow): void {
    this.forget();
    this.focus(row, 'button');
  }

  private forget(): void {
    this.draft.drop();
    this.edited.set(undefined);
  }

  /** It is easily pressed by mistake. A calendar that it has closed leaves the row in edit. */
  protected async escape(event: Event, row: CalfRow): Promise<void> {
    if (event.defaultPrevented) return;
    event.preventDefault();
    if (await this.leaving.mayDrop([this.draft])) this.endEdit(row);
  }

  /** The keyboard goes on in the row that was pressed, and types over the number in it. */
  private focus({ CALF_iso }: CalfRow, what: 'input' | 'button'): void {
    const read = () => {
      const target = this.element.querySelector<HTMLElement>(`[data-calf="${CALF_iso}"] ${what}`);
      target?.focus();
      if (target instanceof HTMLInputElement) target.select();
    };
    afterNextRender({ read }, { injector: this.injector });
  }
}
