/**
 * The calendar of the farm: what its milk taxis did, and what users have noted. Pages ask for the days
 * that they show and have the answers kept here; what servers tell by themselves comes here directly.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { Config } from '../../core/app/config';
import type { SelectItem } from '../../core/window/dialogs';
import { Changes } from '../../core/store/changes';
import { DataHandler } from '../../core/store/data-handler';
import { isSet, recordOf } from '../../core/values';
import {
  cloudDevice,
  processTypes,
  readCalendar,
  readDevices,
  type CalendarDevice,
  type CalendarEvent,
  type CalendarNews,
  type CalendarType,
} from './calendar-commands';
import { CalendarEntries } from './calendar-entries';

/** A machine or a kind of entry that can be hidden. The list in which users tick them sets `active`. */
export class CalendarFilterEntry implements SelectItem {
  private readonly isActive = signal(true);
  private readonly name = signal('');

  constructor(
    readonly key: string,
    value: string,
    active = true,
  ) {
    this.value = value;
    this.active = active;
  }

  get active(): boolean {
    return this.isActive();
  }
  set active(active: boolean) {
    this.isActive.set(active);
  }

  get value(): string {
    return this.name();
  }
  set value(value: string) {
    this.name.set(value);
  }
}

export const calendarTypeNames: Record<CalendarType, LabelKey> = {
  PVN_CLEANING_PROCESS: 'reinigen',
  PVN_COOLING_PROCESS: 'kuehlen',
  PVN_FEEDING_PROCESS: 'fuettern',
  PVN_HEATING_PROCESS: 'heizen',
  PVN_PASTEURIZATION_PROCESS: 'pasteurisieren',
  NOTIFICATION: 'notes',
};

@Injectable({ providedIn: 'root' })
export class CalendarService {
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly changes = new Changes();
  private readonly entries = new CalendarEntries();
  private readonly devices = signal<ReadonlyMap<string, CalendarFilterEntry>>(new Map());
  private readonly types = new Map(
    Object.entries(calendarTypeNames).map(([type, name]) => [
      type,
      new CalendarFilterEntry(type, name),
    ]),
  );

  /** In the order in which they have become known. */
  readonly getCalendarFilterDevicesAsArray = computed(() => [...this.devices().values()]);

  constructor() {
    this.dataHandler.getMessage().subscribe(({ state, data }) => {
      switch (state) {
        case 'EVENT_calendar':
          return this.insertCalendarData(readCalendar(data));
        case 'EVENT_delete_calendar_entry':
          return this.deleteCalendarProcess(recordOf(data.data)['unique_identifier']);
        case 'GET_calendar_devices':
          return this.setCalendarFilterDevices(readDevices(data.data));
        case 'SELECT_FARM':
        case 'EVENT_LOGOUT':
          this.entries.clear();
          this.devices.set(new Map());
          return this.changes.tell();
      }
    });
  }

  /** Of the day that begins at this local midnight. */
  getCalendarByDayStart(day_start: number): CalendarEvent[] {
    this.changes.watch();
    return this.entries.ofDay(day_start);
  }

  /** As it is now; nothing once it has been deleted, by whomever. */
  present({ unique_identifier }: CalendarEvent): CalendarEvent | undefined {
    return this.entries.get(unique_identifier);
  }

  getCalenderFilterTypesAsArray(): CalendarFilterEntry[] {
    return [...this.types.values()];
  }

  /** What taxis do: the kinds of work that can be exported. */
  getExportTypesAsArray(): CalendarFilterEntry[] {
    return processTypes.flatMap((type) => this.types.get(type) ?? []);
  }

  calendarFilterDeviceIsActive(device_mac: string | undefined): boolean {
    return this.devices().get(device_mac ?? '')?.active ?? false;
  }

  calendarFilterTypeIsActive(type: CalendarType | undefined): boolean {
    return this.types.get(type ?? '')?.active ?? false;
  }

  /** For a question that is being sent: takes the answers to it. */
  readonly answersFromNow = (): ((news: CalendarNews) => void) => {
    const asOf = this.entries.asking();
    return (news) => this.insertCalendarData(news, asOf);
  };

  private insertCalendarData(told: CalendarNews, askedAt?: number): void {
    // The answers of the demo hold all that there is.
    const isDemo = isSet(this.config.is_demo_version());
    if (isDemo) this.entries.clear();
    const asOf = isDemo ? undefined : askedAt;
    // A farm server without the cloud may know some notes, but not which are gone.
    const isWhole = !told.isOfNotes || this.dataHandler.localConnectedToVelnetOrIsCloud();
    const news = isWhole ? told : { ...told, window: undefined };
    const archived = news.events.filter(({ state }) => state === 'ARCHIVED');
    for (const device_mac of [news.device_mac, ...archived.map((event) => event.device_mac)]) {
      if (device_mac) this.know({ device_mac, device_name: device_mac }, false);
    }
    this.entries.insert(news, asOf);
    this.changes.tellSometimes();
  }

  private deleteCalendarProcess(unique_identifier: unknown): void {
    if (!isSet(unique_identifier)) return;
    this.entries.remove(String(unique_identifier));
    this.changes.tell();
  }

  private setCalendarFilterDevices(devices: readonly CalendarDevice[] | undefined): void {
    if (!devices) return;
    this.know({ device_mac: cloudDevice, device_name: cloudDevice }, false);
    for (const device of devices) this.know(device, true);
  }

  /** Whatever a user has ticked stays; only a list of machines knows their names. */
  private know({ active, device_mac, device_name }: CalendarDevice, isNamed: boolean): void {
    const entry = this.devices().get(device_mac);
    if (entry) {
      if (isNamed) entry.value = device_name;
      return;
    }
    const added = new CalendarFilterEntry(device_mac, device_name, active);
    this.devices.update((devices) => new Map(devices).set(device_mac, added));
  }
}
