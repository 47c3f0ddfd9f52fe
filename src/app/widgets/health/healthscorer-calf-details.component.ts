import { Component, computed, inject, input, model } from '@angular/core';
import { HealthscorerService, type HealthScoreCalf } from '../../areas/health/healthscorer-service';
import type { HealthScoreOverview } from '../../areas/health/valuation-records';
import { IconComponent } from '../../controls/icon/icon.component';
import { Converters } from '../../core/format/converters';
import type { LabelText } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import type { Calf } from '../../core/store/records';
import { MedicalBagComponent } from './medical-bag.component';
import { FindingsComponent } from './findings.component';

const fewest = 4;

/** How people read what the health check calls a level. */
const words: Readonly<Record<string, LabelText>> = {
  'Level 1': ['lvl', 1],
  'Level 2': ['lvl', 2],
};

/** The health checks of one calf, newest first. One at a time shows what it has found. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the pages write it so
  selector: 'Healthscorer_calf-details',
  imports: [FindingsComponent, IconComponent, LabelPipe, MedicalBagComponent],
  templateUrl: './healthscorer-calf-details.component.html',
  styleUrl: './healthscorer-calf-details.component.css',
})
export class HealthscorerCalfDetailsComponent {
  /** One of the health check's own list, or one of a feeder, whose newest checks are enough. */
  readonly calf = input.required<HealthScoreCalf | Calf>();
  /** Unix seconds. */
  readonly start = input<number>();
  readonly end = input<number>();
  /** The moment of the check that shows its findings. */
  readonly open = model<number>();
  readonly showsAll = model(false);

  protected readonly converters = inject(Converters);
  private readonly health = inject(HealthscorerService);

  protected readonly record = computed(() => {
    const calf = this.calf();
    return 'lifeId' in calf ? calf : undefined;
  });
  private readonly lifeId = computed(() => {
    const calf = this.calf();
    return 'lifeId' in calf ? calf.lifeId : (calf.CALF_lom ?? '');
  });

  protected readonly checks = computed(() =>
    this.health.getCalfScores(
      this.lifeId(),
      this.showsAll() ? undefined : fewest,
      this.start(),
      this.end(),
    ),
  );
  protected readonly canShowMore = computed(
    () => (this.record()?.healthScoreOverviews.length ?? 0) > fewest,
  );
  protected readonly title = computed(() => {
    const { converters } = this;
    const lom = this.record()?.lom;
    return lom
      ? String(converters.LOMToPrettyPrint(converters.convertLOM(lom, 'alpha2')))
      : converters.getLabel('health_check');
  });

  protected levelOf(check: HealthScoreOverview): string {
    return this.health.getLevel(check);
  }

  protected wordOf(level: string): string {
    const word = words[level];
    return word ? this.converters.getText(word) : level;
  }

  protected isWaiting({ timestamp }: HealthScoreOverview): boolean {
    return this.health.isWaiting(this.lifeId(), timestamp);
  }

  protected toggle({ timestamp }: HealthScoreOverview): void {
    this.open.update((open) => (open === timestamp ? undefined : timestamp));
  }
}
