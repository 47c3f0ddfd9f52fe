import { Component, computed, inject } from '@angular/core';
import {
  getLinks,
  linkManualAddress,
  noLinks,
  renewToken,
  setLinkSettings,
  type LinkedProgram,
} from '../../areas/links/link-commands';
import { getDocumentHash } from '../../areas/settings/settings-commands';
import { FoldComponent } from '../../controls/fold/fold.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { SaveComponent } from '../../controls/settings/save.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { Config } from '../../core/app/config';
import { injectDraft } from '../../core/editing/draft';
import { injectSaving } from '../../core/editing/saving';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { sameJson } from '../../core/store/tables';
import { injectAsk } from '../../core/transport/ask';
import { injectAsked } from '../../core/transport/asked';
import { isSet } from '../../core/values';
import { answerOf } from '../../core/window/dialogs';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import {
  CustomSettingsComponent,
  type CustomSettings,
} from '../../widgets/display-settings/custom-settings.component';
import { injectDisplayWords } from '../../widgets/display-settings/display-words';

interface Program {
  readonly id: LinkedProgram;
  readonly name: string;
  readonly icon: 'linked' | 'cow';
}

/** Opens the farm's data to the programs of others, by a token that one copies into them. */
@Component({
  selector: 'app-velmora-link',
  // Whoever comes back from the other program wants the token that holds now.
  host: { '(window:focus)': 'asked.again()' },
  imports: [
    CustomSettingsComponent,
    FoldComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    PageComponent,
    SaveComponent,
    WaitButtonComponent,
  ],
  templateUrl: './velmora-link.component.html',
  styleUrl: './velmora-link.component.css',
})
export class VelmoraLinkComponent {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly permissions = inject(PermissionsService);

  protected readonly documentHost = inject(BUILD_SETTINGS).link_manual_host;
  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  /** It can be taken away while the page is open. */
  private readonly hasRight = computed(() =>
    this.permissions.getUserAccess('access', 'settings', 'settings_velmora_link'),
  );
  protected readonly mayRenew = computed(() => !this.isDemo() && this.hasRight());
  protected readonly programs = computed((): readonly Program[] => [
    { id: '_VelmoraLink', name: 'Velmora Link', icon: 'linked' },
    ...(this.hasRight() || this.isDemo()
      ? [{ id: '_VIDORarar', name: 'VIDORarar', icon: 'cow' } as const]
      : []),
  ]);

  /** The server tells nobody of a token that somebody else has made, and the old one opens nothing. */
  protected readonly asked = injectAsked(() => (this.isDemo() ? undefined : getLinks()), {
    renewed: () => this.config.minute(),
  });
  /** Nothing can be changed before it is known: a new token would cut off a program in use. */
  protected readonly links = computed(() => (this.isDemo() ? noLinks : this.asked.data()));
  protected readonly known = computed(() => this.links()?.settings, { equal: sameJson });
  protected readonly draft = injectDraft(this.known, { tell: injectDisplayWords() });
  protected readonly saving = injectSaving(
    this.draft,
    (settings, ask) => ask(setLinkSettings(settings)),
    {
      onlyChanges: true,
      // They are saved whole, and the server does not tell what others have saved.
      news: async (ask) => {
        const answer = await ask(getLinks());
        if (answer.state === 'done') this.asked.change(() => answer.data);
      },
    },
  );

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-velmora-link';
  }

  /** Ear tags are no matter of the link: what the server keeps of them stays. */
  protected choose(settings: CustomSettings): void {
    this.draft.change({ ...settings, lom: this.draft.value()?.['lom'] });
  }

  protected writeTime(seconds: number): string {
    return seconds === 0 ? '-' : String(this.converters.calcDateTime(seconds, 'datetime'));
  }

  protected async openDocuments(): Promise<void> {
    const answer = await this.ask(getDocumentHash(), { tellRefusal: true });
    if (answer.state !== 'done') return;
    const { language } = this.dataHandler.getSettings();
    this.converters.openLink(linkManualAddress(this.documentHost, language, answer.data));
  }

  protected async renew({ id, name }: Program): Promise<void> {
    const isSure = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'caution',
      content_no_label: this.converters.getExtLabel('warning_generate_token', name),
      ok_button: 'next',
      cancel_button: 'cancel',
    });
    if (!isSure) return;
    const answer = await this.ask(renewToken(id), { tellRefusal: true });
    const token = answer.state === 'done' && answer.data;
    if (token) {
      this.asked.change((links) => {
        const { [id]: link } = links.programs;
        return { ...links, programs: { ...links.programs, [id]: { ...link, token } } };
      });
    }
    // There may be a new one all the same, and the one on show would open nothing.
    else if (answer.state !== 'refused') this.asked.again();
    if (answer.state === 'timeout') void answer.late?.then(() => this.asked.again());
  }
}
