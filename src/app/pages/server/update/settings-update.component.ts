import { Component, computed, inject } from '@angular/core';
import {
  getUpdateSettings,
  installUpdate,
  readUpdateSettings,
  setUpdateStage,
  withoutChannel,
} from '../../../areas/server/update-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { SaveComponent } from '../../../controls/settings/save.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { injectDraft } from '../../../core/editing/draft';
import { injectSaving } from '../../../core/editing/saving';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { injectAsked } from '../../../core/transport/asked';
import { refusalWord, saysNoError } from '../../../core/transport/protocol';
import { answerOf } from '../../../core/window/dialogs';
import {
  InstallProgressComponent,
  viewOf,
} from '../../../shell/dialogs/install-progress.component';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { AbsentServerComponent } from '../absent-server.component';
import { injectChosenServer } from '../chosen-server';
import { injectSendNow } from '../send-now';

/** Which firmware a farm server runs, and the way to a newer one. */
@Component({
  selector: 'app-settings-update',
  imports: [
    AbsentServerComponent,
    IconComponent,
    InstallProgressComponent,
    LabelPipe,
    MachineChoiceComponent,
    NoAnswerComponent,
    OvSelectPpComponent,
    PageComponent,
    SaveComponent,
  ],
  templateUrl: './settings-update.component.html',
  styleUrl: './settings-update.component.css',
})
export class SettingsUpdateComponent {
  private readonly config = inject(Config);
  private readonly sendNow = injectSendNow();
  protected readonly permissions = inject(PermissionsService);
  protected readonly server = injectChosenServer();

  protected readonly asked = injectAsked(
    () => {
      const address = this.server.asked();
      return address && getUpdateSettings(address);
    },
    {
      renewed: this.server.renewed,
      answers: {
        EVENT_UPDATE_SETTINGS: (told) =>
          this.server.hasTold(told) ? readUpdateSettings(told.data) : undefined,
      },
    },
  );
  /** Also one that has failed: the page says so above its controls. */
  protected readonly install = computed(() => {
    const install = this.asked.data()?.install;
    return install?.stage && install.stage !== 'DONE' ? install : undefined;
  });
  /** The server cannot be used meanwhile, and is silent when it starts anew. */
  protected readonly isInstalling = computed(() => !viewOf(this.install()).isOver);
  protected readonly offered = computed(() => withoutChannel(this.asked.data()?.candidate));

  /** From which the server takes its updates. */
  protected readonly channel = injectDraft(
    () => {
      const known = this.asked.data();
      return known && { stage: known.stage };
    },
    {
      id: () => this.server.address().velmora,
      tell: ({ stage = '-' }) => [['v_update_stage', stage]],
    },
  );
  protected readonly saving = injectSaving(
    this.channel,
    async ({ stage }, ask) => stage && ask(setUpdateStage(this.server.address(), stage)),
    { of: () => this.server.address().velmora },
  );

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
    // Somebody else may have begun it meanwhile.
    if (!isWanted || this.isInstalling()) return;
    const message = installUpdate(address, known.candidate);
    this.sendNow(message, (reply) => {
      if (saysNoError(reply)) return;
      const refusal = { message, word: refusalWord(reply) };
      this.config.openModal({ type: 'info_dialog', header: 'caution', refusal });
    });
  }
}
