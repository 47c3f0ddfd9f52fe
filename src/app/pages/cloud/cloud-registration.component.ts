import { Component, computed, inject, signal } from '@angular/core';
import {
  getDescription,
  registerServer,
  setDescription,
  unregisterServer,
  type ServerDescription,
} from '../../areas/cloud/cloud-commands';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import type { CustomPopover } from '../../controls/input/input-field';
import { InputComponent } from '../../controls/input/input.component';
import { SaveComponent } from '../../controls/settings/save.component';
import { wordsOf, type SettingField } from '../../controls/settings/setting-field';
import { SettingFieldsComponent } from '../../controls/settings/setting-fields.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { StateComponent } from '../../controls/state/state.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { Config } from '../../core/app/config';
import { injectDraft } from '../../core/editing/draft';
import { FieldFaults } from '../../core/editing/field-faults';
import { injectSaving } from '../../core/editing/saving';
import { injectSameRecord } from '../../core/editing/same-record';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { LoginService } from '../../core/session/login-service';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk } from '../../core/transport/ask';
import { injectAsked } from '../../core/transport/asked';
import { recordOf, textOf } from '../../core/values';
import { answerOf } from '../../core/window/dialogs';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';

/** Brings the farm server that the app speaks with into a farm of the cloud, and out of it. */
@Component({
  selector: 'app-cloud-registration',
  imports: [
    IconButtonComponent,
    InputComponent,
    LabelPipe,
    NoAnswerComponent,
    PageComponent,
    SaveComponent,
    SettingFieldsComponent,
    StateComponent,
    WaitButtonComponent,
  ],
  templateUrl: './cloud-registration.component.html',
  styleUrl: './cloud-registration.component.css',
  providers: [FieldFaults],
})
export class CloudRegistrationComponent {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  private readonly sameRecord = injectSameRecord();

  protected readonly fields: readonly SettingField<ServerDescription>[] = [
    {
      name: 'velmora_description',
      label: 'velmora_description',
      kind: 'text',
      max: 255,
      mayBeEmpty: true,
      isShown: () => true,
    },
  ];
  protected readonly description = injectAsked(() => getDescription(), {
    told: {
      EVENT_VELMORA_DESCRIPTION: (known, told) => {
        const velmora_description = textOf(recordOf(told)['velmora_description']);
        return velmora_description ? { velmora_description } : known;
      },
    },
  });
  protected readonly draft = injectDraft(this.description.data, {
    tell: (description) => wordsOf(this.fields, description, this.converters),
  });
  protected readonly saving = injectSaving(
    this.draft,
    (description, ask) => ask(setDescription(description)),
    // The server does not tell that others have emptied it, and nobody is to bring it back unawares.
    { onlyChanges: true },
  );

  protected readonly cloud = computed(() => this.dataHandler.getLocalVelmoraVelnetState());
  /** The farm server tells its state on its own network only. */
  protected readonly isConnected = computed(
    () => this.dataHandler.localConnectedToVelnetOrIsCloud() && !this.login.getServerNotConnected(),
  );

  protected readonly code = signal('');
  protected readonly refusal = signal<CustomPopover>({});

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-registration';
  }

  protected async register(event: Event): Promise<void> {
    event.preventDefault();
    this.refusal.set({});
    const { state } = await this.ask(registerServer(this.code().trim()));
    if (state !== 'refused') return;
    this.refusal.set({ text: this.converters.getLabel('registration_failed'), style: 'error' });
  }

  protected async unregister(): Promise<void> {
    const { device_mac, farm_name = '' } = this.cloud();
    const isSame = this.sameRecord(farm_name, () => {
      const { device_mac, farm_name } = this.cloud();
      return { device_mac, farm_name };
    });
    const isSure = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'server_leaves_cloud',
      content_no_label: this.converters.getExtLabel('server_leaves_farm', farm_name),
      ok_button: 'unregister_server',
    });
    if (!isSure || !(await isSame())) return;
    // It takes another code to come back.
    this.code.set('');
    await this.ask(unregisterServer(device_mac), { tellRefusal: true });
  }
}
