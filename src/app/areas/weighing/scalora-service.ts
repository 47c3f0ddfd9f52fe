/**
 * The weighings of the farm, by scale: each by its MAC, and "CLOUD" for those that the cloud keeps. The
 * registry of machines asks for them when a scale comes online; what arrives is kept here.
 */
import { signal } from '@angular/core';
import { filter, firstValueFrom } from 'rxjs';
import { inTime } from '../../core/in-time';
import { Changes } from '../../core/store/changes';
import type { Device } from '../../core/store/device-records';
import { keyOf } from '../../core/store/tables';
import type { ServerMessage } from '../../core/transport/protocol';
import { intOf, isRecord, listOf, numberOf, recordOf } from '../../core/values';
import type { Services } from '../../services';
import { readAnalysedCalf, readAnalysis } from './analysis-readers';
import { CalfRequests, type Outcome } from './calf-requests';
import { ScaleRetries } from './scale-retries';
import { changedList, withLater, type WeighingList } from './weighing-list';
import type {
  AnalysedCalf,
  DataproviderConfig,
  TemporaryId,
  WeighingAnalysis,
  WeighingConfig,
  WeighingEntry,
} from './weighing-records';
import { identityOf, roundWeight, shownWeight, type ShownWeighing } from './weight-display';

type Needs = Pick<
  Services,
  'config' | 'converters' | 'dataHandler' | 'devicesService' | 'login' | 'wsHandler'
>;

/** What is known of one scale. Whatever changes is another object than before. */
interface ScaleData {
  weighings?: WeighingList;
  /** Others may have changed them since, while nobody could tell. */
  areOld?: boolean;
  /** Those of the time in which the whole list is awaited: it may have been written before them. */
  later?: WeighingList;
  /** By ear tag. */
  calves?: ReadonlyMap<string, AnalysedCalf>;
  analysis?: WeighingAnalysis;
  provider?: DataproviderConfig;
}

interface Colours {
  config: WeighingConfig;
  byId: ReadonlyMap<string, TemporaryId>;
}

export class ScaloraService {
  private services!: Needs;
  private readonly changes = new Changes();
  private readonly scales = new Map<string, ScaleData>();
  /** By the MAC of the scale, also of those that keep their weighings in the cloud. */
  private readonly colours = new Map<string, Colours>();
  private readonly requests = new Map<string, CalfRequests>();
  private readonly retries = new ScaleRetries((message) => this.services.wsHandler.send(message));
  private farm?: string;

  /** The scale that somebody has chosen: one choice for all pages. */
  readonly active_scalora = signal<string | undefined>(undefined);

  initClasses(services: Needs): void {
    this.services = services;
    services.dataHandler.getMessage().subscribe(({ state, data }) => {
      switch (state) {
        case 'EVENT_LOGOUT':
          return this.clearData();
        case 'SELECT_FARM':
          return this.selectFarm();
        case 'ONLINE_STATE_CHANGED':
          if (!this.isOnline()) this.noteInterruption([...this.scales.keys()]);
          return this.requests.forEach((requests) => void requests.run());
        case 'GET_DEVICES':
          return this.noteInterruption(this.silentScales());
        case 'EVENT_pj_api:list_weighing':
          return this.setListWeighing(data);
        case 'pj_api:list_weighing':
          this.setListWeighing(data);
          return this.retries.verifyRequest(data);
        case 'pj_api:weighing_config':
          this.setWeighingConfig(data);
          return this.retries.verifyRequest(data);
        case 'pj_analyse:weighing_analyse':
          this.setWeighingAnalyse(data);
          return this.retries.verifyRequest(data);
        case 'dataprovider:config':
          this.setDataproviderConfig(data);
          return this.retries.verifyRequest(data);
        case 'pj_analyse:list_calves':
          this.setListCalves(data);
          return this.retries.verifyRequest(data);
        case 'pj_analyse:list_calves_analysed':
          this.setListCalvesAnalysed(data);
          return this.retries.verifyRequest(data);
      }
    });
  }

  // What is known of a scale. Nothing until it has told.

  /** Newest first, as far as the scale keeps to it. */
  getListWeighings(pj: string): WeighingList | undefined {
    return this.known(pj).weighings;
  }

  /**
   * After an interruption each scale tells its weighings anew: this waits for them, and gives whether they
   * have come. Pages then know at once what they else hear of a moment later.
   */
  async hearWeighings(pj: string, patience: number): Promise<boolean> {
    const areKnown = () => !this.scales.get(pj)?.areOld;
    if (!areKnown()) {
      const messages = this.services.dataHandler.getMessage();
      await inTime(firstValueFrom(messages.pipe(filter(areKnown))), patience);
    }
    this.changes.tell();
    return areKnown();
  }

  getListCalvesAnalysed(pj: string): ReadonlyMap<string, AnalysedCalf> | undefined {
    return this.known(pj).calves;
  }

