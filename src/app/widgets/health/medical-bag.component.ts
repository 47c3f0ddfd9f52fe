import { Component, computed, inject, input } from '@angular/core';
import { HealthscorerService } from '../../areas/health/healthscorer-service';
import type { HealthScoreOverview } from '../../areas/health/valuation-records';

/**
 * One health check as a bag, as large as the text around it. The worse the check, the redder the bag and
 * the larger its cross, for those who do not see the colour.
 */
@Component({
  selector: 'app-medical-bag',
  template: `
    @if (colours(); as colours) {
      <svg viewBox="0 0 32 28" aria-hidden="true">
        <path class="handle" d="M10 8V4.5A2.5 2.5 0 0 1 12.5 2h7A2.5 2.5 0 0 1 22 4.5V8" />
        <path
          class="inner"
          [attr.stroke]="colours.normal"
          d="M10 8V4.5A2.5 2.5 0 0 1 12.5 2h7A2.5 2.5 0 0 1 22 4.5V8"
        />
        <rect x="1" y="7" width="30" height="20" rx="3" [attr.fill]="colours.normal" />
        <path [attr.fill]="colours.darker" [attr.d]="cross()" />
      </svg>
    }
  `,
  styles: `
    :host {
      display: inline-block;
      flex: none;
      width: 1.15em;
      height: 1em;
    }
    svg {
      display: block;
      width: 100%;
      height: 100%;
      overflow: visible;
    }
    .handle {
      fill: none;
      stroke: var(--text);
      stroke-width: 4.5;
    }
    .inner {
      fill: none;
      stroke-width: 2;
    }
    rect {
      stroke: var(--text);
      stroke-width: 1.5;
    }
  `,
})
export class MedicalBagComponent {
  readonly overview = input.required<HealthScoreOverview>();

  private readonly service = inject(HealthscorerService);
  protected readonly colours = computed(() => this.service.getState(this.overview()));
  protected readonly cross = computed(() => {
    const { points, max_points } = this.overview();
    const reach = 4 + 4 * Math.min(1, points / (max_points || 1));
    const half = reach / 3;
    const [long, short] = [reach - half, 2 * half];
    return (
      `M${16 - half} ${17 - reach}h${short}v${long}h${long}v${short}h${-long}v${long}` +
      `h${-short}v${-long}h${-long}v${-short}h${long}z`
    );
  });
}
