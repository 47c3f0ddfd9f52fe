import { Component, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { BUILD_SETTINGS } from '../build-settings';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** Every way out gives `update` back. */
    update_dialog: Dialog<Words & { update?: unknown }, unknown>;
  }
}

/** The dialog "update_dialog": the way to the store, which has a newer version of the installed app. */
@Component({
  selector: 'app-update-dialog',
  imports: [DialogButtonsComponent],
  template: `
    <h2>{{ label(settings().header) }}</h2>
    <p class="scroll" [id]="'dialog-text-' + settings().modal_token">
      {{ label(settings().content) }}
    </p>
    <app-dialog-buttons
      [cancel]="settings().cancel_button ?? 'cancel'"
      ok="HB_Keywords_download"
      (cancelled)="close.emit(settings().update)"
      (confirmed)="openUpdate()"
    />
  `,
  host: { class: 'dialog' },
})
export class UpdateDialogComponent implements ModalBody<'update_dialog'> {
  readonly settings = input.required<ModalRequest<'update_dialog'>>();
  readonly close = output<unknown>();

  private readonly converters = inject(Converters);
  private readonly storeUrl = inject(BUILD_SETTINGS).store_url;

  protected label(key?: LabelKey): string {
    return key ? this.converters.getLabel(key) : '';
  }

  protected openUpdate(): void {
    this.converters.openLink(this.storeUrl, true);
    this.close.emit(this.settings().update);
  }
}
