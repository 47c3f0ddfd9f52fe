import { Component, computed, input, output } from '@angular/core';
import type { ServerAddress } from '../../areas/server/addressing';
import { getUpdateSettings, readUpdateSettings } from '../../areas/server/update-commands';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { injectAsked } from '../../core/transport/asked';
import { isSet } from '../../core/values';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { InstallProgressComponent, viewOf } from './install-progress.component';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** About the server that has told of its update; the one at the other end need not be named. */
    'app-local-update-dialog': Dialog<ServerAddress, true>;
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
export class LocalUpdateDialogComponent implements ModalBody<'app-local-update-dialog'> {
  readonly settings = input.required<ModalRequest<'app-local-update-dialog'>>();
  readonly close = output<true | undefined>();

  protected readonly asked = injectAsked(() => getUpdateSettings(this.settings()), {
    answers: {
      EVENT_UPDATE_SETTINGS: (told) =>
        this.isMeant(told) && isSet(told.data) ? readUpdateSettings(told.data) : undefined,
    },
  });
  protected readonly isOver = computed(() => viewOf(this.asked.data()?.install).isOver);

  /** Whoever named itself when its update began does so in each report. The nameless one is another. */
  private isMeant({ velmora }: ServerAddress): boolean {
    return velmora === this.settings().velmora;
  }
}
