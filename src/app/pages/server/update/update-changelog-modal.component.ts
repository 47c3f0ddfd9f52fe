import { Component, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../core/window/dialogs';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    'app-update-changelog-modal': Dialog<{ content: { firmware_changelog_text: string } }, true>;
  }
}

/** What is new in an update, before somebody installs it. */
@Component({
  selector: 'app-update-changelog-modal',
  imports: [DialogButtonsComponent, LabelPipe],
  template: `
    <h2>{{ 'changes' | label }}</h2>
    <!-- Angular leaves scripts and handlers out. -->
    <div class="scroll" tabindex="0" [innerHTML]="settings().content.firmware_changelog_text"></div>
    <app-dialog-buttons
      ok="install_firmware"
      (cancelled)="close.emit(undefined)"
      (confirmed)="close.emit(true)"
    />
  `,
  styles: `
    .scroll {
      padding: 0 var(--space-16) var(--space-16);
    }
  `,
  host: { class: 'dialog' },
})
export class UpdateChangelogModalComponent implements ModalBody<'app-update-changelog-modal'> {
  readonly settings = input.required<ModalRequest<'app-update-changelog-modal'>>();
  readonly close = output<true | undefined>();
}
