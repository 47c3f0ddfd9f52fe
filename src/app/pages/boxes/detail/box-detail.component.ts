import { Component, computed, inject, input, output, signal } from '@angular/core';
import {
  atNoon,
  dailyOf,
  drunkOf,
  drunkOfArchived,
  type BoxDetail,
} from '../../../areas/boxes/box-detail';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { FoldComponent } from '../../../controls/fold/fold.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LifeIdService } from '../../../core/format/life-id-service';
import { TabButtonComponent } from '../../../widgets/tabs/tab-button.component';
import { chartHeight } from '../../../widgets/taxi-work/chart-height';
import { dosingChart, dosingOptions } from '../../../widgets/taxi-work/dosing-chart';
import { FigureTablesComponent } from '../../../widgets/taxi-work/figure-tables.component';
import { focusTitle } from '../../../widgets/panel-focus';
import { boxFigures } from './box-figures';

/** One box: what its calves got each day, its figures, and what happened there. */
@Component({
  selector: 'app-box-detail',
  imports: [
    ChartComponent,
    FigureTablesComponent,
    FoldComponent,
    IconComponent,
    LabelPipe,
    TabButtonComponent,
  ],
  templateUrl: './box-detail.component.html',
  styleUrls: ['../../calves/details/details.css', './box-detail.component.css'],
})
export class BoxDetailComponent {
  readonly box = input.required<BoxDetail>();
  /** It is no longer in use. */
  readonly isArchived = input(false);
  readonly close = output();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly lifeIds = inject(LifeIdService);

  protected readonly views = [
    { show_daily: true, label: 'daily_data' },
    { show_daily: false, label: 'chart_all_data' },
  ] as const;
  protected readonly show_daily = signal(true);

  protected readonly title = computed(() => {
    const { box_number, birth, taxi_name, time_deactivate } = this.box();
    const name = this.converters.getLabel('box_number');
    if (box_number === undefined || !birth) return name;
    const days = [birth, time_deactivate].flatMap((time) => (time ? this.write(time, 'date') : []));
    // Other taxis have the same numbers.
    const taxi = taxi_name ? ` (${taxi_name})` : '';
    return `${name} ${box_number}${taxi} [${days.join(' - ')}]`;
  });
  protected readonly height = computed(() => chartHeight(this.config));
  protected readonly chart = computed(() => {
    const { converters } = this;
    const { box_number, dosings, events_and_notes } = this.box();
    const drunk = (this.isArchived() ? drunkOfArchived : drunkOf)(dosings).map((dosing) => ({
      ...dosing,
      box_number,
    }));
    const offsetAt = (time: number) => converters.getLocalUTCOffset(time);
    const shown = this.show_daily()
      ? {
          dosings: dailyOf(drunk, offsetAt),
          events_and_notes: atNoon(events_and_notes, offsetAt),
          // The noon of a day is no moment of the clock on the wall.
          ofBox: (noon: number) => this.write(noon - offsetAt(noon), 'date'),
        }
      : { dosings: drunk, events_and_notes, ofBox: (time: number) => this.write(time, 'datetime') };
    return dosingChart(shown, dosingOptions(this.config, converters));
  });
  protected readonly tables = computed(() => boxFigures(this.box(), this.converters, this.lifeIds));

  constructor() {
    focusTitle();
  }

  protected write(time: number, format: string): string {
    return String(this.converters.calcDateTime(time, format) || '');
  }
}
