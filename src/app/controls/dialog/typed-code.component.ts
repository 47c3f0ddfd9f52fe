import { Component, computed, input, model, output } from '@angular/core';

/** Asks for a code to be typed, so that nobody destroys something by pressing on. */
@Component({
  selector: 'app-typed-code',
  template: `
    <label>
      <span>
        {{ around().before }}<strong>{{ code() }}</strong
        >{{ around().after }}
      </span>
      <input
        #field
        type="text"
        autocomplete="off"
        autocapitalize="none"
        autocorrect="off"
        spellcheck="false"
        (input)="isRight.set(field.value === code())"
        (keydown.enter)="entered.emit()"
      />
    </label>
  `,
  styles: `
    label {
      display: grid;
      gap: var(--space-16);
      padding: 0 var(--space-16) var(--space-16);
    }
    /* Nobody is to take one letter for another. */
    strong,
    input {
      font-family: monospace;
    }
    strong {
      font-size: var(--size-title);
      letter-spacing: 0.1em;
    }
    input {
      height: 48px;
      padding: 0 var(--space-12);
      border: 1px solid var(--line-strong);
      border-radius: var(--radius);
    }
  `,
})
export class TypedCodeComponent {
  /** What to do, with the code in it. */
  readonly text = input.required<string>();
  readonly code = input.required<string>();
  readonly isRight = model(false);
  /** With the key of the keyboard, whatever stands in the field. */
  readonly entered = output();

  protected readonly around = computed(() => {
    const [before = '', ...after] = this.text().split(this.code());
    return { before, after: after.join(this.code()) };
  });
}
