import { Component, inject, input, output } from '@angular/core';
import type { Box } from '../../../areas/boxes/box-records';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../core/window/dialogs';
import { BoxTableComponent } from './box-table.component';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    /** Only asks: gives back the boxes that are to be taken out of use. */
    'app-deactivate-box-modal': Dialog<{ boxes: readonly Box[] }, readonly Box[]>;
  }
}

/** The dialog "app-deactivate-box-modal": shows once more which boxes are meant. */
@Component({
  selector: 'app-deactivate-box-modal',
  imports: [BoxTableComponent, DialogButtonsComponent, LabelPipe],
  template: `
    <h2>{{ 'DEACTIVATE-BOX' | label }}</h2>
    @if (settings().boxes.length > 0) {
      <div class="scroll" tabindex="0"><app-box-table [boxes]="settings().boxes" /></div>
    }
    <app-dialog-buttons
      ok="deactivate"
      [destroys]="true"
      [blocked]="config.is_demo_version() && ('demo_saves_nothing' | label)"
      (cancelled)="close.emit(undefined)"
      (confirmed)="close.emit(settings().boxes)"
    />
  `,
  host: { class: 'dialog' },
})
export class DeactivateBoxModalComponent implements ModalBody<'app-deactivate-box-modal'> {
  readonly settings = input.required<ModalRequest<'app-deactivate-box-modal'>>();
  readonly close = output<readonly Box[] | undefined>();

  protected readonly config = inject(Config);
}
