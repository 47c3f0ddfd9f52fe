import { Component, computed, inject, input } from '@angular/core';
import type { Chart, ChartFact } from '../../../controls/chart/chart';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { toldDay } from '../../../core/format/days';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { Measure } from '../../../core/format/measures';
import type { CalfDay } from './calf-days';

const left = '#DE3B3B';
const stillOpen = '#ffc107';
const drunk = '#37B430';
const speed = '#337ab7';
const weight = '#8B4513';

const sizes = {
  xl: { width: 8, height: 600, hasTitles: true },
  lg: { width: 7, height: 600, hasTitles: true },
  md: { width: 6, height: 500, hasTitles: false },
  sm: { width: 5, height: 500, hasTitles: false },
  xs: { width: 4, height: 400, hasTitles: false },
};

/** The curve of a calf's life: what it drank and left each day, how fast, and what it weighed. */
@Component({
  selector: 'app-calf-chart',
  imports: [ChartComponent, LabelPipe],
  template: `
    @if (days().length > 0) {
      <app-chart [chart]="chart()" [height]="height()" />
    } @else {
      <p>{{ 'no_data' | label }}</p>
    }
  `,
  styles: ':host { display: block; }',
})
export class CalfChartComponent {
  readonly days = input.required<readonly CalfDay[]>();
  readonly CALF_number = input<number | string>();
  /** The last day is not over: what is left of it can still be drunk. */
  readonly is_yellow = input(false);

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  protected readonly size = computed(() => sizes[this.config.window_size()]);

  /** On a low window the strip below the curve would be out of sight. */
  protected readonly height = computed(() =>
    Math.min(this.size().height, Math.max(320, this.config.inner_height() - 320)),
  );

  protected readonly chart = computed((): Chart => {
    const { converters } = this;
    const label = converters.getLabel.bind(converters);
    const days = this.days();
    const { milk, speed: drinking, weight: weighing } = converters.measures;
    const amount = milk.to(1);
    const speeds = days.map(({ speed }) => drinking.shown(speed) ?? null);
    const weights = days.map(({ weight }) => weighing.shown(weight) ?? null);
    const { hasTitles, width } = this.size();
    const title = (text: string, { unit }: Measure) =>
      hasTitles ? `${text} (${unit})` : undefined;

    return {
      name: `${label('calf')} ${this.CALF_number() ?? ''}`,
      places: days.map(({ age }) => age),
      placeText: String,
      facts: (index) => {
        const day = days[index];
        if (!day) return [];
        const facts: ChartFact[] = [
          [label('date'), String(converters.calcDateTime(toldDay(day.start) ?? 0, 'date'))],
          [label('age'), String(day.age)],
          [label('soll_milk_day'), amount.text(day.target)],
          [label('sum_milk_day'), amount.text(day.drunk)],
        ];
        if (day.weight !== null) facts.push([label('weight'), weighing.text(day.weight)]);
        if (day.speed !== null) {
          facts.push([label('consumption_speed'), drinking.text(day.speed)]);
        }
        return facts;
      },
      axes: [
        { side: 'left', title: title(label('amount'), milk) },
        { side: 'right', color: speed, title: title(label('consumption_speed'), drinking) },
        { side: 'right', color: weight, title: title(label('weight'), weighing) },
      ],
      series: [
        {
          name: label('sum_milk_day'),
          kind: 'column',
          axis: 0,
          color: drunk,
          width,
          values: days.map(({ drunk }) => milk.shown(drunk) ?? 0),
        },
        {
          name: label('soll_milk_day'),
          kind: 'column',
          axis: 0,
          color: left,
          width,
          values: days.map(({ missing }) => milk.shown(missing) ?? 0),
          colors: days.map((_, index) =>
            this.is_yellow() && index === days.length - 1 ? stillOpen : undefined,
          ),
        },
        { name: label('consumption_speed'), kind: 'line', axis: 1, color: speed, values: speeds },
        { name: label('weight'), kind: 'line', axis: 2, color: weight, values: weights },
      ],
    };
  });
}
