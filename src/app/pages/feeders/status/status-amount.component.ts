import { Component, computed, input } from '@angular/core';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import type { Feeder } from '../../../core/store/device-records';
import { injectAsked } from '../../../core/transport/asked';
import { movedBy } from '../../../areas/feeders/day-statistics';
import { getConsumptionStats } from '../../../areas/feeders/statistics-commands';
import { injectDaysSince } from './days-since';
import { injectRenewal } from './renewal';
import type { Fitted } from './statistics/statistic-cells';
import { oldRowsOf } from './statistics/statistic-rows';
import { StatsTableComponent } from './statistics/stats-table.component';

/** The consumption of the first feeders, which must be asked for it. */
@Component({
  selector: 'app-status-amount',
  imports: [NoAnswerComponent, StatsTableComponent],
  template: `
    <app-no-answer [to]="statistics" />
    @if (rows(); as rows) {
      <app-stats-table [rows]="rows" [fitted]="fitted()" />
    }
  `,
  styles: ':host { display: block; }',
})
export class StatusAmountComponent {
  readonly feeder = input.required<Feeder>();
  readonly fitted = input.required<Fitted>();

  private readonly daysSince = injectDaysSince();
  protected readonly statistics = injectAsked(
    () => {
      const { api, feeder } = this.feeder();
      return api && feeder ? getConsumptionStats({ api, feeder }) : undefined;
    },
    { renewed: injectRenewal(), told: { GET_CALVES_LISTS_ISO: 'again' } },
  );
  protected readonly rows = computed(() => {
    const days = this.statistics.data();
    return days && oldRowsOf(movedBy(this.daysSince(this.statistics.asOf()), days));
  });
}