  getWeighingAnalyse(pj: string): WeighingAnalysis | undefined {
    return this.known(pj).analysis;
  }

  getDataproviderConfig(pj: string): DataproviderConfig | undefined {
    return this.known(pj).provider;
  }

  pjHasClusterActive(pj: string): boolean {
    return this.getSetting(pj, 'v_Cluster_active') === 1;
  }

  pjHasControlDaysActive(pj: string): boolean {
    return [1, 2, 3, 4].some((day) => this.getSetting(pj, `v_Control${day}_active`) === 1);
  }

  /** A setting of the scale's analysis, such as "v_Control1_age". */
  getSetting(pj: string, name: string): number | undefined {
    return settingOf(this.getDataproviderConfig(pj), name);
  }

  /** The scale is being asked, or was busy and is asked again soon: nobody else needs to. */
  isAsking(pj: string): boolean {
    this.changes.watch();
    return this.retries.isWaitingFor(pj) || (this.requests.get(pj)?.isAsking() ?? false);
  }

  // The colours by which scales tell calves without ear tag

  getWeighingConfigAsArray(mac: string | undefined): WeighingConfig | undefined {
    this.changes.watch();
    return this.colours.get(mac ?? '')?.config;
  }

  getWeighingConfig(mac: string | undefined, id: unknown): TemporaryId | undefined {
    this.changes.watch();
    return this.colours.get(mac ?? '')?.byId.get(keyOf(id));
  }

  getTemporaryColour({ mac, id_data }: WeighingEntry): string {
    return this.getWeighingConfig(mac, id_data?.id_temporary)?.colour ?? '';
  }

  // Which scales there are

  /** The cloud keeps weighings of this farm. */
  isCloudServed(): boolean {
    return this.getSetting('CLOUD', 'v_internet_cloud') === 1;
  }

  /**
   * The scales that keep their weighings themselves; with `all` those of the cloud too. One without a
   * name goes by its serial number.
   */
  getScales(all = false): Device[] {
    return this.services.devicesService
      .getScaloraDevices()
      .filter((scale) => all || settingOf({ data: scale.settings }, 'v_internet_cloud') !== 1)
      .map((scale) => ({
        ...scale,
        device_name: scale.device_name || keyOf(recordOf(scale.settings?.['v_SN'])['value']),
      }));
  }

  setScalora(pj: string | undefined): void {
    this.active_scalora.set(pj);
  }

  // How weighings read

  /** A copy with what tables show, sort and filter by. */
  getWeightObj(entry: WeighingEntry): ShownWeighing {
    const { converters, dataHandler } = this.services;
    // Some scales send it as text.
    const weight = numberOf(entry.weight);
    const weight_sort = shownWeight(weight, converters, dataHandler.getSettings());
    // There are thousands of them, and the build makes spreading slow.
    return Object.assign({}, entry, identityOf(entry, converters), { weight, weight_sort });
  }

  /** A weight in the farm's unit, in the steps in which scales show it. */
  modifyWeightsForDisplay(value: number): number {
    return roundWeight(value, this.services.dataHandler.getSettings());
  }

  /** Bounds of a weight cluster, given in kg: " (40 kg - 45.4 kg)". */
  getClusterNameAdditive(bounds: readonly number[]): string {
    const { converters } = this.services;
    const { weight } = converters.measures;
    const [lower, upper] = bounds.map((bound) => {
      const value = this.modifyWeightsForDisplay(weight.shown(bound) ?? NaN);
      return `${converters.writeDecimals(value)}\u00a0${weight.unit}`;
    });
    return ` (${lower} - ${upper})`;
  }

  // What scales tell

  private setListWeighing({ pj, data, mqtt_return }: ServerMessage): void {
    if (!pj || !isRecord(data)) return;
    const { weighings, areOld, later = [] } = this.scales.get(pj) ?? {};
    const isBusy = intOf(mqtt_return) === 1;
    const changed = weighings && changedList(pj, weighings, data, isBusy);
    if (data['action'] !== 'replace') {
      const isAwaited = areOld || !weighings;
      return this.change(pj, {
        weighings: changed,
        later: isAwaited ? changedList(pj, later, data) : [],
      });
    }
    const told = changed ?? changedList(pj, undefined, data);
    this.change(pj, {
      weighings: told && withLater(told, later),
      areOld: areOld && isBusy,
      later: isBusy ? later : [],
    });
  }

  private noteInterruption(scales: readonly string[]): void {
    for (const pj of scales) {
      const known = this.scales.get(pj);
      if (known?.weighings) this.scales.set(pj, { ...known, areOld: true });
    }
  }

  private silentScales(): string[] {
    const scales = this.services.devicesService.getScaloraDevices();
    return scales.filter(({ state }) => state !== 'ONLINE').map(({ device_mac }) => device_mac);
  }

