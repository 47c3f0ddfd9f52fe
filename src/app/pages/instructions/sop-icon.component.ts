import { Component, computed, input } from '@angular/core';
import { drawingOf } from '../../areas/instructions/sop-icons';
import type { SopIcon } from '../../areas/instructions/sop-records';
import { IconComponent } from '../../controls/icon/icon.component';

/** An icon with which an author marks a step or a warning, in its colour and as large as the text. */
@Component({
  selector: 'app-sop-icon',
  imports: [IconComponent],
  template: '<app-icon [name]="drawing()" />',
  styles: `
    :host {
      color: var(--accent-strong);
    }
    :host(.color-green) {
      color: var(--good-strong);
    }
    :host(.color-red) {
      color: var(--bad);
    }
    :host(.color-yellow) {
      color: var(--warn-strong);
    }
    :host(.color-normal) {
      color: var(--text);
    }
  `,
  host: { '[class]': 'icon().color?.color' },
})
export class SopIconComponent {
  readonly icon = input.required<SopIcon>();
  protected readonly drawing = computed(() => drawingOf(this.icon()));
}
