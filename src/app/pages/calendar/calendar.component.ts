import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { faCommentMedical, faFilter } from '@fortawesome/free-solid-svg-icons';
import {
  getCalendar,
  getCalendarDevices,
  getCalendarVelnet,
  getProcessDetail,
  type CalendarNews,
  type CalendarProcess,
} from '../../areas/calendar/calendar-commands';
import { CalendarService, type CalendarFilterEntry } from '../../areas/calendar/calendar-service';
import type { ProcessDetail } from '../../areas/taxis/process-detail';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { daysInMonth, monthOf, startOfMonth, type Month } from '../../controls/pickers/calendar';
import { weekdayNames } from '../../controls/pickers/calendar-names';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { Converters } from '../../core/format/converters';
import { startOfDay } from '../../core/format/days';
import { monthAndYear } from '../../core/format/languages';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { injectAsk } from '../../core/transport/ask';
import { injectAsked } from '../../core/transport/asked';
import { isSet } from '../../core/values';
import { LayerDirective } from '../../shell/layer.directive';
import { injectWayBack } from '../../widgets/panel-focus';
import { injectDaysInView } from './days-in-view';
import { CleaningHeatingProcessDetailsComponent } from './details/cleaning-heating-process-details.component';
import { FeedingProcessDetailsComponent } from './details/feeding-process-details.component';
import { byTime, entryRow, type EntryRow, type EntryWriter } from './entry-rows';

/** Whoever leafs through the months asks only for the one where he stays. */
const leafing = 300;
/** Notes are written for today and later. */
const noteDays = { allow_today: true, allow_future_dates: true };

/**
 * One month of what the farm's milk taxis did and its users have noted, or in its place the details of
 * one piece of work. Where there is room the days stand in a table of six weeks.
 */
@Component({
  selector: 'app-calendar-component',
  imports: [
    CleaningHeatingProcessDetailsComponent,
    FeedingProcessDetailsComponent,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
  ],
  templateUrl: './calendar.component.html',
  styleUrl: './calendar.component.css',
  host: {
    '[class.month]': '!opened()',
    '(pointerdown)': 'hasMoved = true',
    '(wheel)': 'hasMoved = true',
    '(keydown)': 'hasMoved = true',
  },
})
export class CalendarComponent {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly layer = inject(LayerDirective, { optional: true });
  private readonly permissions = inject(PermissionsService);
  private readonly service = inject(CalendarService);
  private readonly focus = injectWayBack();
  /** What scrolls. */
  private get room(): Element | null {
    return this.element.closest('main');
  }

  protected readonly filterIcon = faFilter;
  protected readonly noteIcon = faCommentMedical;

  private readonly today = computed(() => startOfDay(this.config.minute()));
  protected readonly month = signal<Month>(monthOf(this.today()));
  protected readonly title = computed(() => {
    const { month, year } = this.month();
    return monthAndYear(month, year, this.dataHandler.getSettings().language);
  });
  protected readonly weekdays = computed(() => weekdayNames(this.converters.getLabel('weekdays')));
  private readonly grid = computed(() => daysInMonth(this.month(), noteDays, this.today()));

  protected readonly showsOnlyAlerts = signal(false);
  protected readonly isAddingNote = signal(false);
  protected readonly canAddNote = computed(() =>
    this.dataHandler.localConnectedToVelnetOrIsCloud(),
  );

  protected readonly machines = this.service.getCalendarFilterDevicesAsArray;
  protected readonly types = this.service.getCalenderFilterTypesAsArray();

  protected readonly days = computed(() => {
    const names = this.weekdays();
    return this.grid().map((day, at) => ({
      ...day,
      weekday: names[at % names.length] ?? '',
      entries: this.isAddingNote() ? [] : this.entriesOf(day.day_timestamp),
    }));
  });

  protected readonly inView = injectDaysInView(this.month, this.days);

  /** The month whose entries are asked for. */
  private readonly askedMonth = signal(this.month());
  protected readonly question = injectAsked<CalendarNews[]>(
    () => {
      const days = daysInMonth(this.askedMonth(), {}, 0);
      const start_timestamp = days[0]?.day_timestamp ?? 0;
      const window = { start_timestamp, end_timestamp: startOfDay(start_timestamp, days.length) };
      // The demo has all in one answer.
      if (isSet(this.config.is_demo_version())) return [getCalendar(window)];
      const servers = this.permissions.isLocal()
        ? [undefined]
        : this.devices.getVelmoraDevices().map(({ device_mac }) => device_mac);
      return [...servers.map((server) => getCalendar(window, server)), getCalendarVelnet(window)];
    },
    { kept: this.service.answersFromNow },
  );

  /** What is shown in place of the month. */
  protected readonly opened = signal<{ type: CalendarProcess; process: ProcessDetail } | undefined>(
    undefined,
  );
  /** The entry whose details are on their way. */
  protected readonly opening = signal<string | undefined>(undefined);
  private wait?: AbortController;
  /** How far the month was scrolled. */
  private place = 0;
  /** Whoever has touched the page is not moved any more. */
  protected hasMoved = false;

  /** What the next step back closes. Each one serves once. */
  readonly wayBack = computed(() => {
    if (this.opened()) return () => this.closeDetails();
    return this.isAddingNote() ? () => this.stopAddingNote() : undefined;
  });

  /** Another text when others add one or give it another name. */
  private readonly taxis = computed(() =>
    JSON.stringify(
      this.devices.getPvn4Devices().map(({ device_mac, device_name }) => [device_mac, device_name]),
    ),
  );
  /** The store takes them from the answer, and shows no entry of a machine that it does not know. */
  protected readonly machineNames = injectAsked(getCalendarDevices, { renewed: this.taxis });

