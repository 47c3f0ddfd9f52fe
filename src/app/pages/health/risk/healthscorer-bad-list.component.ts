import { Component, computed, inject, signal } from '@angular/core';
import { faStethoscope } from '@fortawesome/free-solid-svg-icons';
import {
  HealthscorerService,
  type HealthScoreCalf,
} from '../../../areas/health/healthscorer-service';
import { IconComponent } from '../../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import type { DateRange } from '../../../controls/pickers/calendar';
import {
  OvDatepickerComponent,
  type DateSelection,
} from '../../../controls/pickers/ov-datepicker.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { startOfDay } from '../../../core/format/days';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PageComponent } from '../../../shell/frame/page.component';
import { EndlessScrollDirective } from '../../../widgets/endless-scroll/endless-scroll.directive';
import { ScrollBarDirective } from '../../../widgets/endless-scroll/scroll-bar.directive';
import { ScrollSettings } from '../../../widgets/endless-scroll/scroll-settings';
import { HealthscorerCalfDetailsComponent } from '../../../widgets/health/healthscorer-calf-details.component';
import { HealthReadyComponent } from '../../../widgets/health/health-ready.component';
import { filters, groupsOf, type RiskGroup } from './risk-groups';

const daysShown = 31;

/** What is said of a calf in a group. Of an open second level its check says enough. */
const states = [
  { group: 'warning_3', text: 'health_scorer_calf_state_warning_3', icon: 'close' },
  { group: 'warning_2', text: 'health_scorer_calf_state_warning_2', icon: 'warning' },
  { group: 'warning_1', text: 'health_scorer_calf_state_warning_1', icon: 'eye' },
  { group: 'ill', text: 'health_scorer_calf_state_ill', icon: faStethoscope },
] as const satisfies readonly { group: RiskGroup; text: LabelKey; icon: unknown }[];

interface Row {
  lifeId: string;
  calf: HealthScoreCalf;
  tag: string;
  groups: readonly RiskGroup[];
  /** How many checks it had in the days on show. */
  count: number;
}

const compact = (text: string) => text.toLowerCase().replace(/\s/g, '');

/** The calves that somebody should look after, by their newest health checks. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- it is known by this name
  selector: 'healthscorer_bad_list',
  imports: [
    EmptyComponent,
    EndlessScrollDirective,
    HealthReadyComponent,
    HealthscorerCalfDetailsComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvDatepickerComponent,
    PageComponent,
    ScrollBarDirective,
  ],
  templateUrl: './healthscorer-bad-list.component.html',
  styleUrl: './healthscorer-bad-list.component.css',
})
export class HealthscorerBadListComponent {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly health = inject(HealthscorerService);

  protected readonly filters = filters;
  protected readonly states = states;
  protected readonly scrollSettings = new ScrollSettings<Row>({
    itemMinimumHeight: 64,
    positionIdentifierKey: 'lifeId',
    order: () => [this.search(), this.filter_by()].join(' '),
  });

  private readonly today = computed(() => startOfDay(this.config.minute()));
  /** Without days once they were cleared. */
  private readonly picked = signal<DateRange | undefined>(undefined);
  /** Until somebody picks days the last ones are named, and all counts that comes in after the first. */
  protected readonly days = computed(
    (): DateRange =>
      this.picked() ?? { start: startOfDay(this.today(), -daysShown), end: this.today() },
  );
  protected readonly start_date = computed(() => this.days().start);
  protected readonly end_date = computed(() => this.picked()?.end);

  protected readonly search = signal(this.calfToShow());
  protected readonly filter_by = signal<RiskGroup | undefined>(undefined);
  protected readonly open = signal<{ lifeId: string; timestamp?: number } | undefined>(undefined);
  protected readonly wholeLists = signal<readonly string[]>([]);

  private readonly rows = computed(() => {
    const wanted = compact(this.search());
    return this.health.calves().flatMap((calf): Row[] => {
      const { lifeId, lom } = calf;
      const tag = String(
        this.converters.LOMToPrettyPrint(this.converters.convertLOM(lom, 'alpha2')),
      );
      if (!compact(tag).includes(wanted)) return [];
      const checks = this.health.getCalfScores(
        lifeId,
        undefined,
        this.start_date(),
        this.end_date(),
      );
      return [{ lifeId, calf, tag, groups: groupsOf(checks[0]), count: checks.length }];
    });
  });
  protected readonly counts = computed(() =>
    filters.map((group) => ({
      group,
      count: this.rows().filter(({ groups }) => groups.includes(group)).length,
    })),
  );
  protected readonly shown = computed(() => {
    const group = this.filter_by();
    return this.rows().filter(({ groups, calf }) =>
      group ? groups.includes(group) : calf.healthScoreOverviews.length > 0,
    );
  });

  protected changeDate({ timestamps: { start, end } = {} }: DateSelection): void {
    // Noon stands for a day, and the whole of it counts.
    this.picked.set(start && end ? { start: startOfDay(start), end: startOfDay(end, 1) - 1 } : {});
  }

  protected setFilter(group: RiskGroup): void {
    this.filter_by.update((chosen) => (chosen === group ? undefined : group));
  }

  protected showWhole(lifeId: string, isWhole: boolean): void {
    this.wholeLists.update((known) => [
      ...known.filter((other) => other !== lifeId),
      ...(isWhole ? [lifeId] : []),
    ]);
  }

  protected showNone(): void {
    this.search.set('');
    this.filter_by.set(undefined);
  }

  /** Whoever comes for one calf finds it alone. */
  private calfToShow(): string {
    const calf = this.health.openInDetail();
    this.health.openInDetail.set(undefined);
    const tag = this.converters.LOMToPrettyPrint(
      this.converters.convertLOM(calf?.lom ?? '', 'alpha2'),
    );
    return calf ? String(tag) : '';
  }
}
