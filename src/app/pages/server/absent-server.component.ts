import { Component, input } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { LabelPipe } from '../../core/format/label.pipe';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import type { ChosenServer } from './chosen-server';

/** Above a page of server settings: which server it is about, and that this one is silent. */
@Component({
  selector: 'app-server-choice',
  imports: [IconComponent, LabelPipe, MachineChoiceComponent],
  template: `
    <app-machine-choice [of]="of().choice" />
    @if (!of().isThere() && !isBusy()) {
      <p class="note bad" role="alert"><app-icon name="offline" />{{ 'load_error' | label }}</p>
    }
  `,
  styles: `
    .note {
      margin-top: var(--space-16);
    }
  `,
})
export class ServerChoiceComponent {
  readonly of = input.required<ChosenServer>();
  /** It restarts, as it was told to: its silence is no fault. */
  readonly isBusy = input(false);
}
