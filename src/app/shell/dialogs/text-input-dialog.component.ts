import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { InputTwoWayDatabindingComponent } from '../../controls/input/input-two-way-databinding.component';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { registerEntries } from '../../core/editing/section-entries';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    text_input: Dialog<
      Omit<Words, 'content'> & {
        text_input: string;
        /** Stands above the field, perhaps with a value in it. */
        text_input_description?: LabelKey | '';
        text_input_value?: string | number;
        /** Enter begins a new line. */
        has_lines?: boolean;
        text_input_min_length?: number;
        text_input_max_length?: number;
      },
      { text_input: string }
    >;
  }
}

/** The dialog "text_input": one text field, of one line or of several. */
@Component({
  selector: 'app-text-input-dialog',
  imports: [DialogButtonsComponent, InputTwoWayDatabindingComponent],
  template: `
    @if (title(); as title) {
      <h2>{{ title }}</h2>
    }
    @if (settings().has_lines) {
      <label class="entry">
        <strong>{{ description() || title() }}</strong>
        <textarea
          #lines
          rows="5"
          [value]="text_input()"
          (input)="text_input.set(lines.value)"
        ></textarea>
      </label>
    } @else {
      <app-input-two-way-databinding
        class="entry"
        [label]="description()"
        [placeholder]="description() ? '' : title()"
        [(input)]="text_input"
        (keydown.enter)="confirm()"
      />
    }
    <app-dialog-buttons
      [cancel]="settings().cancel_button ?? 'cancel'"
      [ok]="settings().ok_button ?? 'ok'"
      [blocked]="missing()"
      (cancelled)="close.emit(undefined)"
      (confirmed)="confirm()"
    />
  `,
  styles: `
    .entry {
      min-height: 0;
      padding: 0 var(--space-16) var(--space-16);
      overflow: auto;
    }
    textarea {
      display: block;
      width: 100%;
      margin-top: var(--space-4);
      padding: var(--space-12);
      border: 1px solid var(--line-strong);
      border-radius: var(--radius);
      background: var(--card);
      resize: none;
    }
    textarea:focus {
      border-color: var(--accent-strong);
      outline: var(--focus);
      outline-offset: -2px;
    }
  `,
  host: { class: 'dialog' },
})
export class TextInputDialogComponent implements ModalBody<'text_input'> {
  readonly settings = input.required<ModalRequest<'text_input'>>();
  readonly close = output<{ text_input: string } | undefined>();

  private readonly converters = inject(Converters);
  protected readonly text_input = linkedSignal<string | number>(() => this.settings().text_input);
  protected readonly title = computed(() => this.label(this.settings().header));
  protected readonly description = computed(() => {
    const { text_input_description: key, text_input_value: value } = this.settings();
    return key && value !== undefined ? this.converters.getExtLabel(key, value) : this.label(key);
  });
  /** Why the text cannot be taken yet. */
  protected readonly missing = computed(() => {
    const { text_input_min_length: least = 0, text_input_max_length: most } = this.settings();
    const { length } = String(this.text_input());
    if (length >= least && length <= (most ?? length)) return false;
    return most === undefined
      ? this.converters.getExtLabel('entry_too_short', least)
      : this.converters.getExtLabel('entry_too_long', least, most);
  });

  constructor() {
    registerEntries({
      hasChanges: () => this.text_input() !== this.settings().text_input,
      drop: () => this.text_input.set(this.settings().text_input),
    });
  }

  private label(key: ModalRequest<'text_input'>['text_input_description']): string {
    return key ? this.converters.getLabel(key) : '';
  }

  protected confirm(): void {
    if (!this.missing()) this.close.emit({ text_input: String(this.text_input()) });
  }
}
