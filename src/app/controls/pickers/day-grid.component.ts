import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  model,
  output,
} from '@angular/core';
import { Converters } from '../../core/format/converters';
import { startOfDay } from '../../core/format/days';
import {
  daysInMonth,
  monthOf,
  sameDayIn,
  stepMonth,
  type DatepickerDay,
  type DateLimits,
  type DateRange,
  type Month,
} from './calendar';
import { weekdayNames } from './calendar-names';

/** The days of a month. The arrow keys go from day to day, and on into the next month. */
@Component({
  selector: 'app-day-grid',
  templateUrl: './day-grid.component.html',
  styleUrl: './day-grid.component.css',
  host: { '(keydown)': 'move($event)' },
})
export class DayGridComponent {
  readonly shown = model.required<Month>();
  readonly years = input.required<readonly number[]>();
  readonly names = input.required<readonly string[]>();
  readonly limits = input.required<DateLimits>();
  readonly now = input.required<number>();
  readonly marked = input.required<DateRange>();
  /** Days that the page rules out can be picked all the same. */
  readonly takesAll = input(false);
  /** The midnight that begins the day. */
  readonly pick = output<number>();

  private readonly converters = inject(Converters);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly days_names = computed(() =>
    weekdayNames(this.converters.getLabel('weekdays_short')),
  );
  private readonly days = computed(() => daysInMonth(this.shown(), this.limits(), this.now()));
  protected readonly weeks = computed(() =>
    [0, 7, 14, 21, 28, 35].map((first) => this.days().slice(first, first + 7)),
  );
  protected readonly title = computed(
    () => `${this.names()[this.shown().month]} ${this.shown().year}`,
  );
  /** The day that Tab comes to. */
  protected readonly current = linkedSignal(() => {
    const days = this.days().filter((day) => !day.not_in_month);
    const day = days.find((day) => this.isMarked(day)) ?? days.find((day) => day.is_today);
    return (day ?? days[0])?.day_timestamp ?? 0;
  });

  focus(): void {
    this.element.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
  }

  /** Begins with the number that is seen. */
  protected nameOf({ date, day_timestamp }: DatepickerDay): string {
    const { month, year } = monthOf(day_timestamp);
    return `${date} ${this.names()[month]} ${year}`;
  }

  protected isMarked({ day_timestamp }: DatepickerDay): boolean {
    const { start, end = start } = this.marked();
    if (start === undefined || end === undefined) return false;
    return day_timestamp >= startOfDay(start) && day_timestamp <= end;
  }

  protected isRefused(day: DatepickerDay): boolean {
    return !this.takesAll() && !day.can_be_picked;
  }

  protected selectDate(day: DatepickerDay): void {
    if (!this.isRefused(day)) this.pick.emit(day.day_timestamp);
  }

  protected move(event: KeyboardEvent): void {
    const day = this.current();
    const weekday = (new Date(day * 1000).getDay() + 6) % 7;
    const steps: Record<string, () => number> = {
      ArrowLeft: () => startOfDay(day, -1),
      ArrowRight: () => startOfDay(day, 1),
      ArrowUp: () => startOfDay(day, -7),
      ArrowDown: () => startOfDay(day, 7),
      Home: () => startOfDay(day, -weekday),
      End: () => startOfDay(day, 6 - weekday),
      PageUp: () => sameDayIn(stepMonth(this.shown(), -1, this.years()), day),
      PageDown: () => sameDayIn(stepMonth(this.shown(), 1, this.years()), day),
    };
    const target = steps[event.key]?.();
    if (target === undefined) return;
    event.preventDefault();
    const month = monthOf(target);
    if (!this.years().includes(month.year)) return;
    this.shown.set(month);
    this.current.set(target);
    afterNextRender(() => this.focus(), { injector: this.injector });
  }
}
