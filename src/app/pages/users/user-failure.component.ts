import { Component, computed, input } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { refusalReason } from '../../controls/state/refusal';
import type { SaveOutcome } from '../../core/editing/saving';
import { LabelPipe } from '../../core/format/label.pipe';

/** Says that a change of an account has not come about, and why, if the server tells. */
@Component({
  selector: 'app-user-failure',
  imports: [IconComponent, LabelPipe],
  template: `
    @if (hasFailed()) {
      <p class="note bad" role="alert">
        <app-icon name="error" />
        <span>
          <strong>{{ 'load_error' | label }}</strong>
          @if (reason(); as reason) {
            {{ reason | label }}
          }
        </span>
      </p>
    }
  `,
  styles: `
    p {
      margin: var(--space-8) var(--space-16) var(--space-16);
    }
  `,
})
export class UserFailureComponent {
  readonly outcome = input<Pick<SaveOutcome, 'state' | 'word'>>();

  protected readonly hasFailed = computed(() => {
    const state = this.outcome()?.state;
    return state === 'refused' || state === 'timeout' || state === 'offline';
  });
  protected readonly reason = computed(() => {
    const outcome = this.outcome();
    return outcome?.state === 'refused' && refusalReason(outcome.word ?? '');
  });
}
