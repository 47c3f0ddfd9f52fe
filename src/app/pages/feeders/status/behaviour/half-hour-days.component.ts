import type { ElementRef } from '@angular/core';
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { Config } from '../../../../core/app/config';
import { Converters } from '../../../../core/format/converters';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { sameJson } from '../../../../core/store/tables';
import type { HalfHours } from '../../../../areas/feeders/half-hours';
import { barLooks, barsOf, pathsOf } from './half-hour-bars';

/**
 * Today and the three days before, one below the other, each in half hours. Without `days` it takes the
 * same room for those that are still to come.
 */
@Component({
  selector: 'app-half-hour-days',
  imports: [LabelPipe],
  template: `
    <div class="hours" aria-hidden="true">
      @for (hour of hours; track hour) {
        <span [style.inset-inline-start.%]="(hour / 24) * 100"> {{ hour }} {{ 'h' | label }} </span>
      }
    </div>
    @for (day of drawings(); track $index) {
      <h2>{{ names()[$index] }}</h2>
      <svg
        role="img"
        [attr.aria-label]="'half_hours_of' | label: names()[$index] ?? ''"
        [attr.viewBox]="'0 0 ' + width() + ' ' + height()"
        [style.height.px]="height()"
      >
        <g stroke="#676a6c">
          <path [attr.d]="middle()" [attr.stroke-width]="isFirst() ? 2 : 1" />
          <path [attr.d]="marks()" stroke-dasharray="5 3" />
        </g>
        @for (bars of day; track bars.color) {
          <path class="bars" [attr.d]="bars.path" [attr.fill]="bars.color" />
        }
      </svg>
    }
    <div #room class="room"></div>
    @if (!days()) {
      <p class="wait" role="status"><span class="ring"></span>{{ 'loading' | label }}</p>
    }
  `,
  styleUrl: './half-hour-days.component.css',
})
export class HalfHourDaysComponent {
  /** By how many days ago it was. */
  readonly days = input<Readonly<Record<number, HalfHours>>>();
  readonly look = input.required<keyof typeof barLooks>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly room = viewChild.required<ElementRef<HTMLElement>>('room');

  protected readonly hours = [0, 6, 12, 18, 24];
  protected readonly width = signal(480);
  protected readonly height = computed(() => {
    const window = this.config.inner_width();
    return window > 767 ? 200 : window > 575 ? 100 : 50;
  });
  protected readonly isFirst = computed(() => this.look() === 'first');
  protected readonly names = computed(
    () => {
      this.config.minute();
      return this.converters
        .getDayObjects()
        .map(({ name }) =>
          String(typeof name === 'number' ? this.converters.calcDateTime(name, 'date') : name),
        );
    },
    { equal: sameJson },
  );

  protected readonly drawings = computed(
    () => {
      const [days = [], look] = [this.days(), barLooks[this.look()]];
      return [0, 1, 2, 3].map((day) =>
        pathsOf(barsOf(days[day] ?? {}, look, this.width(), this.height())),
      );
    },
    { equal: sameJson },
  );
  protected readonly middle = computed(() => `M0 ${Math.round(this.height() / 2)}h${this.width()}`);
  /** Every six hours, the first and the last inside the edge. */
  protected readonly marks = computed(() => {
    const width = this.width();
    const places = [1, width / 4, width / 2, (3 * width) / 4, width - 1];
    return places.map((x) => `M${Math.round(x)} 0v${this.height()}`).join('');
  });

  constructor() {
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const room = this.room().nativeElement;
      const sizes = new ResizeObserver(() => this.width.set(Math.round(room.clientWidth) || 480));
      sizes.observe(room);
      destroyed.onDestroy(() => sizes.disconnect());
    });
  }
}
