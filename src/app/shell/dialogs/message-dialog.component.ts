import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import type { OpenDialog } from '../../core/app/dialogs';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';

/** How one type of message ends. */
export interface MessageEnd {
  /** The result of the way on. */
  gives: unknown;
  /** Label key of the way back, unless the request names one; an empty one leaves it out. */
  cancel?: LabelKey | '';
  /** Label key of the way on, unless the request names one. */
  ok?: LabelKey;
  destroys?: boolean;
  /** The way on stands first. */
  isSwitched?: boolean;
  /** Stands in the text. */
  value?: number;
}

/** Every dialog that tells something, or asks whether to go on. */
@Component({
  selector: 'app-message-dialog',
  imports: [DialogButtonsComponent],
  templateUrl: './message-dialog.component.html',
  styleUrl: './message-dialog.component.css',
  host: { class: 'dialog' },
})
export class MessageDialogComponent {
  readonly settings = input.required<OpenDialog>();
  readonly end = input.required<MessageEnd>();
  readonly close = output<unknown>();

  protected readonly converters = inject(Converters);
  protected readonly text = computed(() => {
    const key = this.settings().content as LabelKey | undefined;
    const { value } = this.end();
    if (!key) return '';
    return value === undefined
      ? this.converters.getLabel(key)
      : this.converters.getExtLabel(key, value);
  });
  protected readonly isText = (text: unknown) => typeof text === 'string';
  protected readonly cancel = computed(() => {
    const { cancel = 'cancel' } = this.end();
    return cancel && (this.settings().cancel_button ?? cancel);
  });
  protected readonly ok = computed(() => this.settings().ok_button ?? this.end().ok ?? 'ok');
}
