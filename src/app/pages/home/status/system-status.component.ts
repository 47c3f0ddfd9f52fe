import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { getSystemStatus } from '../../../areas/feeders/feeder-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { lasting } from '../../../core/app/lasting';
import { Converters } from '../../../core/format/converters';
import { labelKey, type LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAwaited } from '../../../core/transport/asked';
import { pageIcons } from '../../../shell/frame/page-icons';
import { farmStatus, type FeederStatus, type PartStatus } from './farm-status';
import { levels } from '../../../widgets/machines/status-levels';
import { partPictures, problemPictures } from './pictures';
import { SystemStatusSignalComponent } from '../../../widgets/machines/system-status-signal.component';

const partNames: ReadonlyMap<string, LabelKey> = new Map([
  ['FEEDER', 'dv_'],
  ['MIXER', 'status_mixer'],
  ['STATION', 'status_station'],
  ['CONCENTRATE_STATION', 'status_concentrate_station'],
  ['WATER_STATION', 'status_water_station'],
  ['MILKJUG', 'status_milk_jug'],
]);

const reportOf = ({ level, parts }: FeederStatus) => JSON.stringify([level, parts]);

/** How the feeders fare: the farm's worst level, and below it each feeder that needs somebody. */
@Component({
  selector: 'app-system-status',
  imports: [
    IconComponent,
    LabelPipe,
    NgTemplateOutlet,
    NoAnswerComponent,
    SystemStatusSignalComponent,
  ],
  templateUrl: './system-status.component.html',
  styleUrl: './system-status.component.css',
})
export class SystemStatusComponent {
  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);

  private readonly isCurrent = computed(() => this.devices.getStatesAsOf() === undefined);
  /** Most interruptions end before anybody needs to know. */
  private readonly isOld = lasting(() => !this.isCurrent(), 3000);
  protected readonly status = computed(() =>
    farmStatus(this.devices.getSystemStatus(), this.devices.getFeedersAsArray(), {
      isCurrent: this.isCurrent(),
      isOld: this.isOld(),
    }),
  );
  protected readonly isKnown = computed(
    () => this.devices.getSystemStatus().by_device.length > 0 || this.hasTrouble(),
  );

  /** The feeders report by themselves, and one report is enough to begin with. */
  protected readonly reports = injectAwaited(
    () => this.isKnown(),
    () =>
      this.devices
        .getFeedersAsArray()
        .filter(({ api }) => api)
        .map(getSystemStatus),
  );

  /** Whoever needs somebody is seen without a press. */
  protected readonly hasTrouble = computed(() => this.status().feeders.length > 0);
  protected readonly isOpen = linkedSignal(() => this.hasTrouble());
  /** What each open feeder said when it was opened. Once it says something else, it closes. */
  private readonly opened = signal<ReadonlyMap<string, string>>(new Map());

  protected isOpened(feeder: FeederStatus): boolean {
    return this.opened().get(feeder.mac) === reportOf(feeder);
  }

  protected toggle(feeder: FeederStatus): void {
    const opened = new Map(this.opened());
    if (this.isOpened(feeder)) opened.delete(feeder.mac);
    else opened.set(feeder.mac, reportOf(feeder));
    this.opened.set(opened);
  }

  protected nameOf(level: number): string {
    const found = levels.find(({ status }) => status === level);
    return found ? this.converters.getLabel(found.headline) : '';
  }

  protected partName({ source, unit }: PartStatus): string {
    const name = partNames.get(source);
    return name ? `${this.converters.getLabel(name)} ${unit}`.trim() : '';
  }

  protected problem({ label }: PartStatus): string {
    return label ? this.converters.getLabel(labelKey(label)) : '';
  }

  protected readonly feederPicture = pageIcons.feeder;
  protected readonly partPictures = partPictures;
  protected readonly pictureOf = ({ icon }: PartStatus) => problemPictures.get(icon);

  /** The worst problem and its place, so that one knows what to take along before anything is opened. */
  protected reasonOf({ level, parts }: FeederStatus): string {
    const worst = parts.find((part) => part.level === Math.max(...parts.map(({ level }) => level)));
    const what = (worst && this.problem(worst)) || this.nameOf(level);
    // The feeder itself is named already.
    const isElsewhere = worst && worst.level > 1 && worst.source !== 'FEEDER';
    return isElsewhere ? `${this.partName(worst)}: ${what}` : what;
  }

  protected silenceOf({ asOf }: FeederStatus): string {
    const { converters } = this;
    return asOf
      ? converters.getExtLabel('silent_since', this.timeOf(asOf))
      : converters.getLabel('offline');
  }

  protected timeOf(seconds: number) {
    const { converters } = this;
    const form = converters.isToday(seconds) ? 'shorttime' : 'shortdateshorttime_comma';
    return converters.calcDateTime(seconds, form);
  }
}
