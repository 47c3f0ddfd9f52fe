import {
  afterNextRender,
  Component,
  computed,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
  type ElementRef,
} from '@angular/core';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { DialogButtonsComponent } from '../dialog/dialog-buttons.component';
import { IconButtonComponent } from '../icon/icon-button.component';
import { IconComponent } from '../icon/icon.component';
import {
  extendRange,
  monthOf,
  noonOf,
  offeredYears,
  ordered,
  startOfMonth,
  unixNow,
  type DateLimits,
  type DateRange,
} from './calendar';
import { monthNames } from './calendar-names';
import { DayGridComponent } from './day-grid.component';
import { MonthChooserComponent } from './month-chooser.component';

/** A range has `timestamps`, anything else one `timestamp`. */
export interface DateSelection {
  /** Noon of the day, or the midnight that begins the month. */
  timestamp?: number;
  timestamps?: DateRange;
}

const secondsPerDay = 86400;

let count = 0;

/**
 * A field that shows a day, a month, or a range of either, and opens a calendar to pick another.
 * Whoever closes the calendar without a choice keeps what the field shows.
 */
@Component({
  selector: 'app-ov-datepicker',
  imports: [
    DialogButtonsComponent,
    DayGridComponent,
    IconButtonComponent,
    IconComponent,
    MonthChooserComponent,
    LabelPipe,
  ],
  templateUrl: './ov-datepicker.component.html',
  styleUrls: ['../input/input-field.css', './ov-datepicker.component.css'],
  host: {
    '[class]': 'custom_class()',
    '[class.range]': 'allow_start_and_end()',
    '(keydown.escape)': 'escape($event)',
  },
})
export class OvDatepickerComponent {
  /** Unique on its page; it has one of its own where none is given. */
  readonly id = input<string | number>();
  readonly label = input<string>();
  readonly placeholder = input('');
  /** Unix seconds; the end of a range. */
  readonly selected_date_timestamp = input<number>();
  readonly selected_date_start_timestamp = input<number>();
  /** A day before or after today can be picked only where its flag is true. */
  readonly allow_past_dates = input<boolean>();
  readonly allow_future_dates = input<boolean>();
  readonly allow_today = input<boolean>();
  readonly allowed_days_past = input<number>();
  readonly allowed_days_future = input<number>();
  readonly not_allowed_days_future = input<number>();
  readonly allow_start_and_end = input<boolean>();
  /** Either picks months instead of days. */
  readonly no_days = input<boolean>();
  readonly select_only_month = input<boolean>();
  /** Opens the calendar under the field instead of over the window. */
  readonly position_relative = input<boolean>();
  readonly custom_class = input<string>();
  readonly hide_icon = input<boolean>();
  readonly hide_reset_icon = input<boolean>();
  readonly disable_mat = input<boolean>();
  /** A range without dates stays empty. Otherwise it is the last day. */
  readonly empty_date_is_undefined = input(false);
  readonly selected_date_output = output<DateSelection>();

  private readonly ownId = ++count;
  protected readonly field_id = computed(() => `datepicker-input-${this.id() || this.ownId}`);
  private readonly converters = inject(Converters);
  private readonly injector = inject(Injector);
  private readonly panel = viewChild<ElementRef<HTMLDialogElement>>('panel');
  private readonly grid = viewChild(DayGridComponent);

  protected readonly names = computed(() => monthNames(this.converters.getLabel('short_months')));
  protected readonly picksMonths = computed(() => this.no_days() || this.select_only_month());
  protected readonly limits = computed<DateLimits>(() => ({
    allow_past_dates: this.allow_past_dates(),
    allow_future_dates: this.allow_future_dates(),
    allow_today: this.allow_today(),
    allowed_days_past: this.allowed_days_past(),
    allowed_days_future: this.allowed_days_future(),
    not_allowed_days_future: this.not_allowed_days_future(),
  }));

