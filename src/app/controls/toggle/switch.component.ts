import { Component } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import { Toggle } from './toggle';

/** Turns something on and off; the word beside it says which. */
@Component({
  selector: 'app-switch',
  imports: [LabelPipe],
  template: `
    <label [class.locked]="isLocked()">
      <input
        type="checkbox"
        role="switch"
        [attr.aria-label]="name()"
        [checked]="ticked()"
        [disabled]="isLocked()"
        (change)="flip()"
      />
      <span>{{ (ticked() ? 'on' : 'off') | label }}</span>
    </label>
  `,
  styleUrl: './switch.component.css',
})
export class SwitchComponent extends Toggle {
  protected flip(): void {
    this.ticked.update((ticked) => !ticked);
    this.output.emit({ state: this.ticked() });
  }
}
