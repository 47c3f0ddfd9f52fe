import { Component, computed, Directive, input } from '@angular/core';
import { NoAnswerComponent } from '../../../../controls/state/no-answer.component';
import type { Feeder } from '../../../../core/store/device-records';
import { injectAsked } from '../../../../core/transport/asked';
import type { ServerMessage } from '../../../../core/transport/protocol';
import { intOf, recordOf } from '../../../../core/values';
import { readHalfHour, type HalfHours } from '../../../../areas/feeders/half-hours';
import { movedBy } from '../../../../areas/feeders/day-statistics';
import { getVisitOverview } from '../../../../areas/feeders/statistics-commands';
import { injectDaysSince } from '../days-since';
import { injectRenewal } from '../renewal';
import { HalfHourDaysComponent } from './half-hour-days.component';

/** The half hours that newer feeders have worked out themselves. */
@Directive()
abstract class VisitOverviews {
  readonly feeder = input.required<Feeder>();

  private readonly address = computed(() => {
    const { api, feeder, vorda_api, vorda_feeder, velmora } = this.feeder();
    return { api, feeder, vorda_api, vorda_feeder, velmora };
  });
  protected readonly overview = injectAsked(() => getVisitOverview(this.address()), {
    renewed: injectRenewal(),
    told: {
      GET_CALVES_LISTS_ISO: 'again',
      EVENT_VISIT_OVERVIEW_current: (days, message) => this.withNews(days, message),
    },
  });

  private readonly daysSince = injectDaysSince();
  protected readonly days = computed(() => {
    const days = this.overview.data();
    return days && movedBy(this.daysSince(this.overview.asOf()), days);
  });

  /** A half hour of today comes as a whole: what it lacks is gone. */
  private withNews(days: HalfHours[], { api, vorda_api, data }: ServerMessage): HalfHours[] {
    const own = this.address();
    const isOwn = (api && api === own.api) || (vorda_api && vorda_api === own.vorda_api);
    const slot = intOf(recordOf(data)['halfhour']);
    if (!isOwn || slot === undefined) return days;
    const [today, ...others] = days;
    return [{ ...today, [slot]: readHalfHour(data) }, ...others];
  }
}

@Component({
  selector: 'app-status-behaviour-110',
  imports: [HalfHourDaysComponent, NoAnswerComponent],
  template: `
    <app-no-answer [to]="overview"><app-half-hour-days look="generation110" /></app-no-answer>
    @if (days(); as days) {
      <app-half-hour-days [days]="days" look="generation110" />
    }
  `,
})
export class StatusBehaviour110Component extends VisitOverviews {}

/** These also tell which visits were broken off. */
@Component({
  selector: 'app-status-behaviour-116',
  imports: [HalfHourDaysComponent, NoAnswerComponent],
  template: `
    <app-no-answer [to]="overview"><app-half-hour-days look="generation116" /></app-no-answer>
    @if (days(); as days) {
      <app-half-hour-days [days]="days" look="generation116" />
    }
  `,
})
export class StatusBehaviour116Component extends VisitOverviews {}
