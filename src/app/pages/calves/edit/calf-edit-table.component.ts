import { Component, inject, output } from '@angular/core';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { Config } from '../../../core/app/config';
import { FieldFaults } from '../../../core/editing/field-faults';
import { answerOf } from '../../../core/window/dialogs';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { editColumn, injectRowEdit, withRoomForField } from '../../../widgets/table/row-edit';
import { RowEditButtonsComponent } from '../../../widgets/table/row-edit-buttons.component';
import { editPage } from '../columns/calf-pages';
import { CalfListService } from '../columns/calf-list-service';
import { injectCalfTable } from '../list/calf-table';
import { Stations } from '../list/stations';
import { CalfCellComponent } from '../rows/calf-cell.component';
import type { CalfRow } from '../rows/calf-row';
import { injectCalfDraft, injectEntryFault, injectObstacle } from './calf-draft';
import { CalfFieldComponent, isCalfField, type CalfField } from './calf-field.component';
import { injectEditPermit } from './edit-permit';
import { injectSaveCalf } from './save-calf';

/** Px of each column where rows have fields: all of them stand beside one another on a laptop. */
const withRoom = withRoomForField<CalfRow>({
  edit_mode: 104,
  CALF_number: 78,
  KRV_number: 58,
  CALF_lom: 182,
  CALF_pen: 44,
  CALF_age: 60,
  CALF_birth: 118,
  next_right: 102,
  CALF_grp: 72,
});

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
    IconButtonComponent,
    ListTableComponent,
    RowEditButtonsComponent,
  ],
  templateUrl: './calf-edit-table.component.html',
  styleUrl: '../../../widgets/table/row-edit.css',
  providers: [FieldFaults, Stations],
})
export class CalfEditTableComponent {
  readonly open_calves_details = output<CalfRow>();

  private readonly config = inject(Config);
  protected readonly permit = injectEditPermit();
  private readonly columns = inject(CalfListService);
  private readonly sendCalf = injectSaveCalf();

  protected readonly columnNames = editPage;
  protected readonly edit = injectRowEdit<CalfRow>({
    keyOf: ({ CALF_iso }) => CALF_iso,
    mayBegin: (calf) => this.permit.mayEdit(calf),
    draft: () => this.draft,
    size: () => this.table.tableHeaderSettings.size(),
    openDialog: () => {
      const { draft } = this;
      const save = () => this.sendCalf(draft);
      return answerOf(this.config, { type: 'app-edit-calf-modal', draft, save });
    },
    fault: () => this.obstacle() ?? this.entryFault(),
    send: () => this.sendCalf(this.draft),
  });
  protected readonly draft = injectCalfDraft(() => this.edit.row()?.CALF_iso);
  protected readonly obstacle = injectObstacle(() => this.draft);
  private readonly entryFault = injectEntryFault(() => this.draft);

  protected readonly table = injectCalfTable({
    name: 'edit',
    pages: () =>
      this.columns.getCalvesListPagesWithColumns(true).map((page) => {
        const columns = [editColumn<CalfRow>(), ...page.columns];
        return { columns: this.edit.needsRoom() ? columns.map(withRoom) : columns };
      }),
    held: () => this.edit.row(),
    ownState: (calf) => (this.edit.hasFields(calf) ? 'edited' : undefined),
    isLocked: (calf) => this.permit.isVorda(calf),
  });

  /** A calf that may drink already needs no right. */
  protected fieldOf(column: string, { has_right }: CalfRow): CalfField | undefined {
    return isCalfField(column) && (column !== 'next_right' || !has_right) ? column : undefined;
  }
}
