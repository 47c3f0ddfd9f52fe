import { Component, inject, input, output } from '@angular/core';
import type { SopText, SopTextValue } from '../../../../areas/instructions/sop-records';
import { SopTextPipe } from '../../../../areas/instructions/sop-texts';
import { PermissionsService } from '../../../../core/session/permissions-service';
import type { Completed } from './completion';

/**
 * The field for every title and text of a work instruction. It grows with what is written.
 *
 *     <sop-input [label]="'title' | label" [input]="sop.title" (inputChange)="change({ title: $event })" />
 *
 * With `textarea` the text may have several lines. A field that is told which step or part it belongs
 * to completes what was written before; whoever takes that over gets all that is in it, as the next
 * version of his own step or part:
 *
 *     <sop-input … [duplicate]="step" (duplicateChange)="replace($event)" />
 */
@Component({
  selector: 'sop-input',
  imports: [SopTextPipe],
  template: `
    <textarea
      #field
      rows="1"
      [attr.aria-label]="label()"
      [value]="input() | sopText"
      [placeholder]="placeholder()"
      [disabled]="disabled()"
      (input)="inputChange.emit({ label: '', text: field.value })"
    ></textarea>
  `,
})
export class SopInputComponent<Part extends Completed = Completed> {
  readonly input = input<SopTextValue>();
  /** What it is for, for readers of the screen. */
  readonly label = input.required<string>();
  readonly textarea = input(false);
  readonly placeholder = input('');
  readonly disabled = input(false);
  readonly duplicate = input<Part>();

  readonly inputChange = output<SopText>();
  readonly duplicateChange = output<Part>();

  protected readonly permissions = inject(PermissionsService);
}
