import { Component, computed, DestroyRef, inject, linkedSignal, signal } from '@angular/core';
import { isToldBy } from '../../../areas/server/addressing';
import { getClock, readClock, setClock } from '../../../areas/server/clock-commands';
import {
  OvDatepickerComponent,
  type DateSelection,
} from '../../../controls/pickers/ov-datepicker.component';
import { SelectButtonComponent } from '../../../controls/select/select-button.component';
import { SaveComponent } from '../../../controls/settings/save.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { isTicked } from '../../../controls/toggle/toggle';
import { Config } from '../../../core/app/config';
import { injectDraft } from '../../../core/editing/draft';
import { injectSaving } from '../../../core/editing/saving';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsked } from '../../../core/transport/asked';
import { isSet, textOf } from '../../../core/values';
import { answerOf } from '../../../core/window/dialogs';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { aheadOf, readingOf, type Reading } from './running-clock';

/** Two answers differ by the way that they took; a clock that was set differs by more. */
const sameClock = 5000;

/** What can be changed here. */
interface Clock {
  readonly zone?: string;
  readonly usesTimeServer: boolean;
  /** Milliseconds by which the server's clock is ahead of the device's; nothing while it cannot be read. */
  readonly ahead?: number;
}

/** The clock of the farm server that the app speaks with. It runs on while one looks. */
@Component({
  selector: 'app-settings-date-time',
  imports: [
    LabelPipe,
    NoAnswerComponent,
    OvCheckboxComponent,
    OvDatepickerComponent,
    PageComponent,
    SaveComponent,
    SelectButtonComponent,
  ],
  templateUrl: './settings-date-time.component.html',
  styleUrl: './settings-date-time.component.css',
  // A phone that wakes up shows the right time at once.
  host: { '(document:visibilitychange)': 'tick()' },
})
export class SettingsDateTimeComponent {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);

  protected readonly asked = injectAsked(getClock, {
    told: {
      EVENT_DATE_TIME_SETTINGS: (known, told) =>
        isToldBy(known, told) && isSet(told.data) ? readClock(told.data, known) : known,
    },
  });

  private readonly now = signal(Date.now());
  private readonly told = linkedSignal<ReturnType<typeof this.asked.data>, Clock | undefined>({
    source: this.asked.data,
    computation: (known, previous) => {
      if (!known) return undefined;
      const zone = textOf(known.timezone['timezone']);
      const ahead = aheadOf(textOf(known.datetime['datetime']), zone ?? '', Date.now());
      const before = previous?.value?.ahead;
      const isSame = Math.abs(Number(ahead) - Number(before)) < sameClock;
      return {
        zone,
        usesTimeServer: isTicked(known.v_ntp['value']),
        ahead: isSame ? before : ahead,
      };
    },
  });
  protected readonly draft = injectDraft(this.told, {
    tell: (clock) => {
      const { shown, time } = this.readingOn(clock);
      return [
        ['timezone', clock.zone ?? '-'],
        ['use_ntp', this.converters.getLabel(clock.usesTimeServer ? 'on' : 'off')],
        ['date_and_time', `${shown} ${time.slice(0, 5)}`],
      ];
    },
  });
  protected readonly saving = injectSaving(
    this.draft,
    async (clock, ask) => {
      const known = this.asked.data();
      if (!known) return;
      const { date, time } = readingOf(clock.ahead ?? 0, clock.zone ?? '', Date.now());
      const datetime = { ...known.datetime, datetime: `${date} ${time}` };
      const saved = {
        datetime: clock.ahead === undefined ? known.datetime : datetime,
        timezone: { ...known.timezone, timezone: clock.zone },
        v_ntp: { ...known.v_ntp, value: clock.usesTimeServer ? 1 : 0 },
      };
      const { state } = await ask(setClock(saved));
      // A time server may have set it otherwise, and the answer took its time.
      if (state === 'done') this.asked.again();
    },
    { isSentOnce: true },
  );

  protected readonly reading = computed(() => this.readingOn(this.draft.value()));
  /** Among several a farm has to know which one it sets. Through the cloud the reply says it. */
  protected readonly server = computed(() => {
    const { velmora } = this.asked.data() ?? {};
    const named = this.devices.getVelmoraDevices().find((server) => server.velmora === velmora);
    return this.devices.getDeviceName(velmora ? named : this.devices.getConnectedServer());
  });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-date-time';
    const clock = setInterval(() => this.tick(), 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(clock));
  }

  protected tick(): void {
    this.now.set(Date.now());
  }

  private readingOn({ ahead, zone = '' }: Partial<Clock> = {}) {
    if (ahead === undefined) return { shown: '-', time: '-' };
    const { date, time } = readingOf(ahead, zone, this.now());
    const noon = noonOf(date);
    return { time, noon, shown: String(this.converters.calcDateTime(noon, 'shortdate')) };
  }

  protected async chooseZone(): Promise<void> {
    const answer = await answerOf(this.config, {
      type: 'ov_select_dialog',
      values: this.asked.data()?.timezones ?? [],
      selected_value: this.draft.value()?.zone,
    });
    const zone = textOf(answer?.selected_value);
    if (!zone) return;
    const { date, time } = this.present();
    this.draft.change({ zone });
    // A time server knows the time there. What somebody has set by hand stays on show.
    if (!this.draft.value()?.usesTimeServer) this.set(date, time);
  }

  /** The time goes on as it was. */
  protected setDate({ timestamp }: DateSelection): void {
    if (timestamp === undefined) return;
    const day = new Date(timestamp * 1000);
    const [year, month, date] = [day.getFullYear(), day.getMonth() + 1, day.getDate()];
    const two = (value: number) => String(value).padStart(2, '0');
    this.set(`${year}-${two(month)}-${two(date)}`, this.present().time);
  }

  protected async openTimePicker(): Promise<void> {
    const [time_hour, time_minute] = this.present().time.split(':');
    const picked = await answerOf(this.config, {
      type: 'ov_timepicker_mobile',
      time_hour,
      time_minute,
    });
    if (!picked) return;
    this.set(this.present().date, `${picked.time_hour}:${picked.time_minute}:00`);
  }

  private present(): Reading {
    const { ahead = 0, zone = '' } = this.draft.value() ?? {};
    return readingOf(ahead, zone, Date.now());
  }

  private set(date: string, time: string): void {
    const ahead = aheadOf(`${date} ${time}`, this.draft.value()?.zone ?? '', Date.now());
    if (ahead === undefined) return;
    this.draft.change({ ahead });
    this.tick();
  }

  /** A time that was picked is of no use to a time server. */
  protected useTimeServer(usesTimeServer: boolean): void {
    const ahead = this.told()?.ahead;
    this.draft.change({ usesTimeServer, ...(usesTimeServer && { ahead }) });
  }
}

/** Unix seconds on the device's calendar. */
const noonOf = (date: string) => Date.parse(`${date}T12:00:00`) / 1000;
