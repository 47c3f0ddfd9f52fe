import { Component, input } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { LabelPipe } from '../../core/format/label.pipe';

/**
 * Names rows that were ticked and that others have taken away. It stands below the table: above it, it
 * would move the rows under a finger.
 */
@Component({
  selector: 'app-gone-rows',
  imports: [IconComponent, LabelPipe],
  template: `
    @if (names(); as names) {
      <p class="note warn"><app-icon name="warning" />{{ 'chosen_gone' | label: names }}</p>
    }
  `,
  styles: `
    .note {
      margin-top: var(--space-8);
    }
  `,
  host: { role: 'status' },
})
export class GoneRowsComponent {
  readonly names = input.required<string | undefined>();
}
