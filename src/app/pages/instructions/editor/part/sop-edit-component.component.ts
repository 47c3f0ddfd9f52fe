import { Component, input, output } from '@angular/core';
import type { SopComponent } from '../../../../areas/instructions/sop-records';

/**
 * One part of a step: a text, an icon, a picture or a warning.
 *
 *     <sop-edit-component [component]="part" [allowedTypes]="['TEXT', 'ICON']" (changed)="…" (delete)="…" />
 */
@Component({ selector: 'sop-edit-component', template: '' })
export class SopEditComponentComponent {
  readonly component = input.required<SopComponent>();
  /** What it may become, in the order in which it is offered. */
  readonly allowedTypes = input.required<readonly SopComponent['type'][]>();

  readonly changed = output<SopComponent>();
  readonly delete = output();
}
