import { Component, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../core/format/label.pipe';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    update_browser: Dialog;
  }
}

/** Tells that the server has a newer version of this page, which a reload brings. */
@Component({
  selector: 'app-update-browser-dialog',
  imports: [DialogButtonsComponent, LabelPipe],
  templateUrl: './update-browser-dialog.component.html',
  host: { class: 'dialog' },
})
export class UpdateBrowserDialogComponent {
  readonly close = output<unknown>();

  protected reload(): void {
    this.close.emit(undefined);
    location.reload();
  }
}
