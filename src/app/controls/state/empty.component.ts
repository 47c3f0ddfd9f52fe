import { Component, input } from '@angular/core';
import type { LabelText } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { IconComponent } from '../icon/icon.component';
import type { IconName } from '../icon/icons';

/** In place of a list that has nothing to show. Its content is the one button that leads on. */
@Component({
  selector: 'app-empty',
  imports: [IconComponent, LabelPipe],
  template: `
    <app-icon [name]="icon()" />
    <h2>{{ missing() | label }}</h2>
    @if (why(); as why) {
      <p>{{ why | label }}</p>
    }
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      place-content: start center;
      justify-items: center;
      gap: var(--space-8);
      padding: var(--space-24) var(--space-16);
      text-align: center;
    }
    app-icon {
      font-size: 48px;
    }
    h2 {
      color: inherit;
    }
    p {
      max-width: 40ch;
    }
  `,
})
export class EmptyComponent {
  readonly icon = input.required<IconName>();
  /** What there is none of. */
  readonly missing = input.required<LabelText>();
  /** One sentence that tells why, and what to do. */
  readonly why = input<LabelText>();
}
