import {
  faBottleDroplet,
  faCalendarDay,
  faCircleMinus,
  faPeopleGroup,
  faTrashCan,
  type IconDefinition,
} from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf } from '../../../core/window/dialogs';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { GoneRowsComponent } from '../../../widgets/table/gone-rows.component';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { Ticks } from '../../../widgets/table/ticks';
import { editPage } from '../columns/calf-pages';
import { CalfListService } from '../columns/calf-list-service';
import { injectCalfTable } from '../list/calf-table';
import { Stations } from '../list/stations';
import { CalfCellComponent } from '../rows/calf-cell.component';
import type { CalfRow } from '../rows/calf-row';
import { CalfRows } from '../rows/calf-rows';
import { DetachModes } from './detach-modes';
import { injectEditPermit } from './edit-permit';
import type { MultiEditMode } from './multi-edit';

interface Action {
  mode: MultiEditMode;
  detach?: true;
  label: LabelKey;
  /** Label key: what happens to the calves. */
  effect: LabelKey;
  icon: IconDefinition;
}

const edits: readonly Action[] = [
  {
    mode: 'EDIT_GROUP',
    label: 'edit_feeding_group',
    effect: 'effect_group',
    icon: faPeopleGroup,
  },
  { mode: 'EDIT_RIGHT', label: 'edit_right', effect: 'effect_right', icon: faBottleDroplet },
  { mode: 'EDIT_AGE', label: 'edit_age', effect: 'effect_age', icon: faCalendarDay },
];
const detaching: Action = {
  mode: 'DELETE',
  detach: true,
  label: 'CALF_chancel',
  effect: 'effect_remove',
  icon: faCircleMinus,
};
/** Stands apart from the others. */
const removal: Action = {
  mode: 'DELETE',
  label: 'delete',
  effect: 'effect_delete',
  icon: faTrashCan,
};

/** The list in which calves are ticked and then changed together. */
@Component({
  selector: 'app-calf-multi-edit-table',
  imports: [
    CalfCellComponent,
    CellDirective,
    GoneRowsComponent,
    IconComponent,
    LabelPipe,
    ListTableComponent,
    OvCheckboxComponent,
  ],
  templateUrl: './calf-multi-edit-table.component.html',
  styleUrl: './calf-multi-edit-table.component.css',
  providers: [DetachModes, Stations],
})
export class CalfMultiEditTableComponent {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly permit = injectEditPermit();
  private readonly columns = inject(CalfListService);
  private readonly rows = inject(CalfRows).rows;
  private readonly detachModes = inject(DetachModes);

  protected readonly columnNames = editPage;
  /** Also calves that the filters hide now. */
  private readonly ticks = new Ticks(this.rows, ({ CALF_iso }) => CALF_iso);
  protected readonly chosen = this.ticks.chosen;
  protected readonly gone = computed(() =>
    this.ticks
      .gone()
      .map(({ CALF_number }) => `${this.converters.getLabel('calf')} ${CALF_number ?? ''}`)
      .join(', '),
  );
  protected readonly actions = computed(() => [
    ...edits,
    ...(this.detachModes.display_detach_button() ? [detaching] : []),
    ...(this.detachModes.display_delete_button() ? [removal] : []),
  ]);

  protected readonly table = injectCalfTable({
    name: 'multi_edit',
    pages: () => this.columns.getCalvesListPagesWithColumns(true),
    ownState: (calf) => (this.isInEdit(calf) ? 'chosen' : undefined),
    isLocked: (calf) => this.permit.isVorda(calf),
    ticked: () => this.chosen().length,
  });

  constructor() {
    this.table.tableHeaderSettings.override_left_table_offset.set(true);
  }

  protected isInEdit(calf: CalfRow): boolean {
    return this.ticks.has(calf);
  }

  /** A press that changes nothing must not change the box either. */
  protected check(event: Event, calf: CalfRow): void {
    if (!this.permit.mayEdit(calf)) event.preventDefault();
  }

  protected switchForEdit(calf: CalfRow): void {
    this.ticks.turn(calf);
  }

  protected destroys(action: Action): boolean {
    return action === removal;
  }

  /** A phone has no room for the words of all buttons: there a list has them. */
  protected async chooseAction(): Promise<void> {
    const choice = await answerOf(this.config, {
      type: 'select_mobile',
      header_no_label: this.converters.getExtLabel('calves_chosen', this.chosen().length),
      content: {
        obj_array: this.actions().map((action) => ({
          key: action.label,
          value: this.converters.getLabel(action.label),
          detail: this.converters.getLabel(action.effect),
          destroys: this.destroys(action),
        })),
      },
    });
    const action = this.actions().find(({ label }) => label === choice?.key);
    if (action) await this.multiEditCalves(action);
  }

  protected async multiEditCalves({ mode, detach, label, effect }: Action): Promise<void> {
    // The dialog names those that are gone, too.
    const chosen = [...this.chosen(), ...this.ticks.gone()];
    this.ticks.set([]);
    const states = await answerOf(this.config, {
      type: 'app-multi-edit-calves-modal',
      header: label,
      content: effect,
      mode,
      detach,
      calves: chosen.map((row) => {
        const { CALF_iso, CALF_number, CALF_lom, api, feeder, velmora } = row;
        const api_config_delete_on_detach = this.detachModes.of(feeder);
        return {
          CALF_iso,
          CALF_number,
          CALF_lom,
          api,
          feeder,
          velmora,
          api_config_delete_on_detach,
        };
      }),
    });
    // Those that failed are ticked again for another try, and all of them when nothing was tried.
    const hasFailed = ({ CALF_iso }: CalfRow) => states?.get(CALF_iso) === 'FAILED';
    this.ticks.set(states ? this.rows().filter(hasFailed) : chosen);
  }
}
