import { Component, input, linkedSignal, output } from '@angular/core';
import type { SopIcon } from '../../../../areas/instructions/sop-records';
import { DialogButtonsComponent } from '../../../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../../core/window/dialogs';
import { SopEditIconComponent } from './sop-edit-icon.component';

declare module '../../../../core/window/dialogs' {
  interface DialogTypes {
    'sop-icon': Dialog<{ part: SopIcon }, SopIcon>;
  }
}

/** The dialog "sop-icon", where a step has no room for all icons. */
@Component({
  selector: 'sop-icon-dialog',
  imports: [DialogButtonsComponent, LabelPipe, SopEditIconComponent],
  template: `
    <h2>{{ 'icon' | label }}</h2>
    <div class="fields">
      <sop-edit-icon [icon]="icon()" (changed)="icon.set($event)" />
    </div>
    <app-dialog-buttons
      ok="ok"
      (cancelled)="close.emit(undefined)"
      (confirmed)="close.emit(icon())"
    />
  `,
  host: { class: 'dialog' },
})
export class SopIconDialogComponent implements ModalBody<'sop-icon'> {
  readonly settings = input.required<ModalRequest<'sop-icon'>>();
  readonly close = output<SopIcon | undefined>();
  protected readonly icon = linkedSignal(() => this.settings().part);
}
