import { Component, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { PrivacyNoticeComponent } from './privacy-notice.component';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    privacy_dialog: Dialog<Words, { text_dialog: true }>;
  }
}

/** The privacy notice; with an `ok_button` it asks for the user's agreement. */
@Component({
  selector: 'app-privacy-dialog',
  imports: [DialogButtonsComponent, LabelPipe, PrivacyNoticeComponent],
  templateUrl: './privacy-dialog.component.html',
  styleUrl: './privacy-dialog.component.css',
  host: { class: 'dialog' },
})
export class PrivacyDialogComponent implements ModalBody<'privacy_dialog'> {
  readonly settings = input.required<ModalRequest<'privacy_dialog'>>();
  readonly close = output<{ text_dialog: true } | undefined>();
}
