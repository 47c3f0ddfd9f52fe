import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  output,
  signal,
} from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { PermissionsService } from '../../../core/app/permissions-service';
import { Converters } from '../../../core/format/converters';
import type { ListColumn } from '../../../widgets/table-header/columns';
import { guardChanges } from '../../../shell/guard-changes';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { editPage } from '../columns/calf-pages';
import { CalfListService } from '../columns/calf-list-service';
import { injectCalfTable } from '../list/calf-table';
import { ConnectionLineComponent } from '../list/connection-line.component';
import { Stations } from '../list/stations';
import { CalfCellComponent } from '../rows/calf-cell.component';
import type { CalfRow } from '../rows/calf-row';
import { CalfFieldComponent, isCalfField, type CalfField } from './calf-field.component';
import { editCalfIsValid, editCopyOf, type EditCalf } from './edit-calf';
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
  KRV_number: 44,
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
    IconComponent,
    ListTableComponent,
  ],
  templateUrl: './calf-edit-table.component.html',
  styleUrl: './calf-edit-table.component.css',
  providers: [Stations],
})
export class CalfEditTableComponent {
  readonly open_calves_details = output<CalfRow>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  protected readonly permit = injectEditPermit();
  private readonly columns = inject(CalfListService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly permissions = inject(PermissionsService);
  private readonly sendCalf = injectSaveCalf();

  protected readonly columnNames = editPage;
  /** The calf whose row has fields, as it was and as it is to be. */
  private readonly original = signal<EditCalf | undefined>(undefined);
  protected readonly edited = signal<EditCalf | undefined>(undefined);
  private readonly hasChange = computed(() => this.edited() !== this.original());

  private readonly hasDialog = computed(
    () => this.permissions.isApp() || this.config.window_size() === 'xs',
  );

  protected readonly table = injectCalfTable({
    name: 'edit',
    pages: () =>
      this.columns.getCalvesListPagesWithColumns(true).map((page) => {
        const columns = [editColumn, ...page.columns];
        return { columns: this.hasDialog() ? columns : columns.map(withRoomForField) };
      }),
    ownState: (calf) => (this.editOf(calf) ? 'edited' : undefined),
    isLocked: (calf) => this.permit.isVorda(calf),
  });

  private readonly mayDiscard = guardChanges(() => this.hasChange());

  /** The copy of the calf when its row is in edit. */
  protected editOf({ CALF_iso }: CalfRow): EditCalf | undefined {
    const edited = this.edited();
    return edited?.CALF_iso === CALF_iso ? edited : undefined;
  }

  /** A calf that may drink already needs no right. */
  protected fieldOf(column: string, { has_right }: CalfRow): CalfField | undefined {
    return isCalfField(column) && (column !== 'next_right' || !has_right) ? column : undefined;
  }

  /** Why the row cannot be saved yet. */
  protected faultOf(calf: EditCalf): string | undefined {
    if (this.config.is_demo_version()) return this.converters.getLabel('demo_saves_nothing');
    return editCalfIsValid(calf) ? undefined : this.converters.getLabel('calf_incomplete');
  }

  protected async switchForEdit(row: CalfRow): Promise<void> {
    if (!this.permit.mayEdit(row)) return;
    const calf = editCopyOf(row);
    if (this.hasDialog()) {
      this.openDialog(calf);
    } else if (!this.hasChange() || (await this.mayDiscard())) {
      this.original.set(calf);
      this.edited.set(calf);
      this.focus(calf, 'input');
    }
  }

  protected async saveCalf(calf: EditCalf): Promise<void> {
    if (this.faultOf(calf) !== undefined) return;
    if (await this.sendCalf(calf, this.original() ?? calf)) this.endEdit(calf);
  }

  protected endEdit(calf: EditCalf): void {
    this.original.set(undefined);
    this.edited.set(undefined);
    this.focus(calf, 'button');
  }

  /** A calendar that it has closed leaves the row in edit. */
  protected escape(event: Event): void {
    const calf = this.edited();
    if (calf && !event.defaultPrevented) this.endEdit(calf);
  }

  /** What a feeder has not taken stays in the dialog, which opens again below the report. */
  private openDialog(calf: EditCalf, original = calf): void {
    this.config.openModal({
      type: 'app-edit-calf-modal',
      calf,
      callback: (edited) =>
        edited && void this.sendCalf(edited, original, () => this.openDialog(edited, original)),
    });
  }

  /** The keyboard goes on in the row that was pressed, and types over the number in it. */
  private focus({ CALF_iso }: EditCalf, what: 'input' | 'button'): void {
    const read = () => {
      const target = this.element.querySelector<HTMLElement>(`[data-calf="${CALF_iso}"] ${what}`);
      target?.focus();
      if (target instanceof HTMLInputElement) target.select();
    };
    afterNextRender({ read }, { injector: this.injector });
  }
}
