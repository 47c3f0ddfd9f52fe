import { Component, inject, input, output } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { HelpService } from '../../shell/help/help-service';
import { UserRightsComponent } from './rights/user-rights.component';
import { UserAccountComponent } from './user-account.component';
import { UserDeletionComponent } from './user-deletion.component';
import type { UserWish } from './user-wish';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    'edit-user-settings-modal': Dialog<{ header: LabelKey; settings: UserWish }>;
  }
}

/** The dialog "edit-user-settings-modal": every change of the farm's accounts. */
@Component({
  selector: 'app-user-settings-modal',
  imports: [UserAccountComponent, UserDeletionComponent, UserRightsComponent],
  template: `
    @let wish = settings().settings;
    @switch (wish.type) {
      @case ('edit_user_rights') {
        <app-user-rights [user]="wish.user()" (ended)="close.emit(undefined)" />
      }
      @case ('edit_user') {
        <app-user-account [user]="wish.user()" (ended)="close.emit(undefined)" />
      }
      @case ('add_user') {
        <app-user-account [isNew]="true" (ended)="close.emit(undefined)" />
      }
      @default {
        <app-user-deletion [wish]="wish" (ended)="close.emit(undefined)" />
      }
    }
  `,
  host: { class: 'dialog' },
})
export class UserSettingsModalComponent implements ModalBody<'edit-user-settings-modal'> {
  readonly settings = input.required<ModalRequest<'edit-user-settings-modal'>>();
  readonly close = output<undefined>();

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-user-rights-modal';
  }
}
