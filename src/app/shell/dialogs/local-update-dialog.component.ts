import { Component, computed, effect, inject, input, output, signal } from '@angular/core';
import type { ServerAddress } from '../../areas/server/addressing';
import { getUpdateSettings, readUpdateSettings } from '../../areas/server/update-commands';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../core/format/label.pipe';
import { DevicesService } from '../../core/store/devices-service';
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

/** Seconds after the expected end of a stage in which the next report may still come. */
const patience = 120;

/**
 * How far the update of the farm server is, on whatever page it begins. While a stage runs there is no
 * way out of the dialog: the server cannot be used meanwhile. It asks again whenever the server is back,
 * as the last report may have been lost, and lets its user go when none comes any more.
 */
@Component({
  selector: 'app-local-update-dialog',
  imports: [DialogButtonsComponent, InstallProgressComponent, LabelPipe],
  template: `
    <div class="scroll">
      <app-install-progress [install]="install()">{{ name() }}</app-install-progress>
      @if (isSilent()) {
        <p class="note warn" role="status">{{ 'update_silent' | label }}</p>
      }
    </div>
    @if (isOver() || isSilent()) {
      <app-dialog-buttons
        cancel=""
        ok="ok"
        [destroys]="isOver() === 'badly'"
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
  protected readonly install = computed(() => this.asked.data()?.install);
  protected readonly isOver = computed(() => viewOf(this.install()).isOver);
  protected readonly isSilent = signal(false);

  private readonly devices = inject(DevicesService);
  protected readonly name = computed(() =>
    this.devices.getDeviceName(this.devices.getConnectedServer()),
  );

  constructor() {
    effect((onCleanup) => {
      const { stage_duration = 0 } = this.install() ?? {};
      this.isSilent.set(false);
      if (this.isOver()) return;
      const wait = setTimeout(() => this.isSilent.set(true), (stage_duration + patience) * 1000);
      onCleanup(() => clearTimeout(wait));
    });
  }

  /** Whoever named itself when its update began does so in each report. The nameless one is another. */
  private isMeant({ velmora }: ServerAddress): boolean {
    return velmora === this.settings().velmora;
  }
}
