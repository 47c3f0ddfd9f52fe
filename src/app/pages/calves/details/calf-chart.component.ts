import { Component, computed, inject, input } from '@angular/core';
import type { Chart, ChartFact } from '../../../controls/chart/chart';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { DataHandler } from '../../../core/store/data-handler';
import { numberOf } from '../../../core/values';
import type { CalfDay } from './calf-days';

const left = '#DE3B3B';
const stillOpen = '#ffc107';
const drunk = '#37B430';
const speed = '#337ab7';
const weight = '#8B4513';

const noBreak = '\u00a0';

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
  imports: [ChartComponent],
  template: `
    @if (days().length > 0) {
      <app-chart [chart]="chart()" [height]="height()" />
    } @else {
      <p>{{ converters.getLabel('no_data') }}</p>
    }
  `,
  styles: ':host { display: block; }',
})
export class CalfChartComponent {
  readonly days = input.required<readonly CalfDay[]>();
  readonly CALF_number = input<number | string>();
  /** The last day is not over: what is left of it can still be drunk. */
  readonly is_yellow = input(false);

  protected readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  protected readonly size = computed(() => sizes[this.config.window_size()]);

  /** On a low window the strip below the curve would be out of sight. */
  protected readonly height = computed(() =>
    Math.min(this.size().height, Math.max(320, this.config.inner_height() - 320)),
  );

  protected readonly chart = computed((): Chart => {
    const { converters } = this;
    const label = converters.getLabel.bind(converters);
    const days = this.days();
    const settings = this.dataHandler.getSettings();
    const { volume: litres, speed: speedUnit, weight: weightUnit } = settings;
    const volumeOf = (ml: number) =>
      numberOf(converters.calcunits(9, litres, ml / 1000, true)) ?? 0;
    const unitOf = (id: typeof litres) => noBreak + converters.getUnits(id);
    const write = (value: number | string, unit: typeof litres) =>
      converters.writeDecimals(value) + unitOf(unit);
    const amount = (ml: number) => write(volumeOf(ml).toFixed(1), litres);

    const speeds = days.map(({ speed }) =>
      speed === null ? null : (numberOf(converters.calcunits(20, speedUnit, speed, true)) ?? null),
    );
    const weights = days.map(({ weight }) =>
      weight === null
        ? null
        : (numberOf(converters.calcunits(1, weightUnit, weight, true)) ?? null),
    );
    const { hasTitles, width } = this.size();
    const title = (text: string, id: typeof litres) =>
      hasTitles ? `${text} (${converters.getUnits(id)})` : undefined;

    return {
      name: `${label('calf')} ${this.CALF_number() ?? ''}`,
      places: days.map(({ age }) => age),
      placeText: (index) => String(days[index]?.age ?? ''),
      facts: (index) => {
        const day = days[index];
        if (!day) return [];
        const [speed, weight] = [speeds[index] ?? null, weights[index] ?? null];
        const facts: ChartFact[] = [
          [label('date'), String(converters.calcDateTime(day.start, 'date'))],
          [label('age'), String(day.age)],
          [label('soll_milk_day'), amount(day.target)],
          [label('sum_milk_day'), amount(day.drunk)],
        ];
        if (weight !== null) facts.push([label('weight'), write(weight, weightUnit)]);
        if (speed !== null) facts.push([label('consumption_speed'), write(speed, speedUnit)]);
        return facts;
      },
      axes: [
        { side: 'left', title: title(label('amount'), litres) },
        { side: 'right', color: speed, title: title(label('consumption_speed'), speedUnit) },
        { side: 'right', color: weight, title: title(label('weight'), weightUnit) },
      ],
      series: [
        {
          ...{ name: label('sum_milk_day'), kind: 'column', axis: 0, color: drunk, width },
          values: days.map(({ drunk }) => volumeOf(drunk)),
        },
        {
          ...{ name: label('soll_milk_day'), kind: 'column', axis: 0, color: left, width },
          values: days.map(({ missing }) => volumeOf(missing)),
          colors: days.map((_, index) =>
            this.is_yellow() && index === days.length - 1 ? stillOpen : undefined,
          ),
        },
        {
          ...{ name: label('consumption_speed'), kind: 'line', axis: 1, color: speed },
          values: speeds,
        },
        { ...{ name: label('weight'), kind: 'line', axis: 2, color: weight }, values: weights },
      ],
    };
  });
}
