import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import {
  getTimers,
  nextTimers,
  programmeOf,
  readTimers,
  type NextTimer,
} from '../../../areas/taxis/taxi-timers';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsked } from '../../../core/transport/asked';
import { recordOf } from '../../../core/values';
import { PvnSelectionComponent } from './pvn-selection.component';
import { injectShownTaxi } from './shown-taxi';

const daySeconds = 86400;

/** What a taxi will do by itself, in the order in which it comes. */
@Component({
  selector: 'app-pvn-next-tasks',
  imports: [LabelPipe, NoAnswerComponent, PvnSelectionComponent],
  templateUrl: './pvn-next-tasks.component.html',
  styleUrls: ['./tile.css', './pvn-next-tasks.component.css'],
})
export class PvnNextTasksComponent {
  readonly taxi_selection_type = input('');

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  protected readonly shown = injectShownTaxi(this.taxi_selection_type);

  /** A taxi that falls silent keeps what it has told; one that is silent from the first is not asked. */
  private readonly asks = linkedSignal<{ id?: string; isOnline: boolean }, boolean>({
    source: () => ({ id: this.shown.taxi()?.taxi_id, isOnline: this.shown.isOnline() }),
    computation: ({ id, isOnline }, previous) =>
      isOnline || (previous !== undefined && previous.source.id === id && previous.value),
  });
  protected readonly timers = injectAsked(
    () => {
      const taxi = this.shown.taxi();
      return taxi && this.asks() ? getTimers(taxi) : undefined;
    },
    {
      told: {
        EVENT_pvn4_timer: (timers, { pvn4_taxi_id, data }) =>
          pvn4_taxi_id === this.shown.taxi()?.taxi_id && 'timer' in recordOf(data)
            ? readTimers(data)
            : timers,
      },
    },
  );

  protected readonly rows = computed(() => {
    const minute = this.config.minute();
    const now = (minute + this.converters.getLocalUTCOffset(minute)) % daySeconds;
    return nextTimers(this.timers.data() ?? [], now).map((timer, index, all) => ({
      ...timer,
      work: this.workOf(timer),
      beginsDay: timer.isTomorrow && all[index - 1]?.isTomorrow === false,
    }));
  });
  /** Nobody knows what a taxi will do that has been out of reach from the first. */
  protected readonly silent = computed(() =>
    this.asks() ? undefined : this.devices.getDeviceName(this.shown.taxi()),
  );

  private workOf({ process }: NextTimer): { icon: string; name: string } | undefined {
    if (process === undefined) return undefined;
    const { converters } = this;
    if (process === 2) return { icon: 'heizen', name: converters.getLabel('heizen') };
    const name = converters.getLabel('pasteurisieren');
    const programme = programmeOf(process, this.dataHandler.getSettings().volume);
    return {
      icon: 'pasteurisieren',
      name: programme ? `${name} (${converters.getLabel(programme)})` : name,
    };
  }
}
