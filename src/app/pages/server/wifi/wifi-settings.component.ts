import { Component, computed, inject, signal } from '@angular/core';
import { getInternet, readInternet } from '../../../areas/server/internet-commands';
import { setNetworkSettings, type NetworkSettings } from '../../../areas/server/network-commands';
import {
  getNetworks,
  readNetworks,
  type WlanScanResult,
} from '../../../areas/server/wifi-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import type { InputResult } from '../../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { SaveComponent } from '../../../controls/settings/save.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { StateComponent } from '../../../controls/state/state.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { injectDraft } from '../../../core/editing/draft';
import { FieldFaults } from '../../../core/editing/field-faults';
import { injectSaving } from '../../../core/editing/saving';
import { Converters } from '../../../core/format/converters';
import type { LabelText } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { injectAsked } from '../../../core/transport/asked';
import { listOf, recordOf, textOf } from '../../../core/values';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { AbsentServerComponent } from '../absent-server.component';
import { injectChosenServer } from '../chosen-server';
import { mayBeGone } from '../cut-off';
import { injectNetwork } from '../network';
import { WifiNetworksComponent } from './wifi-networks.component';

/** Its own Wi-Fi, or the name and password of the one that it joins. */
interface Way {
  readonly isHotspot: boolean;
  readonly ssid: string;
  readonly pw: string;
}

/** What can be changed here, of all settings of the network. */
interface Wifi {
  /** Lists are edited whole: the name of one network and the password of another would cut the server off. */
  readonly way: readonly [Way];
  readonly v_wlan0_channel?: number | string;
  readonly v_wlan0_country_code?: string;
  readonly isBridge: boolean;
}

const isOne = (value: unknown) => String(value) === '1';

/** The server either opens a Wi-Fi of its own or joins another one. Through the cloud this is only shown. */
@Component({
  selector: 'app-wifi-settings',
  imports: [
    AbsentServerComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    MachineChoiceComponent,
    NoAnswerComponent,
    OvCheckboxComponent,
    OvSelectPpComponent,
    PageComponent,
    SaveComponent,
    StateComponent,
    WifiNetworksComponent,
  ],
  templateUrl: './wifi-settings.component.html',
  styleUrl: './wifi-settings.component.css',
  providers: [FieldFaults],
})
export class WifiSettingsComponent {
  private readonly converters = inject(Converters);
  protected readonly server = injectChosenServer();

  protected readonly network = injectNetwork(this.server);
  protected readonly networks = injectAsked(
    () => (this.server.isOnFarmNetwork() ? getNetworks(this.server.address()) : undefined),
    {
      renewed: this.server.renewed,
      answers: {
        EVENT_WLAN_SCAN_RESULTS: (told) =>
          this.server.hasTold(told) ? readNetworks(told.data) : undefined,
      },
    },
  );
  private readonly internet = injectAsked(
    () => (this.server.isThere() ? getInternet(this.server.address()) : undefined),
    {
      renewed: this.server.renewed,
      answers: {
        EVENT_INTERNET: (told) =>
          this.server.hasTold(told) ? readInternet(told.data, told) : undefined,
      },
    },
  );
  /** Nothing is said of it until it is known. */
  protected readonly isOnline = computed(() => {
    const internet = this.internet.data()?.settings['internet'];
    return internet === undefined ? undefined : isOne(internet);
  });

