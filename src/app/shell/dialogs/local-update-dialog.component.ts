import { Component, computed, DestroyRef, inject, input, output, signal } from '@angular/core';
import { getUpdateSettings } from '../../areas/settings/settings-commands';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { VelmoraSettingsService } from '../../core/store/velmora-settings-service';
import type { LabelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk } from '../../core/transport/ask';
import type { ServerMessage } from '../../core/transport/protocol';
import { intOf, recordOf, textOf } from '../../core/values';

interface UpdateInstallState {
  stage?: string;
  /** How long the stage is expected to take, in seconds. */
  stage_duration: number;
}

interface View {
  heading: LabelKey;
  icon?: IconName;
  /** The stage has an expected end. */
  hasBar?: true;
  /** The installation is over, or none is known. */
  isOver?: 'well' | 'badly';
}

const installing: View = { heading: 'INSTALLING_UPDATE' };
const failed: View = { heading: 'INSTALLING_UPDATE_ERROR', icon: 'error', isOver: 'badly' };
const views = new Map<string | undefined, View>([
  [undefined, { ...installing, isOver: 'well' }],
  ['UNZIP_START', { ...installing, icon: 'unpack', hasBar: true }],
  ['CKSUM CHECK', { ...installing, icon: 'checks', hasBar: true }],
  ['INSTALL', { ...installing, icon: 'copy', hasBar: true }],
  ['DONE', { heading: 'UPDATE_READY', icon: 'check', isOver: 'well' }],
  ['ERROR', failed],
  ['ERROR CKSUM WRONG', failed],
]);

const readInstall = (data: unknown): UpdateInstallState => {
  const install = recordOf(recordOf(recordOf(data)['update'])['install']);
  return { stage: textOf(install['stage']), stage_duration: intOf(install['stage_duration']) ?? 0 };
};

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    'app-local-update-dialog': Dialog<object, true>;
  }
}

/**
 * How far the farm server's new firmware is installed. While a stage runs there is no way out of the
 * dialog: the server cannot be used meanwhile.
 */
@Component({
  selector: 'app-local-update-dialog',
  imports: [DialogButtonsComponent, IconComponent, LabelPipe],
  template: `
    <h2>{{ view().heading | label }}</h2>
    <div class="stage">
      @if (view().icon; as icon) {
        <app-icon [name]="icon" [class.bad]="view().isOver === 'badly'" />
      }
      @if (view().hasBar) {
        <progress
          max="100"
          [value]="current_progress()"
          [attr.aria-label]="view().heading | label"
        ></progress>
      }
    </div>
    @if (view().isOver; as end) {
      @if (!hide_ok_button()) {
        <app-dialog-buttons
          cancel=""
          ok="ok"
          [destroys]="end === 'badly'"
          (confirmed)="close.emit(true)"
        />
      }
    }
  `,
  styles: `
    .stage {
      display: grid;
      justify-items: center;
      gap: var(--space-16);
      padding: 0 var(--space-16) var(--space-24);
      font-size: 48px;
    }
    progress {
      width: 100%;
      max-width: 440px;
    }
    .bad {
      color: var(--bad-strong);
    }
  `,
  host: { class: 'dialog' },
})
export class LocalUpdateDialogComponent {
  /** For pages that show the progress among other things. */
  readonly hide_ok_button = input(false);
  readonly close = output<true | undefined>();

  private readonly permissions = inject(PermissionsService);
  private readonly servers = inject(VelmoraSettingsService);
  private readonly ask = injectAsk();
  /** By farm server; the one on the farm network needs no name. */
  private readonly install = signal<Readonly<Record<string, UpdateInstallState>>>({});
  private readonly shown = computed(() => this.install()[this.server() ?? '']);
  protected readonly view = computed(() => views.get(this.shown()?.stage) ?? installing);
  protected readonly current_progress = signal(0);
  private clock?: ReturnType<typeof setInterval>;

  constructor() {
    const bus = inject(DataHandler)
      .getMessage()
      .subscribe(({ state, data }) => {
        if (state === 'EVENT_UPDATE_SETTINGS') this.take(data);
      });
    inject(DestroyRef).onDestroy(() => {
      bus.unsubscribe();
      clearInterval(this.clock);
    });
    if (this.permissions.isLocal() || this.server()) void this.look();
  }

  private server(): string | undefined {
    return this.permissions.isLocal() ? undefined : this.servers.selected_velmora?.velmora;
  }

  /** The report that opened the dialog has passed. */
  private async look(): Promise<void> {
    const answer = await this.ask(getUpdateSettings(this.server()), { loading: '' });
    if (answer.state === 'done') this.take(answer.data);
  }

  private take({ data, velmora }: ServerMessage): void {
    const name = this.permissions.isLocal() ? '' : velmora;
    if (!data || name === undefined) return;
    this.install.update((install) => ({ ...install, [name]: readInstall(data) }));
    const { stage_duration = 0 } = this.shown() ?? {};
    if (stage_duration > 0) this.startCurrentStageDurationInterval(stage_duration);
  }

  private startCurrentStageDurationInterval(stage_duration: number): void {
    clearInterval(this.clock);
    this.current_progress.set(0);
    let seconds = 0;
    this.clock = setInterval(() => {
      seconds = Math.min(seconds + 1, stage_duration);
      if (seconds === stage_duration) clearInterval(this.clock);
      this.current_progress.set(Math.round((100 / stage_duration) * seconds));
    }, 1000);
  }
}
