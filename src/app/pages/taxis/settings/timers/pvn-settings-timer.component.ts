import { Component, computed, inject, linkedSignal } from '@angular/core';
import {
  getTaxiTimers,
  readTaxiTimers,
  type TimerSettings,
} from '../../../../areas/taxis/taxi-settings-commands';
import { IconButtonComponent } from '../../../../controls/icon/icon-button.component';
import { EmptyComponent } from '../../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../../controls/state/no-answer.component';
import { Config } from '../../../../core/app/config';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { answerOf } from '../../../../core/window/dialogs';
import { once } from '../../../../core/editing/once';
import { injectSameRecord } from '../../../../core/editing/same-record';
import { Converters } from '../../../../core/format/converters';
import { isFahrenheit } from '../../../../core/format/units';
import { DataHandler } from '../../../../core/store/data-handler';
import { recordOf } from '../../../../core/values';
import { PageComponent } from '../../../../shell/frame/page.component';
import { HelpService } from '../../../../shell/help/help-service';
import { injectMachines } from '../../../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../../../widgets/machines/machine-choice.component';
import { taxis } from '../../../../widgets/machines/machine-kinds';
import { injectFocus } from '../focus-row';
import { injectToldByTaxi } from '../told-by-taxi';
import { EditTimerComponent } from './edit-timer.component';
import { stateText, workText } from './timer-texts';

/** When a taxi heats or pasteurises its milk by itself. */
@Component({
  selector: 'app-pvn-settings-timer',
  imports: [
    EditTimerComponent,
    EmptyComponent,
    IconButtonComponent,
    LabelPipe,
    MachineChoiceComponent,
    NoAnswerComponent,
    PageComponent,
  ],
  templateUrl: './pvn-settings-timer.component.html',
  styleUrls: ['./timer-cells.css', './pvn-settings-timer.component.css'],
})
export class PvnSettingsTimerComponent {
  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly focus = injectFocus();
  private readonly sameRecord = injectSameRecord({ isLocal: true });

  protected readonly taxis = injectMachines(taxis);
  protected readonly asked = injectToldByTaxi(() => this.taxis.machine(), {
    event: 'EVENT_pvn4_timer',
    get: getTaxiTimers,
    rows: (data) => recordOf(data)['timer'],
    take: readTaxiTimers,
  });
  protected readonly taxiId = computed(() => this.taxis.machine()?.taxi_id);
  /** Number of the one timer in edit. */
  protected readonly edited = linkedSignal<unknown, number | undefined>({
    source: this.taxiId,
    computation: () => undefined,
  });
  protected readonly rows = computed(() => {
    const settings = this.dataHandler.getSettings();
    return this.asked.data()?.timers.map((timer) => ({
      timer,
      work: workText(timer, settings, this.converters),
      state: stateText(timer.state, this.converters),
      target: isFahrenheit(settings)
        ? `${timer.temp_f}\u00a0${this.converters.getLabel('unit_f')}`
        : `${timer.temp_c}\u00a0${this.converters.getLabel('unit_c')}`,
    }));
  });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-timer';
  }

  protected readonly editTimer = once(async ({ timer_number }: TimerSettings): Promise<void> => {
    const open = this.edited();
    if (open !== undefined && open !== timer_number) {
      const name = `${this.converters.getLabel('ur_timer')} ${open}`;
      const isSame = this.sameRecord(name, () => [this.taxiId(), this.edited()]);
      const isSure = await answerOf(this.config, {
        type: 'delete_dialog',
        header_no_label: this.converters.getExtLabel('edited_timer', open),
        ok_button: 'cancel_edit_timer',
        cancel_button: 'continue_edit_timer',
      });
      if (!isSure || !(await isSame())) return;
    }
    this.edited.set(timer_number);
  });

  /** What the taxi has taken stands here before it tells that. */
  protected endEdit(saved?: TimerSettings): void {
    const place = this.rows()?.findIndex(({ timer }) => timer.timer_number === this.edited()) ?? 0;
    this.focus(`tbody:nth-of-type(${place + 1}) button`);
    this.edited.set(undefined);
    if (!saved) return;
    this.asked.change(({ timers, tanks }) => ({
      timers: timers.map((timer) => (timer.timer_number === saved.timer_number ? saved : timer)),
      tanks,
    }));
  }
}
