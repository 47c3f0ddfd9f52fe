import { Component, input } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ChosenServer } from './chosen-server';

/** In place of the settings of a server that is not connected. */
@Component({
  selector: 'app-absent-server',
  imports: [IconComponent, LabelPipe],
  template: `
    @if (!of().isThere() && !isBusy()) {
      <p class="note bad" role="alert"><app-icon name="offline" />{{ 'load_error' | label }}</p>
    }
  `,
  styles: `
    :host(:empty) {
      display: none;
    }
  `,
})
export class AbsentServerComponent {
  readonly of = input.required<ChosenServer>();
  /** It restarts, as it was told to: its silence is no fault. */
  readonly isBusy = input(false);
}
