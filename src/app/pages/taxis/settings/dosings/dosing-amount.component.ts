import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import type { InputResult } from '../../../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../../../controls/input/input-two-way-databinding.component';
import { Converters } from '../../../../core/format/converters';

/** In ml. */
const mostMilk = 99_000;

/** The field for the amount of a dosing level. None has 0: once the field is left, it shows what holds. */
@Component({
  selector: 'app-dosing-amount',
  imports: [InputTwoWayDatabindingComponent],
  template: `
    <app-input-two-way-databinding
      type="float"
      [label]="label()"
      [hides_label]="hidesLabel()"
      [input]="typed() ?? measure.shown(level())"
      [min]="0"
      [max]="most()"
      [digits]="1"
      [unit]="measure.unit"
      (output)="type($event)"
      (focus_out)="typed.set(undefined)"
      (keydown.enter)="confirmed.emit()"
    />
  `,
})
export class DosingAmountComponent {
  /** In ml; nothing until one is entered. */
  readonly level = input.required<number | undefined>();
  readonly label = input.required<string>();
  readonly hidesLabel = input(false);

  readonly changed = output<number>();
  /** With the Enter key. */
  readonly confirmed = output();

  protected readonly measure = inject(Converters).measures.taxiMilk.to(1);
  protected readonly typed = linkedSignal<string, number | undefined>({
    source: () => this.measure.unit,
    computation: () => undefined,
  });
  protected readonly most = computed(() => this.measure.atMost(mostMilk));

  protected type({ value, error_length, error_validation }: InputResult): void {
    const amount = Number(value);
    // The field also tells the value that it was given.
    if (error_length || error_validation || amount === this.measure.shown(this.level())) return;
    this.typed.set(amount);
    const level = amount > 0 ? this.measure.stored(amount, this.level()) : undefined;
    if (level !== undefined) this.changed.emit(level);
  }
}
