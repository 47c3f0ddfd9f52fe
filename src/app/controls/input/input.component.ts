import { Component, input, type OnChanges, type SimpleChanges } from '@angular/core';
import { IconButtonComponent } from '../icon/icon-button.component';
import { IconComponent } from '../icon/icon.component';
import { InputField } from './input-field';
import type { InputResult } from './input-rules';

/**
 * The text field of most pages. The page gives a starting value, which is not reported. It replaces
 * the text later by changing `trigger_validation` together with `input`.
 */
@Component({
  selector: 'app-input',
  imports: [IconButtonComponent, IconComponent],
  templateUrl: './input-field.html',
  styleUrl: './input-field.css',
})
export class InputComponent extends InputField implements OnChanges {
  /** Set, it also makes the field judge its text again and show what is wrong. */
  readonly trigger_validation = input<unknown>();
  /** A new `input` waits until `trigger_validation` changes. */
  readonly bypass_trigger_validation = input(false);

  protected readonly mayBeEmpty = true;
  private isWaiting = false;

  ngOnChanges({ input, trigger_validation }: SimpleChanges): void {
    const trigger = trigger_validation && this.trigger_validation();
    this.isWaiting ||= input !== undefined;
    const isAsked =
      trigger !== undefined && (input !== undefined || this.bypass_trigger_validation());

    // What was typed as "1." comes back as 1.
    const isSame = this.isTyping && this.isEcho();

    if (this.isWaiting && (this.text() === undefined || (isAsked && !isSame))) {
      this.isWaiting = false;
      this.take();
    } else if ((!input || this.isEcho()) && !trigger) {
      return;
    }
    this.validate();
  }

  protected override report(result: InputResult): void {
    if (this.isShown) super.report(result);
  }
}
