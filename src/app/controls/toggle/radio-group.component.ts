import { Component, computed, input, output } from '@angular/core';
import type { SelectItem } from '../../core/window/dialogs';
import { OvRadiobuttonComponent } from './ov-radiobutton.component';

/** A choice of one among a few, all in view. The page stores which. */
@Component({
  selector: 'app-radio-group',
  imports: [OvRadiobuttonComponent],
  template: `
    <strong aria-hidden="true">{{ label() }}</strong>
    <div
      role="radiogroup"
      [class.sentences]="hasSentences()"
      [style.--word.ch]="longestWord()"
      [attr.aria-label]="label()"
    >
      @for (option of options(); track option.key) {
        <div>
          <app-ov-radiobutton
            [special_label]="option.value"
            [state]="isChosen(option)"
            (output)="picked.emit(option)"
          />
          @if (option.detail; as detail) {
            <small>{{ detail }}</small>
          }
        </div>
      }
    </div>
  `,
  styleUrl: './radio-group.component.css',
})
export class RadioGroupComponent<Option extends SelectItem> {
  readonly label = input.required<string>();
  readonly options = input.required<readonly Option[]>();
  /** Key of the chosen one, which the server may also write as text. */
  readonly chosen = input<string | number>();
  /** Also when it was chosen already. */
  readonly picked = output<Option>();

  protected readonly hasSentences = computed(() =>
    this.options().some(({ value }) => String(value).length > 24),
  );

  /** Letters of the longest part that cannot break, such as a date format. */
  protected readonly longestWord = computed(() => {
    const words = this.options().flatMap(({ value }) => String(value).match(/\S*\.\S+/g) ?? []);
    return Math.max(0, ...words.map(({ length }) => length));
  });

  protected isChosen({ key }: SelectItem): boolean {
    return String(key) === String(this.chosen());
  }
}
