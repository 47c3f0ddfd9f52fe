import { Component, computed, inject } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { lasting } from '../../../core/app/lasting';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DataHandler } from '../../../core/store/data-handler';
import { isVersion, noLimit } from '../../../core/store/device-versions';
import { DevicesService } from '../../../core/store/devices-service';
import { sameJson } from '../../../core/store/tables';
import { injectAwaited } from '../../../core/transport/asked';
import { getFeederStatistics } from '../../../areas/feeders/feeder-commands';
import { readStatistics } from '../../../areas/feeders/day-statistics';
import { feeders } from '../../../widgets/machines/machine-kinds';
import { machinePictures } from '../../../widgets/machines/machine-pictures';
import { injectDaysSince } from './days-since';
import { fittedOf } from './fitted';
import { sumsForAllFeeders, type ControllerDays } from './statistics/all-feeders';
import { StatsTableComponent } from './statistics/stats-table.component';

/** Whoever has told nothing by then is left out. */
const patience = 10_000;

/** Stands where the sums will be. */
const withoutFigures = sumsForAllFeeders([{ total: { 0: {} }, aborted: 'DAY_VISIT_2' }]);

/** All online feeders together. */
@Component({
  selector: 'app-all-feeders',
  imports: [IconComponent, LabelPipe, NoAnswerComponent, StatsTableComponent],
  template: `
    @if (considered(); as names) {
      <p class="note">
        <app-icon name="info" />
        <span>
          <strong>{{ 'automaten' | label }}:</strong>
          @for (name of names; track name) {
            <span class="feeder"><app-icon [name]="picture" />{{ name }}</span>
          }
        </span>
      </p>
    }
    @if (!rows() && awaited.failure()) {
      <app-no-answer class="card" [to]="awaited" />
    } @else {
      <div class="card">
        <app-stats-table
          [rows]="rows() ?? withoutFigures"
          [fitted]="fitted()"
          [isWaiting]="!rows()"
        />
      </div>
    }
    @if (!rows() && !awaited.failure()) {
      <p class="note warn" role="status"><span class="ring"></span>{{ 'loading_data' | label }}</p>
    }
  `,
  styleUrl: './all-feeders.component.css',
})
export class AllFeedersComponent {
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly daysSince = injectDaysSince();
  private readonly source = feeders.open();

  protected readonly withoutFigures = withoutFigures;
  protected readonly picture = machinePictures.feeder;

  private readonly online = computed(() =>
    this.source.entries().filter(({ isOnline }) => isOnline),
  );
  /** Their controllers, each with what it has told of all its feeders together. */
  private readonly controllers = computed(
    () => {
      const statistics = this.dataHandler.getFeederStatistics();
      const controllers = new Map<string, ControllerDays & { names: string[] }>();
      for (const { machine, name } of this.online()) {
        const id = machine?.api ?? machine?.vorda_api ?? '';
        const known = controllers.get(id);
        const { data, told } = statistics[id] ?? {};
        if (known) known.names.push(name);
        else {
          const { total } = readStatistics(data, this.daysSince(told));
          const isNew = isVersion(machine?.packet_version, 1_006_000, noLimit);
          const aborted = isNew ? 'DAY_VISIT_2' : 'DAY_VISIT_BRK';
          controllers.set(id, { names: [name], total, aborted });
        }
      }
      return [...controllers.values()];
    },
    { equal: sameJson },
  );
  private readonly told = computed(() =>
    this.controllers().filter(({ total }) => Object.keys(total).length > 0),
  );
  /** Controllers tell it by themselves. One that does is enough to begin with. */
  protected readonly awaited = injectAwaited(
    () => this.told().length > 0,
    () => this.online().flatMap(({ machine }) => (machine ? getFeederStatistics(machine) : [])),
  );
  private readonly isComplete = computed(() => this.told().length === this.controllers().length);
  private readonly hasWaited = lasting(() => true, patience);

  protected readonly fitted = computed(() => {
    const all = this.source.entries().flatMap(({ machine }) => machine ?? []);
    const some = all.map((feeder) => fittedOf(feeder, this.devices));
    return {
      milk: some.some(({ milk }) => milk),
      mat3: some.some(({ mat3 }) => mat3),
      scale: this.devices.getOneStationHasScale(),
    };
  });

  protected readonly rows = computed(() => {
    const told = this.told();
    if (told.length === 0 || !(this.isComplete() || this.hasWaited())) return undefined;
    return sumsForAllFeeders(told);
  });
  /** Whose sums these are, when some are missing: feeders that are silent or not connected. */
  protected readonly considered = computed(() => {
    const names = this.told().flatMap(({ names }) => names);
    const isWhole = names.length === this.source.entries().length;
    return this.rows() && !isWhole ? new Set(names) : undefined;
  });
}