  private readonly wifi = computed((): Wifi | undefined => {
    const known = this.network.data()?.settings;
    if (!known) return undefined;
    return {
      way: [
        {
          isHotspot: isOne(known['v_wlan0_hotspot']),
          ssid: known.v_wlan0_ssid ?? '',
          pw: known.v_wlan0_pw ?? '',
        },
      ],
      v_wlan0_channel: known.v_wlan0_channel,
      v_wlan0_country_code: known.v_wlan0_country_code,
      isBridge: isOne(known['v_wlan0_forwarding']),
    };
  });
  protected readonly draft = injectDraft(this.wifi, {
    id: () => this.server.address().velmora,
    tell: ({ way: [way], ...wifi }) => [
      ['NAV_Wlan', this.modeOf(way.isHotspot).value],
      ['ssid', way.ssid || '-'],
      ['login_wlan_password', way.pw ? '•'.repeat(8) : '-'],
      ['wireless_channel', String(wifi.v_wlan0_channel ?? '-')],
      ['wlan_country', wifi.v_wlan0_country_code ?? '-'],
      ['lan_wlan_bridge', this.converters.getLabel(wifi.isBridge ? 'on' : 'off')],
    ],
  });
  private readonly newPlace = signal<LabelText | undefined>(undefined);
  protected readonly move = computed(() => (mayBeGone(this.saving) ? this.newPlace() : undefined));
  protected readonly saving = injectSaving(
    this.draft,
    async ({ way, isBridge, ...fields }, ask) => {
      const [{ isHotspot, ssid, pw }] = way;
      const settings: NetworkSettings = {
        ...this.network.data()?.settings,
        ...fields,
        v_wlan0_hotspot: isHotspot ? 1 : 0,
        v_wlan0_ssid: ssid,
        v_wlan0_pw: pw,
        v_wlan0_forwarding: isBridge ? 1 : 0,
      };
      this.newPlace.set(this.placeOf(way[0]));
      await ask(setNetworkSettings(settings, 'v_wlan0', this.server.address()));
    },
    {
      fault: () => this.missing(),
      isMeant: () => this.leaveUnseen(),
      isSentOnce: true,
      of: () => this.server.address().velmora,
      staysInView: true,
    },
  );

  protected readonly modes = [this.modeOf(true), this.modeOf(false)];
  protected readonly channels = Array.from({ length: 11 }, (_, index) => index + 1);
  protected readonly countries = computed(() => {
    const { list } = recordOf(this.network.data()?.settings['v_wlan0_country_codes']);
    return listOf(list).flatMap((code) => textOf(code) ?? []);
  });
  protected readonly hotspotName = computed(() =>
    textOf(this.network.data()?.state['wlan0_hotspot_ssid']),
  );
  /** Whatever is entered below. */
  protected readonly joined = computed(() => this.wifi()?.way[0].ssid);
  protected readonly isScanning = computed(() =>
    isOne(this.network.data()?.state['wlan0_manual_scan_activ']),
  );

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-wifi';
  }

  /** Whoever reaches the server by its Wi-Fi has to follow it into the other one. */
  private placeOf({ isHotspot, ssid }: Way): LabelText | undefined {
    const before = this.wifi()?.way[0];
    const isSame = before?.isHotspot === isHotspot && before.ssid === ssid;
    const name = isHotspot ? this.hotspotName() : ssid;
    return isSame || !name ? undefined : ['server_moves_to_wifi', name];
  }

  protected modeOf(isHotspot: boolean) {
    return isHotspot
      ? {
          key: 'wlan0_hotspot_activ',
          value: this.converters.getLabel('NAV_HELP_connections_hotspot'),
        }
      : {
          key: 'wlan0_client_activ',
          value: this.converters.getLabel('NAV_HELP_connections_client'),
        };
  }

  /** A hotspot needs neither. */
  private missing(): string | undefined {
    const way = this.draft.value()?.way[0];
    if (!way || way.isHotspot) return undefined;
    if (way.ssid === '') return this.converters.getLabel('wlan_name_missing');
    return way.pw === '' ? this.converters.getLabel('wlan_password_missing') : undefined;
  }

  /** Nobody means what is not on show in this mode: the server keeps what it has. */
  private leaveUnseen(): Promise<true> {
    const [wifi, known] = [this.draft.value(), this.wifi()];
    const isHotspot = wifi?.way[0].isHotspot;
    if (known) {
      const way: Wifi['way'] = [{ ...known.way[0], isHotspot: true }];
      this.draft.change(isHotspot ? { way } : { ...known, way: wifi?.way });
    }
    return Promise.resolve(true);
  }

  /** Whoever picks a network without a known password has to type one. */
  protected selectSsid({ ssid, pw }: WlanScanResult): void {
    this.go({ ssid, pw });
  }

  protected enter(field: 'ssid' | 'pw', { value }: InputResult): void {
    this.go({ [field]: String(value) });
  }

  protected go(part: Partial<Way>): void {
    const way = this.draft.value()?.way[0];
    if (way) this.draft.change({ way: [{ ...way, ...part }] });
  }
}
