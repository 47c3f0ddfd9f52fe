import { Component, computed, input, output } from '@angular/core';
import type { SavedCheck } from '../../../areas/health/healthscorer-service';
import type { HealthScoreOverview } from '../../../areas/health/valuation-records';
import { IconComponent } from '../../../controls/icon/icon.component';
import type { IconName } from '../../../controls/icon/icons';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { FindingsComponent } from '../../../widgets/health/findings.component';

/** Where the check is now. "nowhere": there is no calf to save it for. */
export type Whereabouts = SavedCheck | 'saving' | 'nowhere';

interface Told {
  kind: 'good' | 'warn' | 'bad';
  icon: IconName;
  title: LabelKey;
  text?: LabelKey;
}

const told: Readonly<Record<Exclude<Whereabouts, 'saving'>, Told>> = {
  saved: { kind: 'good', icon: 'check', title: 'check_saved' },
  waits: { kind: 'warn', icon: 'unlinked', title: 'check_waits', text: 'check_waits_why' },
  unkept: { kind: 'bad', icon: 'error', title: 'check_waits', text: 'check_unkept_why' },
  demo: { kind: 'warn', icon: 'info', title: 'demo_saves_nothing' },
  nowhere: { kind: 'warn', icon: 'warning', title: 'not_saved', text: 'check_without_calf' },
};

/**
 * What was found, what is to be done, and whether the farm knows of it. Inside stands the field for the
 * ear tag, which is wanted as long as there is no calf to save it for.
 */
@Component({
  selector: 'app-valuation-result',
  imports: [FindingsComponent, IconComponent, LabelPipe],
  templateUrl: './valuation-result.component.html',
  styleUrl: './valuation-result.component.css',
})
export class ValuationResultComponent {
  readonly overview = input.required<HealthScoreOverview>();
  /** The ear tag as it is read; empty without a calf. */
  readonly tag = input.required<string>();
  readonly whereabouts = input.required<Whereabouts>();
  readonly saved = output();
  readonly confirmed = output();

  protected readonly told = computed(() => {
    const place = this.whereabouts();
    if (place === 'saving') return undefined;
    // With an ear tag only the save is missing.
    return place === 'nowhere' && this.tag() ? { ...told.nowhere, text: undefined } : told[place];
  });
}
