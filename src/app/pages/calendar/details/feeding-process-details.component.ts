import { Component, computed, inject, input, output } from '@angular/core';
import { withoutRemainders, type ProcessDetail } from '../../../areas/taxis/process-detail';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { chartHeight } from '../../../widgets/taxi-work/chart-height';
import { dosingChart, dosingOptions } from '../../../widgets/taxi-work/dosing-chart';
import type { FigureTable } from '../../../widgets/taxi-work/figure-tables.component';
import { ProcessFrameComponent } from './process-frame.component';
import { spreadOf } from './figures';

/** One feeding round of a milk taxi: what each box got, and what was missing. */
@Component({
  selector: 'app-feeding-process-details',
  imports: [ChartComponent, ProcessFrameComponent],
  template: `
    <app-process-frame
      process_type="PVN_FEEDING_PROCESS"
      [process]="process()"
      [hasChart]="process().dosings.length > 0"
      [tables]="tables()"
      (close)="close.emit()"
    >
      <ng-template><app-chart [chart]="chart()" [height]="height()" /></ng-template>
    </app-process-frame>
  `,
})
export class FeedingProcessDetailsComponent {
  readonly process = input.required<ProcessDetail>();
  readonly close = output();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);

  protected readonly height = computed(() => chartHeight(this.config));
  protected readonly chart = computed(() => {
    const { dosings, events_and_notes } = this.process();
    const given = withoutRemainders(dosings, ({ box_number }) => box_number);
    return dosingChart(
      { dosings: given, events_and_notes },
      dosingOptions(this.config, this.converters),
    );
  });

  protected readonly tables = computed((): FigureTable[] => {
    const { converters } = this;
    const { figures = {} } = this.process();
    const label = converters.getLabel.bind(converters);
    const [milk, temperature] = [
      converters.measures.milk.to(1),
      converters.measures.temperature.to(1),
    ];
    const count = (name: string) => String(figures[name] ?? '');
    /** The short form leaves out the hours. */
    const pause = (seconds: number | undefined) => {
      if (seconds === undefined) return '';
      if (seconds >= 3600) return converters.secondsToTime(seconds);
      return `${converters.secondsToTime(seconds, true)} ${label('label_minute')}`;
    };
    const rate = figures['dosings_per_minute'];
    return [
      {
        title: label('amount'),
        rows: [
          [label('amount'), milk.text(figures['amount_sum'])],
          [label('amount_consumed'), milk.text(figures['amount_consumed'])],
          ...spreadOf(figures, 'amount', label, (value) => milk.text(value)),
        ],
      },
      {
        title: label('NAV_Temperaturen'),
        rows: spreadOf(figures, 'temperature', label, (value) => temperature.text(value)),
      },
      {
        title: label('ur_dosings'),
        rows: [
          [label('Menge'), count('count')],
          [label('Anzahl_OHNE'), count('count_without')],
          [label('Anzahl_ADD'), count('count_added')],
          [label('Anzahl_RED'), count('count_reduced')],
        ],
      },
      {
        title: label('breaks'),
        rows: [
          ...spreadOf(figures, 'pause', label, pause),
          [
            label('Dosings_Minute'),
            rate === undefined ? '' : String(converters.writeDecimals(rate.toFixed(1))),
          ],
        ],
      },
    ];
  });
}
