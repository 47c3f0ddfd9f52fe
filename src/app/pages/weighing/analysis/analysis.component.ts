import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { getWeighingAnalysis } from '../../../areas/weighing/weighing-commands';
import { ScaloraService } from '../../../areas/weighing/scalora-service';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { unixNow } from '../../../controls/pickers/calendar';
import {
  OvDatepickerComponent,
  type DateSelection,
} from '../../../controls/pickers/ov-datepicker.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { OvRadiobuttonComponent } from '../../../controls/toggle/ov-radiobutton.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { labelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { HelpService } from '../../../shell/help/help-service';
import { Figures } from '../figures';
import { injectToldByScale, type Scale } from '../told-by-scale';
import { averagesChart, distributionChart, monthlyChart, type Measured } from './analysis-charts';
import { firstRanges, periodsIn } from './gain-curve';
import { controlDaysOf, periodRows } from './period-rows';

type ChartKind = 'increase' | 'dwg_total' | 'cluster' | 'control_day';

/** How the calves of a scale have grown, month by month, in four charts. */
@Component({
  selector: 'app-analysis',
  imports: [
    ChartComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    OvDatepickerComponent,
    OvRadiobuttonComponent,
  ],
  templateUrl: './analysis.component.html',
  styleUrl: './analysis.component.css',
})
export class AnalysisComponent {
  readonly scalora = input.required<Scale>();

  readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly service = inject(ScaloraService);
  readonly figures = new Figures(this.converters, this.service);

  protected readonly told = injectToldByScale(
    this.scalora,
    (service, pj) => service.getWeighingAnalyse(pj),
    getWeighingAnalysis,
  );
  private readonly pj = this.told.pj;

  private readonly periods = computed(() => periodRows(this.told.data(), this.figures));
  private readonly clusters = computed(() =>
    this.service.pjHasClusterActive(this.pj()) ? (this.told.data()?.cluster ?? []) : [],
  );
  private readonly controlDays = computed(() =>
    this.service.pjHasControlDaysActive(this.pj()) ? controlDaysOf(this.told.data()) : [],
  );

  protected readonly kinds = computed(() => [
    { kind: 'increase', label: 'dwg_total_all' } as const,
    { kind: 'dwg_total', label: 'dwg_total_by_date' } as const,
    ...(this.clusters().length > 0
      ? [{ kind: 'cluster', label: 'v_Cluster_active' } as const]
      : []),
    ...(this.controlDays().length > 0
      ? [{ kind: 'control_day', label: 'NAV_ControlDays' } as const]
      : []),
  ]);
  /** Another scale begins with the gain of each month. */
  private readonly wanted = linkedSignal<string, ChartKind>({
    source: this.pj,
    computation: () => 'increase',
  });
  /** While a scale does not offer it any more, the first one takes its place. */
  protected readonly kind = computed(
    () => this.kinds().find(({ kind }) => kind === this.wanted())?.kind ?? 'increase',
  );
  protected readonly hasMeasures = computed(
    () => this.kind() === 'cluster' || this.kind() === 'control_day',
  );
  protected readonly measured = linkedSignal<string, Measured>({
    source: this.pj,
    computation: () => 'weight',
  });

  protected readonly ranges = signal(firstRanges(unixNow(), (time) => this.firstDay(time)));
  private readonly compared = computed(() =>
    this.ranges().map((range) => periodsIn(range, this.periods(), (time) => this.firstDay(time))),
  );

  protected readonly chart = computed(() => {
    const { converters } = this;
    const named = (key: string) => converters.getLabel(labelKey(key));
    switch (this.kind()) {
      case 'increase':
        return monthlyChart(this.periods(), this);
      case 'dwg_total':
        return distributionChart(this.compared(), this);
      case 'cluster': {
        const names = this.clusters().map(
          (bounds, at) => named(`cluster_${at + 1}`) + this.figures.bounds(bounds),
        );
        return averagesChart(
          converters.getLabel('v_Cluster_active'),
          this.periods(),
          ({ clusters }) => clusters,
          names,
          this.measured(),
          this,
        );
      }
      case 'control_day': {
        const names = this.controlDays().map(
          (day, at) =>
            `${named(`v_Control${at + 1}_active`)} (${converters.getLabel('day')} ${day})`,
        );
        return averagesChart(
          converters.getLabel('NAV_ControlDays'),
          this.periods(),
          ({ controls }) => controls,
          names,
          this.measured(),
          this,
        );
      }
    }
  });
  /** Only the later months have a curve. */
  protected readonly lacksFirst = computed(
    () => !this.compared()[0]?.some(({ gains }) => gains.length > 0),
  );

  /** As high as it may be, and seen whole. */
  protected readonly height = computed(() => {
    const { config } = this;
    const others = config.isMobileSize() ? 40 : 150;
    const least = config.isOnSide() ? 180 : 300;
    const room = config.inner_height() - config.header_height() - config.footer_height() - others;
    return Math.max(least, Math.min(600, room));
  });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-scalora-analyse';
  }

  private firstDay(time: number): number {
    return this.converters.getFirstDayOfMonth(time);
  }

  protected show(kind: ChartKind): void {
    this.wanted.set(kind);
    this.measured.set('weight');
  }

  /** Both buttons are one switch. */
  protected switchMeasure(): void {
    this.measured.update((measured) => (measured === 'weight' ? 'gain' : 'weight'));
  }

  /** The earlier range ends where the later one begins, at the latest. */
  protected setRange(place: 0 | 1, { timestamps: { start, end } = {} }: DateSelection): void {
    if (!start || !end) return;
    const chosen = { start: this.firstDay(start), end: this.firstDay(end) };
    this.ranges.update((ranges) => {
      const [earlier, later] = place === 0 ? [chosen, ranges[1]] : [ranges[0], chosen];
      return [{ ...earlier, end: Math.min(earlier.end, later.start) }, later];
    });
  }
}
