import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import type { ModalBody, ModalRequest } from '../../core/app/dialogs';
import { textOf } from '../../core/values';
import { Converters } from '../../core/format/converters';

/** "info_dialog" tells something; "text_dialog" asks, and its way on is the one with consequences. */
@Component({
  selector: 'app-message-dialog',
  imports: [DialogButtonsComponent],
  templateUrl: './message-dialog.component.html',
  host: { class: 'dialog' },
})
export class MessageDialogComponent implements ModalBody {
  readonly settings = input.required<ModalRequest>();
  readonly close = output<unknown>();

  protected readonly converters = inject(Converters);
  protected readonly isQuestion = computed(() => this.settings().type === 'text_dialog');
  protected readonly content = computed(() => textOf(this.settings().content));

  protected confirm(): void {
    this.close.emit({ [this.settings().type]: true });
  }
}
