import { Component, computed, inject, input } from '@angular/core';
import { faBarcode, faTag } from '@fortawesome/free-solid-svg-icons';
import { IconComponent } from '../../controls/icon/icon.component';
import { Converters } from '../../core/format/converters';
import type { Identity } from './weighing-row';

/** How a scale knew a calf: by ear tag, ISO number, its own number or the colour of the day. */
@Component({
  selector: 'app-identity',
  imports: [IconComponent],
  template: `
    @let identity = this.identity();
    @if (icon(); as icon) {
      <app-icon [name]="icon" [label]="label()" />
    } @else if (identity.colour; as colour) {
      <span class="dot" [style.background-color]="colour"></span>
    }
    <span class="text">{{ identity.text }}</span>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--space-8);
      min-width: 0;
    }
    /* A long number in large text. */
    .text {
      min-width: 0;
      overflow-wrap: break-word;
    }
    .dot {
      flex: none;
      width: 16px;
      height: 16px;
      margin: 0 2px;
      border: 1px solid var(--line-strong);
      border-radius: 50%;
    }
  `,
})
export class IdentityComponent {
  readonly identity = input.required<Identity>();

  private readonly converters = inject(Converters);
  protected readonly icon = computed(() => icons[this.identity().mode]);
  protected readonly label = computed(() =>
    this.converters.getLabel(identityLabels[this.identity().mode]),
  );
}

const icons = { lom: faTag, id_iso: faBarcode, id_number: 'cow', id_temporary: undefined } as const;

export const identityLabels = {
  lom: 'eartag',
  id_iso: 'CALF_iso',
  id_number: 'calfnr',
  id_temporary: 'id',
} as const;
