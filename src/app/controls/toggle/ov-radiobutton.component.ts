import { Component, input } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import { isTicked, Toggle } from './toggle';

/**
 * Forms no group: the page changes the others when one reports. A chosen one reports taps too; then
 * it shows what the page makes of them: in a group it stays chosen, a single one can go off.
 */
@Component({
  selector: 'app-ov-radiobutton',
  imports: [LabelPipe],
  template: `
    <label [class.locked]="isLocked()">
      <input
        type="radio"
        [attr.aria-label]="name()"
        [checked]="ticked()"
        [disabled]="isLocked()"
        (click)="flip()"
      />
      @if (label(); as key) {
        <span>{{ key | label }}</span>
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

  protected flip(): void {
    const state = !this.ticked();
    this.ticked.set(state || isTicked(this.state()));
    this.output.emit({ state });
  }
}
