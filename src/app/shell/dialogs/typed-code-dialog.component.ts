import { Component, input, output, signal } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { TypedCodeComponent } from '../../controls/dialog/typed-code.component';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** `content` names what is lost, with the code in it; `ok_button` does it. */
    'app-reset-to-factory-modal': Dialog<{ content: LabelKey; ok_button: LabelKey }, true>;
  }
}

/** Without letters and digits that look alike. */
const alphabet = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghjkmnopqrstuvwxyz0123456789';

/** No secret: it only slows down whoever would otherwise press on. */
const newCode = () =>
  Array.from({ length: 8 }, () => alphabet[Math.floor(Math.random() * alphabet.length)]).join('');

/** A question that only whoever types a random code can answer with yes. */
@Component({
  selector: 'app-typed-code-dialog',
  imports: [DialogButtonsComponent, LabelPipe, TypedCodeComponent],
  template: `
    <h2>{{ 'caution' | label }}</h2>
    <app-typed-code
      class="scroll"
      [text]="settings().content | label: code"
      [code]="code"
      [(isRight)]="isRight"
      (entered)="confirm()"
    />
    <app-dialog-buttons
      [ok]="settings().ok_button"
      [destroys]="true"
      [blocked]="isRight() ? false : ('code_not_typed' | label)"
      (cancelled)="close.emit(undefined)"
      (confirmed)="confirm()"
    />
  `,
  host: { class: 'dialog' },
})
export class TypedCodeDialogComponent implements ModalBody<'app-reset-to-factory-modal'> {
  readonly settings = input.required<ModalRequest<'app-reset-to-factory-modal'>>();
  readonly close = output<true | undefined>();

  protected readonly code = newCode();
  protected readonly isRight = signal(false);

  protected confirm(): void {
    if (this.isRight()) this.close.emit(true);
  }
}
