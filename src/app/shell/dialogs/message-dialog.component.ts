import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { refusalReason } from '../../controls/state/refusal';
import { LabelPipe } from '../../core/format/label.pipe';
import type { OpenDialog } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { addresseeName } from '../../core/store/addressee';
import { DevicesService } from '../../core/store/devices-service';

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
  imports: [DialogButtonsComponent, LabelPipe],
  templateUrl: './message-dialog.component.html',
  styleUrl: './message-dialog.component.css',
  host: { class: 'dialog' },
})
export class MessageDialogComponent {
  readonly settings = input.required<OpenDialog>();
  readonly end = input.required<MessageEnd>();
  readonly close = output<unknown>();

  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  protected readonly text = computed(() => {
    const key = this.settings().content as LabelKey | undefined;
    const { value } = this.end();
    if (!key) return '';
    return value === undefined
      ? this.converters.getLabel(key)
      : this.converters.getExtLabel(key, value);
  });
  /** Who has refused something, and why. */
  protected readonly refusal = computed(() => {
    const { converters, devices } = this;
    const { refusal } = this.settings();
    if (!refusal) return [];
    const name = addresseeName(refusal.message, devices, (key) => converters.getLabel(key));
    return [
      `${converters.getExtLabel('refused_by', name)}.`,
      converters.getText(refusalReason(refusal.word)),
    ];
  });
  protected readonly isText = (text: unknown) => typeof text === 'string';
  protected readonly cancel = computed(() => {
    const { cancel = 'cancel' } = this.end();
    return cancel && (this.settings().cancel_button ?? cancel);
  });
  protected readonly ok = computed(() => this.settings().ok_button ?? this.end().ok ?? 'ok');
}
