import { Component, computed, inject, linkedSignal } from '@angular/core';
import {
  getUpdateSettings,
  installUpdate,
  isInstalling,
  readUpdateSettings,
  setUpdateStage,
  withoutChannel,
} from '../../../areas/server/update-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { WaitButtonComponent } from '../../../controls/waiting/wait-button.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { injectAsk } from '../../../core/transport/ask';
import { injectAsked } from '../../../core/transport/asked';
import { refusalWord, saysNoError } from '../../../core/transport/protocol';
import { WsHandler } from '../../../core/transport/ws-handler';
import { isSet } from '../../../core/values';
import { answerOf } from '../../../core/window/dialogs';
import { InstallProgressComponent } from '../../../shell/dialogs/install-progress.component';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { injectChosenServer } from '../chosen-server';
import { ServerChoiceComponent } from '../server-choice.component';

/** Which firmware a farm server runs, and the way to a newer one. */
@Component({
  selector: 'app-settings-update',
  imports: [
    IconComponent,
    InstallProgressComponent,
    LabelPipe,
    NoAnswerComponent,
    OvSelectPpComponent,
    PageComponent,
    ServerChoiceComponent,
    WaitButtonComponent,
  ],
  templateUrl: './settings-update.component.html',
  styleUrl: './settings-update.component.css',
})
export class SettingsUpdateComponent {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly wsHandler = inject(WsHandler);
  protected readonly permissions = inject(PermissionsService);
  protected readonly server = injectChosenServer();

  protected readonly asked = injectAsked(
    () => {
      const address = this.server.asked();
      return address && getUpdateSettings(address);
    },
    {
      renewed: this.server.renewed,
      told: {
        EVENT_UPDATE_SETTINGS: (known, told) =>
          this.server.isToldBy(told) && isSet(told.data) ? readUpdateSettings(told.data) : known,
      },
    },
  );
  /** Also one that has failed: the page says so above its controls. */
  protected readonly install = computed(() => {
    const install = this.asked.data()?.install;
    return install?.stage && install.stage !== 'DONE' ? install : undefined;
  });
  protected readonly isInstalling = computed(() =>
    isInstalling(this.install() ?? { stage_duration: 0 }),
  );
  protected readonly offered = computed(() => withoutChannel(this.asked.data()?.candidate));
  protected readonly stage = linkedSignal(() => this.asked.data()?.stage);

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-update';
  }

  /** It is the server and the version of the moment when the question was asked. */
  protected async installUpdate(): Promise<void> {
    const [known, address] = [this.asked.data(), this.server.address()];
    if (!known?.candidate) return;
    const isWanted = await answerOf(this.config, {
      type: 'app-update-changelog-modal',
      content: { firmware_changelog_text: known.changes },
      max_screen_size: true,
    });
    if (!isWanted) return;
    if (isSet(this.config.is_demo_version())) {
      this.config.openModal({ type: 'info_dialog', content: 'demo_saves_nothing' });
      return;
    }
    const message = installUpdate(address, known.candidate);
    this.wsHandler.send(message, (reply) => {
      if (saysNoError(reply)) return;
      const refusal = { message, word: refusalWord(reply) };
      this.config.openModal({ type: 'info_dialog', header: 'caution', refusal });
    });
  }

  protected async setUpdateStage(): Promise<void> {
    const stage = this.stage();
    if (stage) await this.ask(setUpdateStage(this.server.address(), stage), { tellRefusal: true });
  }
}
