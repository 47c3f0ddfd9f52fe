import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  contentChild,
  inject,
  input,
  output,
  TemplateRef,
} from '@angular/core';
import { faChartPie } from '@fortawesome/free-solid-svg-icons';
import type { CalendarProcess } from '../../../areas/calendar/calendar-commands';
import { calendarTypeNames } from '../../../areas/calendar/calendar-service';
import type { ProcessDetail } from '../../../areas/taxis/process-detail';
import { FoldComponent } from '../../../controls/fold/fold.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { focusTitle } from '../../../widgets/panel-focus';
import {
  FigureTablesComponent,
  type FigureTable,
} from '../../../widgets/taxi-work/figure-tables.component';

/**
 * What one piece of a taxi's work looks like, whatever it was: when, what went wrong, its chart, which
 * is the content, and its figures.
 */
@Component({
  selector: 'app-process-frame',
  imports: [FigureTablesComponent, FoldComponent, IconComponent, LabelPipe, NgTemplateOutlet],
  templateUrl: './process-frame.component.html',
  styleUrl: './process-frame.component.css',
})
export class ProcessFrameComponent {
  readonly process = input.required<ProcessDetail>();
  readonly process_type = input.required<CalendarProcess>();
  readonly hasChart = input.required<boolean>();
  readonly tables = input.required<readonly FigureTable[]>();
  readonly close = output();

  private readonly converters = inject(Converters);
  protected readonly chart = contentChild.required(TemplateRef);
  protected readonly statistics = faChartPie;

  protected readonly title = computed(() => {
    const { start, end } = this.process();
    const times = [start, end].flatMap((time) => this.write(time, 'shorttime') || []);
    return `${this.converters.getLabel('task')} ${this.write(start, 'date')} [${times.join('\u00a0-\u00a0')}]`;
  });

  protected readonly work = computed(() =>
    [this.converters.getLabel(calendarTypeNames[this.process_type()]), this.process().taxi_name]
      .filter(Boolean)
      .join(' – '),
  );

  protected readonly allTables = computed((): FigureTable[] => {
    const { start, end } = this.process();
    const label = this.converters.getLabel.bind(this.converters);
    const duration = start && end ? this.converters.secondsToTime(end - start) : '';
    const process: FigureTable = {
      title: label('process'),
      rows: [
        [label('date'), this.write(start, 'date')],
        [label('start'), this.write(start, 'time')],
        [label('end'), this.write(end, 'time')],
        [label('duration'), String(duration)],
      ],
    };
    return [process, ...(this.process().figures ? this.tables() : [])];
  });

  constructor() {
    focusTitle();
  }

  private write(time: number | undefined, format: string): string {
    return time ? String(this.converters.calcDateTime(time, format) || '') : '';
  }
}
