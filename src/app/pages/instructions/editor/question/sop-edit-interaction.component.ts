import { Component, input, output } from '@angular/core';
import type { Sop, SopInteraction, SopQuestion } from '../../../../areas/instructions/sop-records';

/**
 * One answer of a question: its words, its colour, what it does, and where it leads.
 *
 *     <sop-edit-interaction [interaction]="answer" [owner]="question" [sop]="sop" (changed)="…" (delete)="…" />
 */
@Component({ selector: 'sop-edit-interaction', template: '' })
export class SopEditInteractionComponent {
  readonly interaction = input.required<SopInteraction>();
  /** The question to which it belongs. */
  readonly owner = input.required<SopQuestion>();
  readonly sop = input.required<Sop>();

  readonly changed = output<SopInteraction>();
  readonly delete = output();
}
