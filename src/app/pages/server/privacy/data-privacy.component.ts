import { Component, inject } from '@angular/core';
import { isToldBy } from '../../../areas/server/addressing';
import {
  getInternet,
  readInternet,
  setInternet,
  type InternetSettings,
} from '../../../areas/server/internet-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { SaveComponent } from '../../../controls/settings/save.component';
import { wordsOf, type SettingField } from '../../../controls/settings/setting-field';
import { SettingFieldsComponent } from '../../../controls/settings/setting-fields.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { isTicked } from '../../../controls/toggle/toggle';
import { Config } from '../../../core/app/config';
import { injectDraft } from '../../../core/editing/draft';
import { injectSaving } from '../../../core/editing/saving';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { injectAsked } from '../../../core/transport/asked';
import { isSet } from '../../../core/values';
import { answerOf } from '../../../core/window/dialogs';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';

/** What the farm server that the app speaks with may do over the internet. */
@Component({
  selector: 'app-data-privacy',
  imports: [
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    PageComponent,
    SaveComponent,
    SettingFieldsComponent,
  ],
  template: `
    <app-page label="DSGVO" icon="codes-of-law-white">
      <section class="card">
        <h2>{{ 'NAV_Settings_Interfaces' | label }} - {{ 'DSGVO' | label }}</h2>
        <app-no-answer [to]="internet" />
        <app-setting-fields [fields]="fields" [draft]="draft" />
        <div class="notice">
          <span>{{ 'DSGVO' | label }}</span>
          <button type="button" class="button" (click)="showPrivacyNotice()">
            <app-icon name="info" />{{ 'display' | label }}
          </button>
        </div>
        @if (internet.hasData()) {
          <app-save [saving]="saving" />
        }
      </section>
    </app-page>
  `,
  styles: `
    .notice {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-8) var(--space-16);
      padding: var(--space-12) 0;
      font-weight: 600;
    }
  `,
})
export class DataPrivacyComponent {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly permissions = inject(PermissionsService);

  protected readonly internet = injectAsked(() => getInternet(), {
    told: {
      EVENT_INTERNET: (known, told) =>
        isToldBy(known, told) && isSet(told.data) ? readInternet(told.data, known) : known,
    },
  });
  protected readonly draft = injectDraft(() => this.internet.data()?.settings, {
    tell: (settings) => wordsOf(this.fields, settings, this.converters),
  });
  protected readonly saving = injectSaving(
    this.draft,
    (settings, ask) => ask(setInternet(settings)),
    { isMeant: () => this.mayCutOff() },
  );

  protected readonly fields = [
    this.choice('v_internet_access', 'v_internet_access'),
    this.choice('v_internet_cloud', 'v_internet_cloud'),
    this.choice('v_internet_remote', 'remote_control'),
  ];

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-privacy';
  }

  /** What a server does not know keeps its name, and nothing to choose. */
  private choice(
    name: keyof InternetSettings & string,
    label: SettingField<InternetSettings>['label'],
  ): SettingField<InternetSettings> {
    return {
      name,
      label,
      kind: 'choice',
      offers: () => [
        { key: 1, value: this.converters.getLabel('on') },
        { key: 0, value: this.converters.getLabel('off') },
      ],
      isShown: () => true,
      isLocked: (settings) => settings[name] === undefined,
    };
  }

  /** Whoever is connected by the cloud could not undo it. */
  private async mayCutOff(): Promise<boolean> {
    const { v_internet_access, v_internet_cloud } = this.draft.value() ?? {};
    const staysThere = isTicked(v_internet_access ?? 1) && isTicked(v_internet_cloud ?? 1);
    if (!this.permissions.isCloud() || staysThere) return true;
    const answer = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'server_leaves_cloud',
      content: 'server_leaves_cloud_why',
      ok_button: 'switch_off',
    });
    return answer !== undefined;
  }

  protected showPrivacyNotice(): void {
    void answerOf(this.config, {
      type: 'privacy_dialog',
      header: 'privacy_header',
      cancel_button: 'cancel',
    });
  }
}
