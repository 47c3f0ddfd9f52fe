import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import type { ModalBody, ModalRequest } from '../../core/app/dialogs';
import { Converters } from '../../core/format/converters';

/** "info_dialog" tells something; "text_dialog" asks, and its way on is the one with consequences. */
@Component({
  selector: 'app-message-dialog',
  imports: [DialogButtonsComponent],
  templateUrl: './message-dialog.component.html',
  host: { class: 'dialog' },
})
export class MessageDialogComponent implements ModalBody<'text_dialog' | 'info_dialog'> {
  readonly settings = input.required<ModalRequest<'text_dialog' | 'info_dialog'>>();
  readonly close = output<{ text_dialog: true } | { info_dialog: true } | undefined>();

  protected readonly converters = inject(Converters);
  protected readonly isQuestion = computed(() => this.settings().type === 'text_dialog');

  protected confirm(): void {
    this.close.emit(this.isQuestion() ? { text_dialog: true } : { info_dialog: true });
  }
}
