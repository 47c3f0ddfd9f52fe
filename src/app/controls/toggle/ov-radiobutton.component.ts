import { Component, input } from '@angular/core';
import { Toggle } from './toggle';

/** Forms no group: the page changes the others when one reports, and one can be unticked. */
@Component({
  selector: 'app-ov-radiobutton',
  template: `
    <label [class.locked]="isLocked()">
      <input
        type="checkbox"
        class="round"
        [checked]="ticked()"
        [disabled]="isLocked()"
        (change)="flip()"
      />
      @if (label(); as key) {
        <span>{{ converters.getLabel(key) }}</span>
      }
      @if (special_label(); as text) {
        <span>{{ text }}</span>
      }
    </label>
  `,
  styleUrl: './toggle.css',
})
export class OvRadiobuttonComponent extends Toggle {
  /** Shown as it is, after the label. */
  readonly special_label = input<string>();
}
