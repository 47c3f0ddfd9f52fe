import {
  faBottleDroplet,
  faBottleWater,
  faBullseye,
  faChevronLeft,
  faChevronRight,
  faCow,
  faGaugeHigh,
  faGlassWater,
  faJar,
  faJarWheat,
  faPercent,
  faPersonWalkingArrowLoopLeft,
  faSuitcaseMedical,
  faWeightHanging,
  faArrowTrendUp,
  faTriangleExclamation,
} from '@fortawesome/free-solid-svg-icons';
import { Component, computed, effect, inject, input, linkedSignal } from '@angular/core';
import { IconButtonComponent } from '../../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { Config } from '../../../../core/app/config';
import { Converters } from '../../../../core/format/converters';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { DataHandler } from '../../../../core/store/data-handler';
import { sameJson } from '../../../../core/store/tables';
import { numberOf } from '../../../../core/values';
import { shownDays } from '../../../../areas/feeders/day-statistics';
import { GestureService } from '../../../../widgets/gestures/gesture-service';
import { cellOf, isShown, unitOf, type Fitted } from './statistic-cells';
import { statisticLabels, type StatisticName, type StatisticRow } from './statistic-rows';
import { StatsPage } from './stats-page';

/** That too little is drunk, as the feeder's controller sees it. */
export interface ConsumptionAlarm {
  isRaised: boolean;
  /** Percent; none where there is nothing to tell. */
  rate?: number;
}

const pictures = {
  STATUS_consumed: faGlassWater,
  NAV_HELP_status_amount_speed_perc_corr: faPercent,
  NAV_HELP_status_amount_act: faBottleWater,
  NAV_HELP_status_amount_est: faBullseye,
  NAV_HELP_status_amount_mat: faJar,
  NAV_HELP_status_amount_mat2: faJarWheat,
  NAV_HELP_status_amount_milk: faBottleDroplet,
  consumption_speed: faGaugeHigh,
  count_visits: faPersonWalkingArrowLoopLeft,
  count_visits_per_calf: faCow,
  NAV_HELP_status_amount_alarms: faSuitcaseMedical,
  weight: faWeightHanging,
  weight_dwg: faArrowTrendUp,
} satisfies Record<StatisticName, unknown>;

/** Days side by side, by the size of the window. */
const daysInView = { xs: 2, sm: 3, md: 4, lg: 5, xl: 6 };

/** What the calves of a feeder, a group, a pen or a station drank together in the last six days. */
@Component({
  selector: 'app-stats-table',
  imports: [IconButtonComponent, IconComponent, LabelPipe],
  templateUrl: './stats-table.component.html',
  styleUrl: './stats-table.component.css',
})
export class StatsTableComponent {
  readonly rows = input.required<readonly StatisticRow[]>();
  readonly fitted = input.required<Fitted>();
  readonly isStation = input(false);
  readonly alarm = input<ConsumptionAlarm>();
  /** The figures are still to come, and what the rows hold is not worth reading. */
  readonly isWaiting = input(false);

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly lastPage = inject(StatsPage);

  protected readonly previous = faChevronLeft;
  protected readonly next = faChevronRight;
  protected readonly warning = faTriangleExclamation;
  protected readonly shownDays = shownDays;

  protected readonly width = computed(() => daysInView[this.config.window_size()]);
  protected readonly pages = computed(() => shownDays + 1 - this.width());
  /** The first day in view. A table begins where the last one was left, and then goes its own way. */
  protected readonly page = linkedSignal<number, number>({
    source: this.pages,
    computation: (pages, before) => Math.min(before?.value ?? this.lastPage.page(), pages - 1),
  });

  protected readonly days = computed(
    () => {
      this.config.minute();
      const first = this.page();
      return this.converters
        .getDayObjects()
        .map(({ name }, day) => ({
          day,
          text:
            typeof name === 'number'
              ? breakable(String(this.converters.calcDateTime(name, 'date')))
              : name,
        }))
        .slice(first, first + this.width());
    },
    { equal: sameJson },
  );

  protected readonly lines = computed(
    () => {
      const { measures } = this.converters;
      const [fitted, isStation] = [this.fitted(), this.isStation()];
      return this.rows()
        .filter((row) => isShown(row, fitted, isStation))
        .map(({ name, items }) => ({
          name,
          isShare: name === 'NAV_HELP_status_amount_speed_perc_corr',
          title: statisticLabels[name].map((label) => this.converters.getLabel(label)).join(' / '),
          unit: unitOf(name, measures),
          cells: items.map((item) => {
            const value = cellOf(name, item, measures);
            return { text: this.converters.writeDecimals(value ?? ''), share: numberOf(value) };
          }),
        }));
    },
    { equal: sameJson },
  );

  protected readonly pictures = pictures;

  constructor() {
    const dataHandler = inject(DataHandler);
    effect((onCleanup) => {
      const width = this.config.inner_width();
      const turn = (step: number) => () => this.turn(step);
      const gesture = new GestureService(dataHandler, width, turn(1), turn(-1));
      onCleanup(() => gesture.deleteGestureService());
    });
    effect(() => this.lastPage.page.set(this.page()));
  }

  protected turn(step: number): void {
    this.page.update((page) => Math.max(0, Math.min(page + step, this.pages() - 1)));
  }
}

/** On the smallest phones a date breaks beside its year. */
const breakable = (date: string) => date.replace(/(?<=\D)(?=\d{4}$)|(?<=^\d{4}\D)/, '\u200b');
