import {
  faBarsStaggered,
  faCow,
  faDoorClosed,
  faInfinity,
  faPeopleGroup,
} from '@fortawesome/free-solid-svg-icons';
import { Component, computed, Directive, inject, input, signal } from '@angular/core';
import { FoldComponent } from '../../../controls/fold/fold.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { WaitingRowsComponent } from '../../../controls/waiting/waiting-rows.component';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DataHandler } from '../../../core/store/data-handler';
import type { Feeder } from '../../../core/store/device-records';
import { sameJson } from '../../../core/store/tables';
import { injectAwaited } from '../../../core/transport/asked';
import { isSet, numbered, numberOf, recordOf } from '../../../core/values';
import { getFeederStatistics } from '../../../areas/feeders/feeder-commands';
import {
  readStatistics,
  type ControllerStatistics,
  type DayMap,
} from '../../../areas/feeders/day-statistics';
import { TabButtonComponent } from '../../../widgets/tabs/tab-button.component';
import { injectDaysSince } from './days-since';
import type { Fitted } from './statistics/statistic-cells';
import { rowsOf, type AbortedVisits } from './statistics/statistic-rows';
import { StatsTableComponent, type ConsumptionAlarm } from './statistics/stats-table.component';

interface StatisticTab {
  name: keyof ControllerStatistics;
  label: LabelKey;
  icon: typeof faInfinity;
  /** What each of its sections is called, before its number. */
  one?: LabelKey;
}

const tabs: readonly StatisticTab[] = [
  { name: 'total', label: 'total_calflist', icon: faInfinity },
  { name: 'by_group', label: 'by_group', icon: faPeopleGroup, one: 'CALF_grp' },
  { name: 'by_pen', label: 'by_pen', icon: faBarsStaggered, one: 'by_pen' },
  { name: 'by_station', label: 'by_station', icon: faDoorClosed, one: 'active_station' },
];

/** What the calves of a controller drank: all together, and by group, pen and station. */
@Directive()
abstract class StatusAmounts {
  readonly feeder = input.required<Feeder>();
  readonly fitted = input.required<Fitted>();

  protected abstract readonly aborted: AbortedVisits;
  protected readonly hasAlarms: boolean = false;
  protected readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly daysSince = injectDaysSince();

  protected readonly tabs = tabs;
  protected readonly cow = faCow;
  protected readonly current_statistic = signal(tabs[0]);
  protected readonly open = signal<ReadonlySet<string>>(new Set());

  private readonly told = computed(() => {
    const { api, vorda_api } = this.feeder();
    return this.dataHandler.getFeederStatistics()[api ?? vorda_api ?? ''];
  });
  /** By how many days all that was told is older now. */
  private readonly daysAgo = computed(() => this.daysSince(this.told()?.told));
  protected readonly statistics = computed(
    () => {
      const told = this.told();
      return told && readStatistics(told.data, this.daysAgo());
    },
    { equal: sameJson },
  );
  /** Controllers tell them by themselves. */
  protected readonly awaited = injectAwaited(
    () => this.statistics() !== undefined,
    () => getFeederStatistics(this.feeder()),
  );

  protected readonly total = computed(() => this.rowsOf(this.statistics()?.total ?? {}));
  protected readonly sections = computed(() => {
    const { name, one } = this.current_statistic() ?? {};
    if (!one || !name || name === 'total') return [];
    return (this.statistics()?.[name] ?? []).map(([id, days]) => ({
      id,
      key: `${name} ${id}`,
      rows: this.rowsOf(days),
      title: `${this.converters.getLabel(one)} ${id}`,
      alarm: name === 'by_pen' ? this.alarmOf(id) : undefined,
    }));
  });

  /** Vorda feeders do not say what they are fitted with; their milk does. */
  protected readonly equipment = computed((): Fitted => {
    const days = Object.values(this.statistics()?.total ?? {});
    const hasDrunkMilk = Boolean(this.feeder().vorda_api) && days.some(({ milk = 0 }) => milk > 0);
    return hasDrunkMilk ? { ...this.fitted(), milk: true } : this.fitted();
  });

  private rowsOf(days: DayMap) {
    return rowsOf(days, this.aborted);
  }

  /** Of one pen, or of all calves. */
  protected alarmOf(pen?: string): ConsumptionAlarm | undefined {
    const { api } = this.feeder();
    // It stands under today.
    if (!this.hasAlarms || !api || this.daysAgo() > 0) return undefined;
    const { total, by_pen, data } = recordOf(this.dataHandler.getConsumAlarm(api));
    const rates = recordOf(data);
    const rate = pen === undefined ? rates['total'] : numbered(rates['by_pen'])?.[pen];
    return {
      isRaised: isSet(pen === undefined ? total : numbered(by_pen)?.[pen]),
      rate: Math.round(numberOf(rate) ?? 0) || undefined,
    };
  }

  /** A pen that is open stays so while new figures arrive. */
  protected turn(key: string, isOpen: boolean): void {
    this.open.update((open) => {
      const next = new Set(open);
      if (isOpen) next.add(key);
      else next.delete(key);
      return next;
    });
  }
}

/** For feeders from interface 1.1 on. */
@Component({
  selector: 'app-status-amount-110',
  imports: [
    FoldComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    StatsTableComponent,
    TabButtonComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './status-amounts.component.html',
  styleUrl: './status-amounts.component.css',
})
export class StatusAmount110Component extends StatusAmounts {
  protected readonly aborted = 'DAY_VISIT_BRK';
}

/** For feeders from packet version 1.6 on, whose controllers also raise an alarm. */
@Component({
  selector: 'app-status-amount-116',
  imports: [
    FoldComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    StatsTableComponent,
    TabButtonComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './status-amounts.component.html',
  styleUrl: './status-amounts.component.css',
})
export class StatusAmount116Component extends StatusAmounts {
  protected readonly aborted = 'DAY_VISIT_2';
  protected override readonly hasAlarms = true;
}
