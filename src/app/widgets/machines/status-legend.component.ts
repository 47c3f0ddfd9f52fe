import { Component } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import { levels } from './status-levels';
import { SystemStatusSignalComponent } from './system-status-signal.component';

/** What the lamps of the feeders mean. */
@Component({
  selector: 'app-status-legend',
  imports: [LabelPipe, SystemStatusSignalComponent],
  template: `
    <dl>
      @for (level of levels; track level.status) {
        <dt>
          <app-system-status-signal aria-hidden="true" [status]="level.status" />
          {{ level.headline | label }}
        </dt>
        <dd>{{ level.text | label }}</dd>
      }
    </dl>
  `,
  styles: `
    dl {
      margin: 0;
      padding: var(--space-16);
      border-radius: var(--radius);
      background: var(--accent-soft);
    }
    dt {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--space-4) var(--space-12);
      font-weight: 600;
    }
    dd {
      max-width: var(--reading-width);
      margin: var(--space-4) 0 0;
    }
    dd + dt {
      margin-top: var(--space-16);
    }
  `,
})
export class StatusLegendComponent {
  protected readonly levels = levels;
}
