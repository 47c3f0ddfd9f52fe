import { Component, computed, inject, output } from '@angular/core';
import { setPvn4Box } from '../../../areas/boxes/box-list-commands';
import type { Box } from '../../../areas/boxes/box-records';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/window/dialogs';
import { FieldFaults } from '../../../core/editing/field-faults';
import { reportSave } from '../../../core/editing/save-report';
import { sendWhole } from '../../../core/editing/send-whole';
import { Converters } from '../../../core/format/converters';
import { injectAsk, type AskOne } from '../../../core/transport/ask';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { editColumn, injectRowEdit, withRoomForField } from '../../../widgets/table/row-edit';
import { RowEditButtonsComponent } from '../../../widgets/table/row-edit-buttons.component';
import { BoxListColumns } from '../columns/box-list-columns';
import type { BoxColumn } from '../columns/box-columns';
import { editPage } from '../columns/box-pages';
import { injectBoxTable } from '../list/box-table';
import { BoxCellComponent } from '../rows/box-cell.component';
import type { BoxRow } from '../rows/box-row';
import { injectBoxDraft, injectBoxFault } from './box-draft';
import { BoxFieldComponent, isBoxField } from './box-field.component';
import { wrongEntry } from './edit-box';
import { injectHearOthers } from './hear-others';

/** Px of each column where rows have fields: all of them stand beside one another on a laptop. */
const withRoom = withRoomForField<BoxRow>({
  taxi_id: 90,
  box_number: 52,
  age: 66,
  birth: 126,
  number: 60,
  buckets: 60,
  curve: 60,
  earmarks: 190,
});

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
    RowEditButtonsComponent,
  ],
  templateUrl: './box-edit-table.component.html',
  styleUrl: '../../../widgets/table/row-edit.css',
  providers: [FieldFaults],
})
export class BoxEditTableComponent {
  readonly open_box = output<BoxRow>();

  private readonly columns = inject(BoxListColumns);
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly faults = inject(FieldFaults);
  private readonly ask = injectAsk();
  private readonly hearOthers = injectHearOthers();

  protected readonly columnNames = editPage;
  protected readonly isBoxField = isBoxField;
  /** None reaches into the ear tags. */
  protected readonly messageSides: Partial<Record<BoxColumn, string>> = {
    age: 'center',
    number: 'end',
    buckets: 'end',
    curve: 'end',
  };
  protected readonly edit = injectRowEdit<BoxRow>({
    keyOf: ({ row_key }) => row_key,
    draft: () => this.draft,
    size: () => this.table.tableHeaderSettings.size(),
    openDialog: (row) =>
      answerOf(this.config, {
        type: 'app-edit-box-modal',
        draft: this.draft,
        save: () => this.send(row),
      }),
    fault: () => this.boxFault() ?? this.faults.first(),
    send: (row) => this.send(row),
  });
  protected readonly draft = injectBoxDraft(() => this.edit.row()?.box);
  private readonly boxFault = injectBoxFault(() => this.draft);
  /** What no field says of itself. */
  protected readonly obstacle = computed(() => {
    const isSaid = this.faults.first() ?? wrongEntry(this.draft.entries());
    return isSaid && this.draft.isThere() ? undefined : this.boxFault();
  });

  /** There is room for one message below a row: first for what the user can mend. */
  protected isSilent(column: string): boolean {
    const entries = this.draft.entries();
    const wrong = wrongEntry(entries);
    return wrong ? column !== wrong : this.edit.fault() !== undefined && !(column in entries);
  }

  protected readonly table = injectBoxTable({
    name: 'edit_box',
    pages: () =>
      this.columns.getBoxesListPagesWithColumns(true).map((page) => {
        const columns = [editColumn<BoxRow>(), ...page.columns];
        return { columns: this.edit.needsRoom() ? columns.map(withRoom) : columns };
      }),
    held: () => this.edit.row(),
    rowState: (row) => (this.edit.hasFields(row) ? 'edited' : undefined),
  });

  /** What the server has not taken stays in the fields. */
  private async send({ box: shown, box_number, taxi }: BoxRow): Promise<boolean> {
    const isHeard = await this.hearOthers(shown);
    const box = isHeard && !this.boxFault() && (await this.draft.toSave());
    if (!box) return false;
    const send = (box: Box, ask: AskOne) => ask(setPvn4Box(box));
    const answer = await this.ask.together((ask) => sendWhole(this.draft, box, send, ask), {
      tellSilence: false,
    });
    if (answer.state === 'done') this.draft.saved(box);
    const name = this.converters.getExtLabel('box_of_taxi', box_number, taxi);
    return reportSave(this.config, [{ name, answer }]);
  }
}
