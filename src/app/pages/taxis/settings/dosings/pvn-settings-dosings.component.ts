import { Component, computed, inject, linkedSignal } from '@angular/core';
import {
  deleteDosingLevel,
  getDosingLevels,
  readDosingLevels,
  type DosingLevel,
  type TaxiAddress,
} from '../../../../areas/taxis/taxi-settings-commands';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { EmptyComponent } from '../../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../../controls/state/no-answer.component';
import { Config } from '../../../../core/app/config';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { answerOf } from '../../../../core/window/dialogs';
import { once } from '../../../../core/editing/once';
import { Converters } from '../../../../core/format/converters';
import { PageComponent } from '../../../../shell/frame/page.component';
import { HelpService } from '../../../../shell/help/help-service';
import { injectMachines } from '../../../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../../../widgets/machines/machine-choice.component';
import { hasSettings, taxis } from '../../../../widgets/machines/machine-kinds';
import { injectDeleteRow } from '../delete-row';
import { injectRowFocus } from '../focus-row';
import { RowActionsComponent } from '../row-actions.component';
import { injectToldByTaxi } from '../told-by-taxi';
import { EditDosingLevelComponent } from './edit-dosing-level.component';

type Id = DosingLevel['dosing_level_id'];

interface Row {
  id: Id;
  /** Nothing once somebody else has deleted it; it then counts no more. */
  level?: DosingLevel;
  step?: number;
}

const mostLevels = 9;

/** The amounts that a taxi doses at the press of a button, in the order of its buttons. */
@Component({
  selector: 'app-pvn-settings-dosings',
  imports: [
    EditDosingLevelComponent,
    EmptyComponent,
    IconComponent,
    LabelPipe,
    MachineChoiceComponent,
    NoAnswerComponent,
    PageComponent,
    RowActionsComponent,
  ],
  templateUrl: './pvn-settings-dosings.component.html',
  styleUrls: ['./pvn-settings-dosings.component.css', './dosing-cells.css'],
})
export class PvnSettingsDosingsComponent {
  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly focusRow = injectRowFocus();

  protected readonly measure = this.converters.measures.taxiMilk.to(1);
  protected readonly taxis = injectMachines(taxis, { fits: hasSettings('pump') });
  protected readonly asked = injectToldByTaxi(() => this.taxis.machine(), {
    event: 'EVENT_pvn4_dosing_level',
    get: getDosingLevels,
    take: readDosingLevels,
  });
  protected readonly isFull = computed(() => (this.asked.data()?.length ?? 0) >= mostLevels);

  protected readonly taxiId = computed(() => this.taxis.machine()?.taxi_id);
  /** Those in edit, each for itself. */
  protected readonly edited = linkedSignal<unknown, readonly Id[]>({
    source: this.taxiId,
    computation: () => [],
  });
  /** One that is in edit here keeps its row also when somebody else deletes it. */
  protected readonly rows = linkedSignal<
    { levels: readonly DosingLevel[]; edited: readonly Id[] },
    readonly Row[]
  >({
    source: () => ({ levels: this.asked.data() ?? [], edited: this.edited() }),
    computation: ({ levels, edited }, previous) => {
      const rows = levels.map((level, at): Row => {
        return { id: level.dosing_level_id, level, step: at + 1 };
      });
      let place = 0;
      for (const { id } of previous?.value ?? []) {
        const at = rows.findIndex((row) => row.id === id);
        if (at >= 0) place = at + 1;
        else if (edited.includes(id)) rows.splice(place++, 0, { id });
      }
      return rows;
    },
  });

  private readonly delete = injectDeleteRow(this.asked, () =>
    this.rows().map(({ id, level }) => ({ id, name: this.measure.text(level?.level) })),
  );

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-dosings';
  }

  protected edit(id: Id): void {
    this.edited.update((ids) => [...ids, id]);
  }

  /** What the taxi has taken stands here before it tells that. */
  protected endEdit(id: Id, saved?: DosingLevel): void {
    this.focusRow(this.placeOf(id));
    this.edited.update((ids) => ids.filter((other) => other !== id));
    if (!saved) return;
    this.asked.change((levels) =>
      levels.map((level) => (level.dosing_level_id === id ? saved : level)),
    );
    this.asked.again();
  }

  protected readonly showAddDosing = once(async (): Promise<void> => {
    const taxi = this.taxis.machine();
    if (!taxi) return;
    await answerOf(this.config, { type: 'settings-dosings-modal', taxi });
    this.asked.again();
  });

  protected deleteDosing(taxi: TaxiAddress, level: DosingLevel): Promise<void> {
    const { dosing_level_id: id } = level;
    return this.delete(id, {
      header: 'delete_dosing',
      command: deleteDosingLevel(taxi, level),
      refusal: 'dosing_not_deleted',
      without: (levels) => levels.filter(({ dosing_level_id }) => dosing_level_id !== id),
    });
  }

  private placeOf(id: Id): number {
    return this.rows().findIndex((row) => row.id === id);
  }
}
