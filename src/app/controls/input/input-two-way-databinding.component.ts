import { Component, output, type OnChanges, type SimpleChanges } from '@angular/core';
import { IconButtonComponent } from '../icon/icon-button.component';
import { IconComponent } from '../icon/icon.component';
import { InputField } from './input-field';
import type { InputResult } from './input-rules';

/**
 * The text field for pages that keep the entry themselves: `[(input)]` binds both ways. It shows
 * every new value and reports each one, the first included.
 */
@Component({
  selector: 'app-input-two-way-databinding',
  imports: [IconButtonComponent, IconComponent],
  templateUrl: './input-field.html',
  styleUrl: './input-field.css',
})
export class InputTwoWayDatabindingComponent extends InputField implements OnChanges {
  readonly inputChange = output<string | number>();

  protected readonly mayBeEmpty = false;

  /** The page has another value by now, which waits until typing has ended. */
  private isBehind = false;

  ngOnChanges({ input, unit }: SimpleChanges): void {
    // What was typed is another number in a new unit, which the page knows.
    if (unit && !unit.firstChange) this.isTyping = false;
    else if (!input || this.isEcho()) return;
    this.isBehind = this.isRepeated();
    if (this.isBehind) return;
    if (!this.isTyping) this.take();
    this.validate();
  }

  protected override endEntry(): void {
    super.endEntry();
    if (!this.isBehind) return;
    this.take();
    this.validate();
  }

  protected override report(result: InputResult): void {
    this.isBehind = false;
    this.inputChange.emit(result.value);
    super.report(result);
  }
}