  private isOnline(): boolean {
    return this.services.login.getOnlineState() === 'LOGGED_IN_ONLINE';
  }

  /** What a busy scale has told before stays until it has something new. */
  private setWeighingAnalyse({ pj, data, mqtt_return }: ServerMessage): void {
    const analysis = isRecord(data) ? readAnalysis(data) : undefined;
    if (intOf(mqtt_return) === 1 && !analysis?.overview_absolute) return;
    this.change(pj, { analysis });
  }

  /** The cloud answers with those of all its scales. */
  private setWeighingConfig({ pj, data }: ServerMessage): void {
    if (!pj || !isRecord(data)) return;
    const configs = pj === 'CLOUD' ? Object.entries(data) : [[pj, data] as const];
    for (const [mac, value] of configs) {
      const config: WeighingConfig = recordOf(value);
      const ids = listOf(config.temporaryIds).filter(isRecord) as TemporaryId[];
      this.colours.set(mac, { config, byId: new Map(ids.map((id) => [keyOf(id.id), id])) });
    }
    this.changes.tellSometimes();
  }

  /** A scale whose weighings are kept elsewhere has none of its own, and so has the cloud. */
  private setDataproviderConfig({ pj, data }: ServerMessage): void {
    const provider: DataproviderConfig = recordOf(data);
    const isInCloud = settingOf(provider, 'v_internet_cloud');
    if (!pj || (isInCloud !== 0 && isInCloud !== 1)) return;
    if ((isInCloud === 1) === (pj === 'CLOUD')) return this.change(pj, { provider });
    this.scales.delete(pj);
    this.changes.tellSometimes();
  }

  private setListCalves({ pj, data, mqtt_return }: ServerMessage): void {
    const { list } = recordOf(data);
    if (!pj || !Array.isArray(list)) return;
    const loms = new Set(list.map(keyOf).filter(Boolean));
    const { calves } = this.scales.get(pj) ?? {};
    // A busy scale has not named all of them.
    if (calves && intOf(mqtt_return) !== 1) {
      this.change(pj, { calves: new Map([...calves].filter(([lom]) => loms.has(lom))) });
    }
    this.requestsOf(pj).setCalves(loms);
  }

  private setListCalvesAnalysed({ pj, data, token }: ServerMessage): void {
    if (!pj || !isRecord(data)) return;
    const { calves } = this.scales.get(pj) ?? {};
    const { list, lom, data: calf } = data;
    if (isRecord(list)) {
      // Only a batch that was asked for has a token, and is a part of all calves.
      const known = token ? (calves ?? []) : [];
      const told = Object.entries(list).flatMap(([lom, calf]) =>
        isRecord(calf) ? [[lom, readAnalysedCalf(calf)] as const] : [],
      );
      this.change(pj, { calves: new Map([...known, ...told]) });
    } else if (keyOf(lom) && isRecord(calf)) {
      const changed = new Map(calves);
      if (intOf(calf['deleted']) === 0) changed.set(keyOf(lom), readAnalysedCalf(calf));
      else changed.delete(keyOf(lom));
      this.change(pj, { calves: changed });
    }
  }

  private requestsOf(pj: string): CalfRequests {
    const requests =
      this.requests.get(pj) ??
      new CalfRequests(
        () => this.isOnline(),
        (loms) => this.askForCalves(pj, loms),
      );
    this.requests.set(pj, requests);
    return requests;
  }

  private askForCalves(pj: string, list: readonly string[]): Promise<Outcome> {
    const cmd = 'pj_analyse:list_calves_analysed';
    return new Promise((resolve) => {
      this.services.wsHandler.sendWithResponse(
        { cmd, data: { answer_type: 'response', list }, pj },
        (reply, state) => {
          if (reply?.data && intOf(reply.mqtt_return) === 0) resolve('done');
          else resolve(state === 'TIMEOUT' ? 'timeout' : 'failed');
        },
        10000,
      );
    });
  }

  private known(pj: string): ScaleData {
    this.changes.watch();
    return this.scales.get(pj) ?? {};
  }

  private change(pj: string | undefined, part: ScaleData): void {
    if (!pj) return;
    this.scales.set(pj, { ...this.scales.get(pj), ...part });
    this.changes.tellSometimes();
  }

  /** Whoever comes back to the same farm finds its weighings, of which nobody would tell again. */
  private selectFarm(): void {
    const farm = keyOf(this.services.config.getTechnicianFarmId());
    if (farm !== this.farm) this.clearData();
    this.farm = farm;
  }

  private clearData(): void {
    this.scales.clear();
    this.colours.clear();
    this.requests.forEach((requests) => requests.end());
    this.requests.clear();
    this.retries.clear();
    this.active_scalora.set(undefined);
    this.changes.tell();
  }
}

const settingOf = ({ data }: { data?: unknown } = {}, name: string) =>
  intOf(recordOf(recordOf(data)[name])['value']);
