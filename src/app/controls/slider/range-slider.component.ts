import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import {
  fixLength,
  hasDots,
  round,
  scaleOf,
  shareOf,
  stepsOf,
  toNumber,
  valueAt,
  type ValueName,
} from './range';

type Point = 'value' | 'start' | 'end';

/**
 * A line with one point on it, or with the two ends of a range. A finger can touch it anywhere: the
 * nearest point jumps there and follows it. Values can have names, dots and, where sections begin, marks.
 */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- pages write it as a word
  selector: 'rangeSlider',
  templateUrl: './range-slider.component.html',
  styleUrl: './range-slider.component.css',
  host: {
    '(pointerdown)': 'press($event)',
    '(pointermove)': 'move($event)',
    '(pointerup)': 'letGo()',
    '(pointercancel)': 'letGo()',
  },
})
export class RangeSliderComponent {
  readonly min = input(0, { transform: toNumber });
  readonly max = input(100, { transform: toNumber });
  readonly step = input('1');
  /** By value, from 0. */
  readonly value_array = input<readonly (string | ValueName)[]>();
  readonly unit = input('');
  readonly value = input<number>();
  readonly start = input<number>();
  readonly end = input<number>();
  /** By value: where something stands, a section begins before this value. */
  readonly marker = input<readonly unknown[]>([]);
  /** What it is for, for readers of the screen. */
  readonly label = input('');

  readonly valueChange = output<number>();
  readonly startChange = output<number>();
  readonly endChange = output<number>();
  readonly dragStart = output();
  readonly dragEnd = output();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Without what whoever uses it puts around. */
  private readonly bar = viewChild.required<ElementRef<HTMLElement>>('bar');
  private readonly width = signal(0);
  protected readonly held = signal<Point | undefined>(undefined);

  /** Each new value tells its name. The one with which the slider begins does not. */
  protected readonly turn = linkedSignal<unknown, 'first' | 'odd' | 'even'>({
    source: this.value,
    computation: (_, before) => (before ? (before.value === 'odd' ? 'even' : 'odd') : 'first'),
  });

  protected readonly isRange = computed(
    () => this.start() !== undefined && this.end() !== undefined,
  );
  protected readonly scale = computed(() =>
    scaleOf({ min: this.min(), max: this.max(), step: this.step() }),
  );
  private readonly share = (value = this.scale().min) => shareOf(value, this.scale());

  protected readonly points = computed((): { name: Point; value: number; at: number }[] => {
    const points = this.isRange()
      ? { start: this.start(), end: this.end() }
      : { value: this.value() };
    return Object.entries(points).map(([name, value = this.scale().min]) => {
      return { name: name as Point, value, at: this.share(value) };
    });
  });
  protected readonly from = computed(() => (this.isRange() ? this.share(this.start()) : 0));
  protected readonly to = computed(() => this.share(this.isRange() ? this.end() : this.value()));

  private readonly values = computed(() => {
    const { min, step } = this.scale();
    const length = stepsOf(this.scale()) + 1;
    return Array.from({ length }, (_, at) => round(min + at * toNumber(step), step));
  });
  private readonly isFilled = (value: number) =>
    this.isRange()
      ? value >= (this.start() ?? 0) && value < (this.end() ?? 0)
      : value < (this.value() ?? 0);

  protected readonly dots = computed(() => {
    if (!hasDots(this.width(), this.scale())) return [];
    return this.values().map((value) => {
      const name = this.value_array()?.[value];
      const visited = typeof name === 'object' ? name.visited : undefined;
      return { at: this.share(value), isFilled: this.isFilled(value), visited };
    });
  });
  /** Half a step before the value. */
  protected readonly marks = computed(() =>
    this.values().flatMap((value, at) => {
      if (at === 0 || !this.marker()[at]) return [];
      const before = value - toNumber(this.step()) / 2;
      return { at: this.share(before), isFilled: this.isFilled(before) };
    }),
  );
  /** What lies behind the last value that can be reached now, if the names tell it. */
  protected readonly open = computed(() => {
    const names = this.value_array() ?? [];
    const last = names.findLastIndex((name) => typeof name === 'object' && 'visited' in name);
    return last < 0 ? 1 : this.share(last);
  });

  constructor() {
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const bar = this.bar().nativeElement;
      const sizes = new ResizeObserver(() => this.width.set(bar.offsetWidth));
      sizes.observe(bar);
      destroyed.onDestroy(() => sizes.disconnect());
    });
  }

  protected nameOf(value: number): string {
    const name = this.value_array()?.[value];
    if (name !== undefined) return fixLength(typeof name === 'string' ? name : name.text);
    return this.value_array() ? '' : `${value}\u00a0${this.unit()}`.trimEnd();
  }

  protected press(event: PointerEvent): void {
    if (event.button !== 0) return;
    // The point has the keyboard from now on, and the page no scrolling or marking of text.
    event.preventDefault();
    this.element.setPointerCapture(event.pointerId);
    const value = this.valueUnder(event);
    const distance = (point: { value: number }) => Math.abs(point.value - value);
    const [first, second] = this.points();
    const nearest = second && first && distance(second) <= distance(first) ? second : first;
    this.held.set(nearest?.name);
    const fields = this.element.querySelectorAll('input');
    fields[nearest === second ? 1 : 0]?.focus({ preventScroll: true });
    this.dragStart.emit();
    this.move(event);
  }

  protected move(event: PointerEvent): void {
    const point = this.held();
    if (point) this.take(point, this.valueUnder(event));
  }

  protected letGo(): void {
    if (!this.held()) return;
    this.held.set(undefined);
    this.dragEnd.emit();
  }

  protected type(point: Point, event: Event): void {
    const field = event.target as HTMLInputElement;
    this.take(point, field.valueAsNumber);
    // Where the other end is in its way it stays.
    field.value = String(this[point]());
  }

  private valueUnder({ clientX }: PointerEvent): number {
    const { left, width } = this.bar().nativeElement.getBoundingClientRect();
    return valueAt(clientX - left, width, this.scale());
  }

  /** The ends of a range stay a step apart. */
  private take(point: Point, value: number): void {
    const step = toNumber(this.step());
    const { min, max } = this.scale();
    const start = Math.max(min, Math.min(value, (this.end() ?? max) - step));
    const end = Math.min(max, Math.max(value, (this.start() ?? min) + step));
    const next = round(point === 'start' ? start : point === 'end' ? end : value, this.step());
    if (next === this[point]()) return;
    if (point === 'start') this.startChange.emit(next);
    else if (point === 'end') this.endChange.emit(next);
    else this.valueChange.emit(next);
  }
}
