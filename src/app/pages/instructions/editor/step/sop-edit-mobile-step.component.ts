import { Component, input, output } from '@angular/core';
import type { SopStep } from '../../../../areas/instructions/sop-records';

/**
 * A step as a worker sees it, with fields in the places of its texts; a tap on an icon or a picture
 * changes it.
 *
 *     <sop-edit-mobile-step [step]="step" [visited]="…" (changed)="replace(step, $event)" (onward)="…" />
 */
@Component({ selector: 'sop-edit-mobile-step', template: '' })
export class SopEditMobileStepComponent<Step extends SopStep = SopStep> {
  readonly step = input.required<Step>();
  /** The next step is at the right, not below. */
  readonly mobile = input(true);
  readonly visited = input(false);
  readonly showScrollHint = input(true);

  readonly changed = output<Step>();
  readonly onward = output();
}
