import { Component, signal } from '@angular/core';
import type { InputResult } from '../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../controls/input/input-two-way-databinding.component';
import { InputComponent } from '../../controls/input/input.component';

@Component({
  selector: 'app-input-section',
  imports: [InputComponent, InputTwoWayDatabindingComponent],
  templateUrl: './input-section.component.html',
  styleUrl: './section.css',
})
export class InputSectionComponent {
  protected readonly amount = signal<string | number>(3.2);
  protected readonly age = signal(0);
  protected readonly last = signal('');

  protected show(result: InputResult): void {
    this.last.set(JSON.stringify(result, undefined, 1));
  }

  /** Many pages fall back to 0 while an entry is wrong. */
  protected keepAge({ value, error_length }: InputResult): void {
    this.age.set(error_length ? 0 : Number(value));
  }
}
