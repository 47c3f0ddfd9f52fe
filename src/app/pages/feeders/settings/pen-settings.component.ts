import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { getStations, setStationPen } from '../../../areas/feeders/feeder-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf } from '../../../core/window/dialogs';
import { injectOverwriteQuestion } from '../../../core/editing/draft';
import { Converters } from '../../../core/format/converters';
import { DevicesService } from '../../../core/store/devices-service';
import type { Feeder } from '../../../core/store/device-records';
import { injectAsk } from '../../../core/transport/ask';
import { injectAsked } from '../../../core/transport/asked';
import { isSet, recordOf } from '../../../core/values';
import { ownPicture } from '../../../widgets/machines/machine-pictures';
import { isConnected } from './config-panels';
import { pensOf } from './pens';

/** A gate: two posts and its bars. The number of the pen stands on it. */
const gate = ownPicture(
  'M24 96h48v40h368V96h48v320h-48v-40H72v40H24z M72 176v40h368v-40z M72 296v40h368v-40z',
);
/** A bottle with its teat, upside down as calves drink from it. */
const teat = ownPicture(
  'M236 24h40v64l28 24v40h-96v-40l28-24z M192 176h128c28 24 48 56 48 96v176a40 40 0 0 1-40 40H184a40 40 0 0 1-40-40V272c0-40 20-72 48-96z',
);

/** Shows which stalls of a feeder stand in which pen, and moves a stall to another one. */
@Component({
  selector: 'app-pen-settings',
  imports: [IconComponent, LabelPipe, NoAnswerComponent],
  templateUrl: './pen-settings.component.html',
  styleUrl: './pen-settings.component.css',
})
export class PenSettingsComponent {
  readonly selected_feeder = input.required<Feeder>();

  private readonly converters = inject(Converters);
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly mayOverwrite = injectOverwriteQuestion();

  private readonly mac = computed(() => this.selected_feeder().feeder_mac);
  protected readonly stations = injectAsked(
    () => {
      const feeder = this.selected_feeder();
      return isConnected(feeder) ? getStations(feeder) : undefined;
    },
    {
      told: {
        EVENT_SETTINGS_STATION: (known) => ({
          ...known,
          ...this.devices.getFeeder(this.mac())?.stations,
        }),
      },
    },
  );
  protected readonly pens = computed(() => pensOf(this.stations.data() ?? {}));
  /** The one that was moved last is easy to find. */
  protected readonly moved = linkedSignal<unknown, string | undefined>({
    source: this.mac,
    computation: () => undefined,
  });
  protected readonly pictures = { gate, teat };

  protected async changePen(station: string, pen: number): Promise<void> {
    const feeder = this.selected_feeder();
    const nameOf = (pen: number) => `${this.converters.getLabel('STATION_pen')} ${pen + 1}`;
    const picked = await answerOf(this.config, {
      type: 'select_mobile',
      header: 'NAV_Stations',
      content: {
        obj_array: this.pens().map((_, key) => ({ key, value: nameOf(key) })),
        selected_object: { key: pen },
      },
    });
    if (!picked) return;
    const chosen = Number(picked.key);
    const present = this.pens().findIndex((stalls) => stalls.includes(station));
    if (![pen, chosen].includes(present) && feeder.feeder_mac === this.mac()) {
      // Somebody may have closed it.
      const theirs = present < 0 ? this.converters.getLabel('off') : nameOf(present);
      const difference = { mine: nameOf(chosen), theirs };
      if (!(await this.mayOverwrite([{ name: 'STATION_pen', ...difference }]))) return;
    }
    const STATION_pen = chosen + 1;
    if (!isSet(this.config.is_demo_version())) {
      const command = setStationPen(feeder, station, STATION_pen);
      if ((await this.ask(command, { tellRefusal: 'nothing_saved' })).state !== 'done') return;
    }
    if (feeder.feeder_mac !== this.mac()) return;
    this.stations.change((all) => ({
      ...all,
      [station]: { ...recordOf(all[station]), STATION_pen },
    }));
    this.moved.set(station);
  }
}
