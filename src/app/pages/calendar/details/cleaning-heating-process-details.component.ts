import { Component, computed, inject, input, output } from '@angular/core';
import type { CalendarProcess } from '../../../areas/calendar/calendar-commands';
import type { ProcessDetail } from '../../../areas/taxis/process-detail';
import type { Chart } from '../../../controls/chart/chart';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { chartHeight } from '../../../widgets/taxi-work/chart-height';
import type { FigureTable } from '../../../widgets/taxi-work/figure-tables.component';
import { processChart } from '../../../widgets/taxi-work/process-chart';
import { spreadOf } from './figures';
import { ProcessFrameComponent } from './process-frame.component';

/** Cleaning, cooling, heating or pasteurising: what was in the tank, and how warm it was. */
@Component({
  selector: 'app-cleaning-heating-process-details',
  imports: [ChartComponent, ProcessFrameComponent],
  template: `
    <app-process-frame
      [process_type]="process_type()"
      [process]="process()"
      [hasChart]="process().process_data.length > 0"
      [tables]="tables()"
      (close)="close.emit()"
    >
      <ng-template><app-chart [chart]="chart()" [height]="height()" /></ng-template>
    </app-process-frame>
  `,
})
export class CleaningHeatingProcessDetailsComponent {
  readonly process = input.required<ProcessDetail>();
  readonly process_type = input.required<CalendarProcess>();
  readonly close = output();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);

  protected readonly height = computed(() => chartHeight(this.config));
  protected readonly chart = computed((): Chart => {
    const { config, converters } = this;
    const name = converters.getLabel('chart');
    const hasTitles = !config.isMobileSize();
    return { ...processChart(this.process(), { converters, name, hasTitles }), hasTip: true };
  });

  protected readonly tables = computed((): FigureTable[] => {
    const { figures = {} } = this.process();
    const { measures } = this.converters;
    const label = this.converters.getLabel.bind(this.converters);
    const [level, temperature] = [measures.volume.to(1), measures.temperature.to(1)];
    return [
      {
        title: label('fill_level'),
        rows: spreadOf(figures, 'level', label, (value) => level.text(value)),
      },
      {
        title: label('NAV_Temperaturen'),
        rows: spreadOf(figures, 'temperature', label, (value) => temperature.text(value)),
      },
    ];
  });
}
