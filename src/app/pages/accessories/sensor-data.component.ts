import { Component, computed, inject, signal } from '@angular/core';
import {
  getSensorData,
  sensorNames,
  withNews,
  type SensorName,
} from '../../areas/accessories/sensor-commands';
import { ChartComponent } from '../../controls/chart/chart.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { injectAsked } from '../../core/transport/asked';
import { PageComponent } from '../../shell/frame/page.component';
import { sensorChart, sensorColors } from './sensor-chart';

/** The temperatures of the sensors outside: the latest above, and the last 31 days. */
@Component({
  selector: 'app-sensor-data-page',
  imports: [ChartComponent, EmptyComponent, NoAnswerComponent, PageComponent],
  template: `
    <app-page label="sensors" icon="microchip">
      <app-no-answer [to]="readings" />
      @if (readings.data(); as entries) {
        @if (entries.length > 0) {
          <section class="card">
            <div class="sensors">
              @for (sensor of latest(); track sensor.name) {
                <button
                  type="button"
                  [attr.aria-pressed]="!hidden().has(sensor.name)"
                  (click)="toggle(sensor.name)"
                >
                  <i [style.background]="sensor.color">{{ $index + 1 }}</i>
                  <span>{{ sensor.name }}</span>
                  <strong>
                    {{ sensor.value || '–' }}<small>&nbsp;{{ sensor.unit }}</small>
                  </strong>
                </button>
              }
            </div>
            <app-chart [chart]="chart()" [height]="height()" />
          </section>
        } @else {
          <app-empty icon="chart" missing="sensors_without_data" why="sensors_without_data_why" />
        }
      }
    </app-page>
  `,
  styleUrl: './sensor-data.component.css',
})
export class SensorDataPage {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);

  protected readonly readings = injectAsked(getSensorData, {
    told: { EVENT_SHELLY_SENSOR_DATA: (entries, { data }) => withNews(entries, data) },
  });
  protected readonly hidden = signal<ReadonlySet<SensorName>>(new Set());

  protected readonly latest = computed(() => {
    const entries = this.readings.data() ?? [];
    const temperature = this.converters.measures.temperature.to(1);
    return sensorNames.map((name) => {
      const entry = entries.findLast((entry) => entry[name] !== undefined);
      const [value, unit] = temperature.text(entry?.[name]).split('\u00a0');
      return { name, color: sensorColors[name], value, unit };
    });
  });

  protected readonly chart = computed(() => {
    const names = sensorNames.filter((name) => !this.hidden().has(name));
    return sensorChart(this.readings.data() ?? [], names, this.converters);
  });

  /** All in one view, figures and chart. */
  protected readonly height = computed(() => {
    const { config } = this;
    const room = config.inner_height() - config.header_height() - config.footer_height();
    return Math.max(320, Math.min(600, room - 200));
  });

  protected toggle(name: SensorName): void {
    this.hidden.update((hidden) =>
      hidden.has(name)
        ? new Set([...hidden].filter((one) => one !== name))
        : new Set([...hidden, name]),
    );
  }
}
