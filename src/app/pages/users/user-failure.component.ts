import { Component, computed, inject, input } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { refusalReason } from '../../controls/state/refusal';
import type { SaveOutcome } from '../../core/editing/saving';
import { Converters } from '../../core/format/converters';
import type { LabelText } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { addresseeName } from '../../core/store/addressee';
import { DevicesService } from '../../core/store/devices-service';
import { standOf } from '../../core/transport/missing-server';

/** Says that a change of an account has not come about, or may not have, and why. */
@Component({
  selector: 'app-user-failure',
  imports: [IconComponent, LabelPipe],
  template: `
    @if (words(); as words) {
      <p class="note bad" role="alert">
        <app-icon name="error" />
        <span>
          <strong>{{ words.what | label }}</strong>
          {{ words.why | label }}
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
  readonly outcome = input<Partial<SaveOutcome>>();

  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);

  protected readonly words = computed((): { what: LabelText; why: LabelText } | undefined => {
    const { state, message, word = '', isMissing } = this.outcome() ?? {};
    const label = this.converters.getLabel.bind(this.converters);
    const name = message ? addresseeName(message, this.devices, label) : label('Velmora');
    if (state === 'refused') return { what: ['refused_by', name], why: refusalReason(word) };
    if (state === 'offline') return { what: 'not_saved', why: 'change_unsent' };
    if (state !== 'timeout') return undefined;
    return { what: ['not_answered', name], why: standOf(true, { isMissing }) };
  });
}
