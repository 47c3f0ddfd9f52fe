import { NgComponentOutlet } from '@angular/common';
import { Component, inject, input, type Type } from '@angular/core';
import { Config } from '../core/app/config';
import { UniversalModalComponent } from '../shell/dialogs/universal-modal.component';

/** A page with the dialogs over it. */
@Component({
  selector: 'app-desk',
  imports: [NgComponentOutlet, UniversalModalComponent],
  template: `
    <ng-container *ngComponentOutlet="page(); inputs: inputs()" />
    @for (dialog of config.open_modals(); track dialog.modal_token) {
      <app-universal-modal [settings]="dialog" (close)="config.closeModal($event, dialog)" />
    }
  `,
})
export class DeskComponent {
  readonly page = input.required<Type<unknown>>();
  readonly inputs = input<Record<string, unknown>>({});
  protected readonly config = inject(Config);
}
