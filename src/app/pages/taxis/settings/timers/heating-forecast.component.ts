import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { forecastOf, type HeatingPoint, type Tank } from '../../../../areas/taxis/heating-forecast';
import type { TimerSettings } from '../../../../areas/taxis/taxi-settings-commands';
import { ChartComponent } from '../../../../controls/chart/chart.component';
import type { InputResult } from '../../../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../../../controls/input/input-two-way-databinding.component';
import { Config } from '../../../../core/app/config';
import { FieldFaults } from '../../../../core/editing/field-faults';
import { Converters } from '../../../../core/format/converters';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { isFahrenheit } from '../../../../core/format/units';
import { DataHandler } from '../../../../core/store/data-handler';
import { forecastChart } from './forecast-chart';

/** What is assumed of the milk when the timer begins, as it is stored. */
export type Assumed = Pick<TimerSettings, 'simulate_level' | 'simulate_start_temp'>;

const heights = { xs: 300, sm: 300, md: 400, lg: 400, xl: 450 };
/** On a phone it is seen together with the fields, which take this much. */
const above = 540;
const least = 200;

/** How warm the milk will be, from a level and a temperature that one can only guess. */
@Component({
  selector: 'app-heating-forecast',
  imports: [ChartComponent, InputTwoWayDatabindingComponent, LabelPipe],
  template: `
    <div class="assumed">
      <app-input-two-way-databinding
        type="integer"
        [label]="'calculate_level' | label"
        [input]="level()"
        [min]="leastLevel()"
        [max]="mostLevel()"
        [unit]="measures.volume.unit"
        (output)="typeLevel($event)"
      />
      <app-input-two-way-databinding
        type="integer"
        [label]="'calculate_temperature' | label"
        [input]="start()"
        [min]="leastStart()"
        [max]="target()"
        [unit]="measures.temperature.unit"
        (output)="typeStart($event)"
      />
    </div>
    @if (chart(); as chart) {
      <div class="drawing">
        <p>{{ 'NAV_Temperaturen' | label }} ({{ measures.temperature.unit }})</p>
        <app-chart [chart]="chart" [height]="height()" [hasTable]="false" />
      </div>
    }
  `,
  styleUrl: './heating-forecast.component.css',
  // A guess that does not fit is no reason against the timer.
  providers: [FieldFaults],
})
export class HeatingForecastComponent {
  readonly timer = input.required<TimerSettings>();
  readonly tank = input.required<Tank | undefined>();
  /** In litres. */
  readonly tankSize = input.required<number>();

  readonly assumed = output<Partial<Assumed>>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  protected readonly measures = this.converters.measures;

  protected readonly height = computed(() => {
    const height = heights[this.config.window_size()];
    const room = Math.max(least, this.config.inner_height() - above);
    return this.config.isMobileSize() ? Math.min(height, room) : height;
  });
  /** All as one reads it: whole numbers in the farm's units. */
  protected readonly level = computed(() =>
    Math.round(this.measures.taxiMilk.shown(this.timer().simulate_level) ?? 0),
  );
  protected readonly start = computed(() =>
    Math.round(this.measures.temperature.shown(this.timer().simulate_start_temp) ?? 0),
  );
  protected readonly target = computed(() => {
    const { temp_c, temp_f } = this.timer();
    return isFahrenheit(this.dataHandler.getSettings()) ? temp_f : temp_c;
  });
  protected readonly leastLevel = computed(() => this.measures.volume.shown(20));
  protected readonly mostLevel = computed(() => this.measures.volume.shown(this.tankSize()));
  protected readonly leastStart = computed(() => this.measures.temperature.shown(20));

  private readonly points = linkedSignal<HeatingPoint[] | undefined, HeatingPoint[] | undefined>({
    source: () => {
      const { temperature, volume } = this.measures;
      const task = {
        process: this.timer().process ?? 0,
        target: temperature.stored(this.target()) ?? 0,
        start: temperature.stored(this.start()) ?? 0,
        litres: volume.stored(this.level()) ?? 0,
      };
      return forecastOf(task, this.tank());
    },
    // While somebody types, the last one stays.
    computation: (points, previous) => points ?? previous?.value,
  });
  protected readonly chart = computed(() => {
    const points = this.points();
    return points && forecastChart(points, this.timer(), this.converters);
  });

  /** The fields also tell the values that they were given, and the first digits of what is too much. */
  protected typeLevel({ value, warning_length }: InputResult): void {
    const typed = Number(value);
    if (!typed || warning_length || typed === this.level()) return;
    const simulate_level = this.measures.taxiMilk.stored(typed);
    if (simulate_level) this.assumed.emit({ simulate_level });
  }

  protected typeStart({ value, warning_length }: InputResult): void {
    const typed = Number(value);
    if (!typed || warning_length || typed === this.start()) return;
    const simulate_start_temp = this.measures.temperature.stored(typed);
    if (simulate_start_temp !== undefined) this.assumed.emit({ simulate_start_temp });
  }
}
