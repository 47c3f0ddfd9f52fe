import { Component, computed, inject, input } from '@angular/core';
import { fine } from '../../areas/health/points';
import { isOriginalDo } from '../../areas/health/questionnaire';
import type { HealthScoreOverview } from '../../areas/health/valuation-records';
import { IconComponent } from '../../controls/icon/icon.component';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';

/** What a health check has found, and what the farm does about it. */
@Component({
  selector: 'app-findings',
  imports: [IconComponent, LabelPipe],
  template: `
    @if (warning(); as warning) {
      <p class="note warn"><app-icon name="warning" />{{ warning | label }}</p>
    }
    @if (overview().diseases.length > 0) {
      <div>
        <h3>{{ 'findings' | label }}:</h3>
        <ul>
          @for (disease of overview().diseases; track $index) {
            <li>{{ disease.ext_label | label }}</li>
          }
        </ul>
      </div>
    }
    <div>
      @if (consequences().length > 0) {
        <h3>{{ 'recommended_actions' | label }}:</h3>
        <ul class="actions">
          @for (action of consequences(); track action) {
            <li><app-icon name="check" />{{ action }}</li>
          }
        </ul>
      } @else {
        <p>{{ 'healthscorer_no_' | label }}</p>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-12) var(--space-24);
    }
    .note {
      flex: 1 0 100%;
    }
    div {
      flex: 1 1 260px;
    }
    ul {
      margin: var(--space-4) 0 0;
      padding-inline-start: var(--space-24);
      list-style: disc;
    }
    li {
      padding-block: var(--space-4);
    }
    .actions {
      padding: 0;
      list-style: none;
    }
    .actions li {
      display: flex;
      gap: var(--space-12);
    }
    .actions app-icon {
      margin-top: 0.25em;
      color: var(--good-strong);
    }
  `,
})
export class FindingsComponent {
  readonly overview = input.required<HealthScoreOverview>();

  private readonly converters = inject(Converters);
  /** Nobody is to take a result without a finding for a healthy calf. */
  protected readonly warning = computed((): LabelKey | undefined => {
    const { diseases, points, state } = this.overview();
    if (state === 'lvl1') return 'must_be_examined';
    return state === 'lvl2' && points > fine && diseases.length === 0
      ? 'no_finding_fits'
      : undefined;
  });
  /** Each action once, in the order of the findings; the farm's own as typed. */
  protected readonly consequences = computed(() => {
    const actions = new Set(this.overview().diseases.flatMap((disease) => disease.do ?? []));
    return [...actions].map((action) =>
      isOriginalDo(action) ? this.converters.getLabel(action) : action,
    );
  });
}
