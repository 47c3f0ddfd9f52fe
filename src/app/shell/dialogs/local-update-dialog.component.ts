import { Component, computed, inject, output } from '@angular/core';
import { getUpdateSettings, readUpdateSettings } from '../../areas/server/update-commands';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { injectAsked } from '../../core/transport/asked';
import { isSet } from '../../core/values';
import { InstallProgressComponent, viewOf } from './install-progress.component';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    'app-local-update-dialog': Dialog<object, true>;
  }
}

/**
 * How far the update of the farm server is, on whatever page it begins. While a stage runs there is no
 * way out of the dialog: the server cannot be used meanwhile. It asks again whenever the server is back,
 * as the last report may have been lost.
 */
@Component({
  selector: 'app-local-update-dialog',
  imports: [DialogButtonsComponent, InstallProgressComponent],
  template: `
    <app-install-progress [install]="asked.data()?.install" />
    @if (isOver(); as end) {
      <app-dialog-buttons
        cancel=""
        ok="ok"
        [destroys]="end === 'badly'"
        (confirmed)="close.emit(true)"
      />
    }
  `,
  host: { class: 'dialog' },
})
export class LocalUpdateDialogComponent {
  readonly close = output<true | undefined>();

  protected readonly asked = injectAsked(() => getUpdateSettings({}), {
    told: {
      EVENT_UPDATE_SETTINGS: (known, { data }) => (isSet(data) ? readUpdateSettings(data) : known),
    },
  });
  protected readonly isOver = computed(() => viewOf(this.asked.data()?.install).isOver);
}
