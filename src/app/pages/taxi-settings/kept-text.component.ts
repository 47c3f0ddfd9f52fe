import { Component, inject, input, output, signal } from '@angular/core';
import type { InputResult } from '../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../controls/input/input-two-way-databinding.component';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';

/** A field for a name that cannot be taken away: whoever empties it gets back what stood there. */
@Component({
  selector: 'app-kept-text',
  imports: [InputTwoWayDatabindingComponent],
  template: `
    <app-input-two-way-databinding
      [type]="type()"
      [label]="converters.getLabel(label())"
      [input]="isEmptied() ? '' : text()"
      [min]="min()"
      [max]="max()"
      [popover_as_text]="true"
      (output)="enter($event)"
      (focus_in)="before = text()"
      (focus_out)="isEmptied.set(false)"
    />
  `,
})
export class KeptTextComponent {
  readonly label = input.required<LabelKey>();
  readonly text = input.required<string>();
  readonly type = input<'text' | 'ascii_text'>('text');
  readonly min = input(0);
  readonly max = input.required<number>();

  readonly changed = output<string>();

  protected readonly converters = inject(Converters);
  protected readonly isEmptied = signal(false);
  protected before = '';

  protected enter({ value }: InputResult): void {
    const text = String(value);
    // The field also tells the text that it was given.
    if (text === (this.isEmptied() ? '' : this.text())) return;
    this.isEmptied.set(text === '');
    this.changed.emit(text || this.before);
  }
}
