import { Component, input, output } from '@angular/core';
import type { Sop, SopStep } from '../../../../areas/instructions/sop-records';

/**
 * What is in a step, without its title: its parts, or the answers of a question. Which of them stand
 * open it knows itself, as long as it stands in a `@for` that tracks the steps by their ids.
 *
 *     <sop-edit-step [step]="step" [sop]="sop()" (changed)="replace(step, $event)" (delete)="remove(step)" />
 *
 * `delete` comes after the author was asked. The opening and the closing step have `[deletable]="false"`.
 */
@Component({ selector: 'sop-edit-step', template: '' })
export class SopEditStepComponent<Step extends SopStep = SopStep> {
  readonly step = input.required<Step>();
  /** To which it belongs: the answers of a question lead to other steps. */
  readonly sop = input.required<Sop>();
  readonly deletable = input(true);

  readonly changed = output<Step>();
  readonly delete = output();
}
