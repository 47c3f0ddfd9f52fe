import { Component, computed, inject, input } from '@angular/core';
import type { Chart } from '../../../controls/chart/chart';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { Feeder } from '../../../core/store/device-records';
import { injectAsked } from '../../../core/transport/asked';
import { getAmmoniaHistory } from '../../../areas/feeders/statistics-commands';

const heights = { xl: 600, lg: 550, md: 500, sm: 400, xs: 300 };

/** Good air, air to watch, and air that makes calves ill. */
const bands = [
  { from: 0, to: 3, color: '#D4EDDA' },
  { from: 3, to: 5, color: '#FFF3CD' },
  { from: 5, to: 100, color: '#F8D7DA' },
];

/** How much ammonia the sensor of a feeder has found in the air. */
@Component({
  selector: 'app-ammonia-chart',
  imports: [ChartComponent, IconComponent, LabelPipe, NoAnswerComponent],
  template: `
    <app-no-answer [to]="history" />
    @if (history.data(); as samples) {
      @if (samples.length > 0) {
        <app-chart [chart]="chart()" [height]="height()" />
      } @else {
        <p class="note"><app-icon name="info" />{{ 'no_data' | label }}</p>
      }
    }
  `,
  styles: ':host { display: block; }',
})
export class AmmoniaChartComponent {
  readonly feeder = input.required<Feeder>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);

  protected readonly history = injectAsked(() => {
    const { api, feeder } = this.feeder();
    return api ? getAmmoniaHistory({ api, feeder }) : undefined;
  });

  /** Never higher than what one sees at once. */
  protected readonly height = computed(() => {
    const { config } = this;
    const room = config.inner_height() - config.header_height() - config.footer_height();
    return Math.min(heights[config.window_size()], Math.max(300, room));
  });

  /** The readings stand at equal distances, whatever time lies between them. */
  protected readonly chart = computed((): Chart => {
    const { converters } = this;
    const samples = this.history.data() ?? [];
    const [name, ppm] = [converters.getLabel('AMMONIA_1'), converters.getLabel('ppm')];
    const timeOf = (place: number, format: 'shorterdate' | 'shortdateshorttime_comma') => {
      const time = samples[place]?.time;
      return time === undefined ? '' : String(converters.calcDateTime(time, format));
    };
    return {
      name,
      places: samples.map((_, place) => place),
      placeText: (place) => timeOf(place, 'shorterdate'),
      facts: (index) => [
        [converters.getLabel('date'), timeOf(index, 'shortdateshorttime_comma')],
        [name, `${converters.writeDecimals(samples[index]?.ppm ?? 0)} ${ppm}`],
      ],
      axes: [{ side: 'left', title: ppm, from: 'least', bands }],
      series: [
        { name, kind: 'line', axis: 0, color: '#000000', values: samples.map(({ ppm }) => ppm) },
      ],
      hasLegend: false,
    };
  });
}