  /** What the field shows. A single date is an end without a start. */
  private readonly chosen = linkedSignal<DateRange>(() => {
    const start = this.selected_date_start_timestamp();
    const end = this.selected_date_timestamp();
    if (!this.allow_start_and_end()) return { end };
    if (this.empty_date_is_undefined()) return { start, end };
    const last = end ?? unixNow();
    return { start: start ?? last - secondsPerDay, end: last };
  });
  protected readonly selected_date = computed(() => {
    const { start, end } = this.chosen();
    if (!this.allow_start_and_end()) return end === undefined ? '' : this.write(end);
    return start && end ? `${this.write(start)} - ${this.write(end)}` : '';
  });
  protected readonly showResetIcon = computed(() => {
    const { start, end } = this.chosen();
    return !this.hide_icon() && !this.hide_reset_icon() && Boolean(start && end);
  });

  protected readonly show_datepicker = signal(false);
  /** When the calendar was opened: a page may stay open over midnight. */
  protected readonly now = signal(unixNow());
  protected readonly start_month = signal(monthOf(unixNow()));
  protected readonly current_month = signal(monthOf(unixNow()));
  protected readonly years = computed(() => {
    const { start, end } = this.chosen();
    return offeredYears(this.limits(), this.now(), start || this.now(), end || this.now());
  });
  /** The range of days being built. */
  private readonly draft = signal<DateRange>({});
  protected readonly marked = computed(() =>
    this.allow_start_and_end() ? this.draft() : { start: this.chosen().end },
  );
  protected readonly start_and_end_finished = computed(() => {
    const { start = 0, end = 0 } = this.draft();
    return start < end;
  });

  protected showDatepicker(event: Event): void {
    event.preventDefault();
    const { start, end } = this.chosen();
    if (start) this.start_month.set(monthOf(start));
    if (end) this.current_month.set(monthOf(end));
    this.now.set(unixNow());
    this.draft.set({});
    this.show_datepicker.set(true);
    afterNextRender(() => this.present(), { injector: this.injector });
  }

  /** Ends only the calendar, not the dialog that the field may stand in. */
  protected escape(event: Event): void {
    if (!this.show_datepicker()) return;
    event.preventDefault();
    this.close();
  }

  /** Under its field the calendar covers what the keyboard goes on to. */
  protected leave({ relatedTarget: next }: FocusEvent): void {
    if (next instanceof Node && !this.panel()?.nativeElement.contains(next)) this.close();
  }

  protected close(): void {
    this.panel()?.nativeElement.close();
  }

  protected selectDate(day: number): void {
    const time = noonOf(day);
    if (this.allow_start_and_end()) this.draft.update((range) => extendRange(range, time));
    else this.finish({ end: time });
  }

  protected selectStartEnd(): void {
    const month = startOfMonth(this.current_month());
    if (!this.allow_start_and_end()) this.finish({ end: month });
    else if (this.picksMonths()) this.finish(ordered(startOfMonth(this.start_month()), month));
    else this.finish(this.draft());
  }

  protected reset(): void {
    this.chosen.set({});
    const always = { start: 0, end: unixNow() + secondsPerDay };
    this.selected_date_output.emit({
      timestamps: this.empty_date_is_undefined() ? {} : always,
    });
  }

  private present(): void {
    const panel = this.panel()?.nativeElement;
    if (this.position_relative()) {
      panel?.show();
      panel?.scrollIntoView({ block: 'nearest' });
    } else panel?.showModal();
    this.grid()?.focus();
  }

  private finish(chosen: DateRange): void {
    this.chosen.set(chosen);
    this.close();
    this.selected_date_output.emit(
      this.allow_start_and_end() ? { timestamps: { ...chosen } } : { timestamp: chosen.end },
    );
  }

  private write(time: number): string {
    const name = this.picksMonths() ? 'shortdatemonth' : 'date';
    return String(this.converters.calcDateTime(time, name) || '');
  }
}
