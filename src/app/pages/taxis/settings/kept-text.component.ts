import { Component, effect, inject, input, output, signal, untracked } from '@angular/core';
import type { InputResult } from '../../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { FieldFaults } from '../../../core/editing/field-faults';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';

/**
 * A field for a name that cannot be taken away: whoever empties it gets back what stood there. What is
 * wrong with it is so only while somebody types: what he leaves behind can be saved.
 */
@Component({
  selector: 'app-kept-text',
  imports: [InputTwoWayDatabindingComponent, LabelPipe],
  template: `
    <app-input-two-way-databinding
      [type]="type()"
      [label]="label() | label"
      [input]="isEmptied() ? '' : text()"
      [min]="min()"
      [max]="max()"
      [popover_as_text]="true"
      (output)="enter($event)"
      (focus_in)="begin()"
      (focus_out)="end()"
    />
  `,
  providers: [FieldFaults],
})
export class KeptTextComponent {
  readonly label = input.required<LabelKey>();
  readonly text = input.required<string>();
  readonly type = input<'text' | 'ascii_text'>('text');
  readonly min = input(0);
  readonly max = input.required<number>();

  readonly changed = output<string>();

  protected readonly isEmptied = signal(false);
  private readonly isInUse = signal(false);
  private before = '';

  constructor() {
    const own = inject(FieldFaults, { self: true });
    const form = inject(FieldFaults, { skipSelf: true, optional: true });
    effect(() => {
      const fault = this.isInUse() ? own.first() : undefined;
      untracked(() => form?.tell(this, fault));
    });
  }

  protected begin(): void {
    this.before = this.text();
    this.isInUse.set(true);
  }

  protected end(): void {
    this.isEmptied.set(false);
    this.isInUse.set(false);
  }

  protected enter({ value }: InputResult): void {
    const text = String(value);
    // The field also tells the text that it was given.
    if (text === (this.isEmptied() ? '' : this.text())) return;
    this.isEmptied.set(text === '');
    this.changed.emit(text || this.before || this.text());
  }
}