  constructor() {
    effect((onCleanup) => {
      const month = this.month();
      const timer = setTimeout(() => this.askedMonth.set(month), leafing);
      onCleanup(() => clearTimeout(timer));
    });
    afterRenderEffect({ write: () => this.showToday() });
    this.dataHandler
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        // Chosen in the menu once more; what another farm did is not shown any longer.
        if (state === 'EVENT_ENTERING_CURRENT_OPEN_PAGE' || state === 'SELECT_FARM') {
          this.wait?.abort();
          this.closeDetails();
        }
      });
  }

  private entriesOf(day: number): EntryRow[] {
    const { converters } = this;
    const write: EntryWriter = {
      time: (time) => String(converters.calcDateTime(time, 'shorttime') || ''),
      label: (key) => converters.getLabel(key),
    };
    // The store has what is new at the end, and machines in the order of their answers.
    const events = this.service.getCalendarByDayStart(day).toSorted(byTime);
    return events.flatMap((event) => {
      const isShown =
        this.service.calendarFilterTypeIsActive(event.type) &&
        this.service.calendarFilterDeviceIsActive(event.device_mac) &&
        (!this.showsOnlyAlerts() || event.state === 'ALARM');
      return (isShown && entryRow(event, write)) || [];
    });
  }

  /**
   * Where the days stand under one another, the month opens at today, and stays there while the entries
   * before it arrive.
   */
  private showToday(): void {
    this.days();
    const today = this.element.querySelector<HTMLElement>('.today');
    const weekdays = this.element.querySelector('.weekdays');
    const isTable = weekdays !== null && getComputedStyle(weekdays).display !== 'none';
    const { room } = this;
    if (this.hasMoved || !today || !room || isTable) return;
    if (room.scrollTop !== this.place) this.hasMoved = true;
    else if (this.place > 0 || today.offsetTop + today.offsetHeight > room.clientHeight) {
      const bars = this.element.querySelector('.head')?.getBoundingClientRect().bottom ?? 0;
      room.scrollBy({ top: today.getBoundingClientRect().top - bars });
      this.place = room.scrollTop;
    }
  }

  protected hidden(entries: readonly CalendarFilterEntry[]): string {
    const active = entries.filter(({ active }) => active).length;
    return active < entries.length ? `${active}/${entries.length}` : '';
  }

  protected stepMonth(step: 1 | -1): void {
    this.month.update(({ year, month }) => monthOf(startOfMonth({ year, month: month + step })));
    this.place = 0;
    this.room?.scrollTo({ top: 0 });
  }

  protected chooseMachines(): void {
    this.config.openModal({
      type: 'multi_select',
      header: 'machine',
      content: { multi_select_list: this.machines() },
      max_screen_size: false,
    });
  }

  protected chooseTypes(): void {
    this.config.openModal({
      type: 'multi_select',
      header: 'procedure',
      content: { multi_select_list: this.types, objs_are_labels: true },
      max_screen_size: false,
    });
  }

  /** The days that can have a note come into view. */
  protected startAddingNote(): void {
    this.place = this.room?.scrollTop ?? 0;
    this.isAddingNote.set(true);
    this.afterDrawing(() => {
      const first = this.element.querySelector<HTMLElement>('.pick:enabled');
      first?.scrollIntoView({ block: 'center' });
      first?.focus({ preventScroll: true });
    });
  }

  protected stopAddingNote(): void {
    this.isAddingNote.set(false);
    this.afterDrawing(() => {
      this.room?.scrollTo({ top: this.place });
      const buttons = [...this.element.querySelectorAll<HTMLElement>('.note-control > button')];
      const shown = buttons.find(({ offsetParent }) => offsetParent);
      // A dialog may lie over it already.
      if (shown) this.layer?.takeFocus(shown);
    });
  }

  protected addNote(day_start_timestamp: number): void {
    this.stopAddingNote();
    this.config.openModal({ type: 'app-add-note-modal', day: { day_start_timestamp } });
  }

  protected async open({ event, type }: EntryRow): Promise<void> {
    if (type === 'NOTIFICATION') {
      this.config.openModal({ type: 'app-delete-note-modal', note: event });
      return;
    }
    const command = getProcessDetail(event, isSet(this.config.is_demo_version()));
    if (!command) {
      this.config.openModal({ type: 'info_dialog', header: 'process_not_shown' });
      return;
    }
    // The wait may take the focus away.
    this.focus.begin();
    this.wait?.abort();
    const wait = (this.wait = new AbortController());
    this.opening.set(event.unique_identifier);
    const options = { tellRefusal: 'process_not_shown', signal: wait.signal } as const;
    const answer = await this.ask(command, options);
    if (this.wait !== wait) return;
    this.opening.set(undefined);
    if (answer.state !== 'done') return;
    this.place = this.room?.scrollTop ?? 0;
    this.hasMoved = true;
    const taxi_name = this.machines().find(({ key }) => key === event.device_mac)?.value;
    this.opened.set({ type, process: { ...answer.data, taxi_name } });
    this.scrollTo(0);
  }

  protected closeDetails(): void {
    if (!this.opened()) return;
    this.opened.set(undefined);
    this.scrollTo(this.place);
    this.focus.end();
  }

  /** Once what is to be seen there has been drawn. */
  private scrollTo(top: number): void {
    this.afterDrawing(() => this.room?.scrollTo({ top }));
  }

  private afterDrawing(write: () => void): void {
    afterNextRender({ write }, { injector: this.injector });
  }
}
