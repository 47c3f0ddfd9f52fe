import { Component } from '@angular/core';
import { Toggle } from './toggle';

/** Turns something on and off; the word beside it says which. */
@Component({
  selector: 'app-switch',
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
      <span>{{ converters.getLabel(ticked() ? 'on' : 'off') }}</span>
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
