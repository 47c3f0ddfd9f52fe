/**
 * The farm's machines: on-farm servers, feeders with their controllers, taxis, hub and scales, and
 * what they report about themselves.
 */
import { signal } from '@angular/core';
import type { Services } from '../../services';
import type { SelectItem } from '../window/dialogs';
import type { CommandMessage, FeederAddress, ServerMessage } from '../transport/protocol';
import { intOf, isRecord, isSet, recordOf, textOf } from '../values';
import { Changes } from './changes';
import { deviceName, nameFeeder } from './device-names';
import { readIntegers, readStations } from './device-readers';
import type { Device, DeviceTree, Feeder, StatusCode, SystemStatusSummary } from './device-records';
import { DeviceRegistry } from './device-registry';
import { isVersion } from './device-versions';
import { statusCodes, summarizeStatus } from './feeder-status';
import { askForWeights, askScale, firstRequests, seen } from './first-requests';
import { StateAge } from './state-age';
import { scalesOf, someFeedsConcentrate, weighingStations } from './station-checks';
import { LazyWrite } from './lazy-write';
import { table } from './tables';

type Needs = Pick<
  Services,
  'config' | 'converters' | 'dataHandler' | 'login' | 'storage' | 'wsHandler'
>;

export class DevicesService {
  private services!: Needs;
  private readonly registry = new DeviceRegistry();
  private readonly changes = new Changes();
  private readonly cache = new LazyWrite(() => {
    this.noteSeen();
    return this.services.storage.saveDelayed('GET_DEVICES', this.registry.tree);
  });
  /** The cloud's weighings are asked for once after each time offline. */
  private app_was_offline = true;
  /** In which weights are read; nothing before the first settings. */
  private units?: string;
  private readonly stateAge = new StateAge();
  private readonly preselected = signal<{ feeder_mac?: string; device_mac?: string }>({});

  initClasses(services: Needs): void {
    this.services = services;
    services.dataHandler.getMessage().subscribe(({ state, data }) => this.hear(state, data));
  }

  // The registry

  /** Only a list that the server sent is worth asking the machines for more (`verify`). */
  setDevices(devices: unknown, verify: boolean): void {
    const { registry } = this;
    const before = new Map(Array.from(registry.devices, ([mac, device]) => [mac, seen(device)]));
    this.noteSeen();
    registry.merge(devices);
    this.changes.tell();
    if (verify) {
      this.stateAge.renewed();
      this.services.dataHandler.clearCalvesOf((address) => this.feederHasLeft(address));
      const { message_categories_parsed } = this.services.dataHandler.getSettings();
      const requests = [...registry.devices].flatMap(([mac, device]) =>
        firstRequests(device, before.get(mac), message_categories_parsed),
      );
      // A server answers for all its taxis.
      this.ask([
        ...new Map(requests.map((request) => [JSON.stringify(request), request])).values(),
      ]);
    }
    if (this.app_was_offline && this.services.login.getOnlineState() === 'LOGGED_IN_ONLINE') {
      this.app_was_offline = false;
      this.ask(askScale('CLOUD'));
    }
    this.services.dataHandler.sendMessageCallback('GET_DEVICES', registry.tree);
    this.services.dataHandler.sendMessageCallback('GET_FEEDER', registry.feedersByMac());
    this.cache.now();
  }

  clearDevices(): void {
    this.registry.clear();
    this.stateAge.renewed();
    this.changes.tell();
    this.cache.cancel();
  }

  setDevicesAndFeederOffline(): void {
    this.noteSeen();
    this.registry.setOffline();
    this.stateAge.interrupted();
    this.changes.tell();
  }

  /**
   * Unix seconds since when the states of the machines, and all that they report, may not hold any
   * more; nothing while they are up to date. Until then an "OFFLINE" in a record means nothing.
   */
  getStatesAsOf(): number | undefined {
    return this.stateAge.asOf();
  }

  private noteSeen(): void {
    if (this.getStatesAsOf() === undefined) this.registry.noteSeen();
  }

  /** For states that come from the storage. */
  setStatesAsOf(time: number | undefined): void {
    this.stateAge.interrupted(time);
  }

  /** The registry as screens read it. */
  private get known(): DeviceRegistry {
    this.changes.watch();
    return this.registry;
  }

  /** The device tree of the last list. */
  getDevices(): DeviceTree {
    return this.known.tree;
  }

  /** The farm has named its machines. */
  areListed(): boolean {
    return Object.keys(this.getDevices()).length > 0;
  }

  /** It was taken off the farm. `velmora` is the server that served it. */
  hasLeft(mac: string | undefined, velmora?: string): boolean {
    return this.known.hasLeft(mac, velmora);
  }

  /** A list without any feeder says nothing of them. */
  feederHasLeft({ feeder, vorda_feeder, velmora }: FeederAddress): boolean {
    return this.known.feeders.size > 0 && this.hasLeft(feeder || vorda_feeder, velmora);
  }

  getDevice(mac: string | undefined): Device | undefined {
    return this.known.devices.get(mac ?? '');
  }

  getFeeder(mac: string | undefined): Feeder | undefined {
    return this.known.feeders.get(mac ?? '');
  }

  getFeedersAsArray(): Feeder[] {
    return this.known.orderedFeeders;
  }

  getVordaFeedersAsArray(): Feeder[] {
    return this.known.orderedFeeders.filter(({ vorda_api }) => vorda_api);
  }

  getDvxDevices(): Device[] {
    return this.known.ofType('API');
  }

  getVordaDevices(): Device[] {
    return this.known.ofType('VORDA');
  }

  getVelmoraDevices(): Device[] {
    return this.known.ofType('VL');
  }

  /**
   * The farm server that the app on the farm network speaks with. It tells who it is together with how it
   * stands with the cloud; one that has not yet is known as long as it is the only one.
   */
  getConnectedServer(): Device | undefined {
    const servers = this.getVelmoraDevices();
    const { device_mac } = this.services.dataHandler.getLocalVelmoraVelnetState();
    const named = device_mac && servers.find((server) => server.device_mac === device_mac);
    return named || (servers.length === 1 ? servers[0] : undefined);
  }

  getPvn4Devices(): Device[] {
    return this.known.ofType('PVN4');
  }

  getLumoraDevices(): Device[] {
    return this.known.ofType('LM');
  }

  /** The scales, in the order first seen. */
  get scalora_devices(): Device[] {
    return this.getScaloraDevices();
  }

  getScaloraDevices(): Device[] {
    return this.known.ofType('PJ');
  }

  getDvxAndVordaDevices(): DeviceTree {
    return this.known.controllers();
  }

  hasDvxDevices(): number {
    return this.getDvxDevices().length;
  }

  hasVordaDevices(): number {
    return this.getVordaDevices().length;
  }

  getDeviceTypes(): Record<string, string> {
    return this.known.types;
  }

  /** The on-farm servers that serve milk taxis. */
  getVelmoraPvnDevices(): Device[] {
    return this.getVelmoraDevices().filter(({ settings }) =>
      isSet(settings?.hostadapter_available),
    );
  }

  pvn4HasSetting(key: string, key2 = key): boolean {
    return this.getPvn4Devices().some(
      ({ settings }) => isSet(settings?.[key]) && isSet(settings?.[key2]),
    );
  }

  getAPIVersion(mac: string): number | string | undefined {
    return this.getDvxAndVordaDevices()[mac]?.version;
  }

  getPacketVersion(mac: string): number | undefined {
    return this.getDvxAndVordaDevices()[mac]?.packet_version;
  }

  isVersion(value: unknown, min: unknown, max: unknown): boolean {
    return isVersion(value, min, max);
  }

  getApiOrVordaApiMac(record: FeederAddress): string | undefined {
    return record.api || record.vorda_api;
  }

  getFeederOrVordaFeederMac(record: FeederAddress): string | undefined {
    return record.feeder || record.vorda_feeder;
  }

  apiHasFeeder(address: FeederAddress): Feeder | undefined {
    return this.known.findFeeder(address);
  }

  getDvxOrVordaDeviceByFeederMac(mac: string): Device | undefined {
    const device = Object.values(this.getDvxAndVordaDevices()).find(({ feeder }) => feeder?.[mac]);
    return device && this.services.converters.copy(device);
  }

  getDeviceName(device: Device | undefined): string {
    return deviceName(device, (key) => this.services.converters.getLabel(key));
  }

  /** Names each feeder of the list in place. */
  getFeedersNamesAndIDs(list: Feeder[]): Feeder[] {
    const controllers = this.getDvxAndVordaDevices();
    for (const feeder of list) nameFeeder(feeder, controllers);
    return list;
  }

  setActiveTabByFeedersArray(): { feeders: Feeder[]; active_tab?: string } {
    const feeders = this.services.converters.copy(this.getFeedersAsArray());
    // Online feeders come first.
    return { feeders, active_tab: feeders[0]?.feeder_mac };
  }

  setPreSelectedFeeder(feeder_mac?: string, device_mac?: string): void {
    this.preselected.update((known) => ({
      feeder_mac: feeder_mac || known.feeder_mac,
      device_mac: device_mac || known.device_mac,
    }));
  }

  getPreSelectedFeeder(): string | undefined {
    return this.preselected().feeder_mac;
  }

  getPreSelectedDevice(): string | undefined {
    return this.preselected().device_mac;
  }

  /** Asks only where there are several. Closing the choice without a pick calls the other one. */
  selectVelmora(
    callback: (velmora?: string, chosen?: boolean) => void,
    cancelled?: () => void,
  ): void {
    const servers = this.getVelmoraPvnDevices();
    if (servers.length < 2) return callback(servers[0]?.velmora);
    const items = servers.map((server, index) => ({
      key: `${server.device_mac}${index}`,
      velmora: server.velmora,
      value: this.getDeviceName(server) || server.device_mac,
    }));
    this.services.config.openModal({
      type: 'select_mobile',
      header: 'Velmora',
      content: { obj_array: items, selected_object: items[0] },
      max_screen_size: true,
      callback: (item?: SelectItem & { velmora?: string }) =>
        item ? callback(item.velmora, true) : cancelled?.(),
    });
  }

  isEveryFeederOnline(): boolean {
    return this.known.everyFeederOnline;
  }

  // What each feeder reports about itself

  setEquipment(address: FeederAddress, data: unknown): void {
    this.report(address, { equipment: readIntegers(data) });
  }

  setOptions(address: FeederAddress, data: unknown): void {
    this.report(address, { options: readIntegers(data) });
  }

  setMilkUsage(address: FeederAddress, flag: 0 | 1): void {
    this.report(address, { milk_usage: flag });
  }

  /** A feeder is online a little before it has told its calves again. */
  hasToldCalves(mac: string | undefined): boolean {
    const { has_told_calves, has_told_list } = this.getFeeder(mac) ?? {};
    return Boolean(has_told_calves && has_told_list);
  }

  /** True for what a feeder tells first since it is online. */
  setCalvesTold(address: FeederAddress, told: 'has_told_calves' | 'has_told_list'): boolean {
    const feeder = this.apiHasFeeder(address);
    // Lists come every few seconds, and only the first one is news.
    const isFirst = feeder !== undefined && !feeder[told];
    if (isFirst) this.report(address, { [told]: true });
    return isFirst;
  }

  setSystemStatus(message: ServerMessage): void {
    if (isRecord(message.data)) this.report(message, { system_status: message.data });
  }

  setSettingsStation(message: ServerMessage): void {
    const feeder = this.getFeeder(this.getFeederOrVordaFeederMac(message) ?? '');
    if (!feeder || !isRecord(message.data)) return;
    const station = intOf(message.STATION);
    if (station === undefined) feeder.stations = readStations(message.data);
    else (feeder.stations ??= table())[station] = message.data;
    this.changes.tell();
    // Screens expect one post for each station that weighs.
    weighingStations(this.getFeedersAsArray()).forEach(() =>
      this.services.dataHandler.sendMessageCallback('STATION_MODE_SCALE'),
    );
    if (this.getOneStationHasConcentrate()) {
      this.services.dataHandler.sendMessageCallback('STATION_MODE_CONCENTRATE');
    }
    this.cache.within(1000);
  }

  getSystemStatus(): SystemStatusSummary {
    return summarizeStatus(this.getFeedersAsArray());
  }

  getStatusCodeBySource(map?: Record<string, unknown>): StatusCode[] {
    return statusCodes(map);
  }

  getOneStationHasScale(): boolean {
    return weighingStations(this.getFeedersAsArray()).length > 0;
  }

  getOneStationHasConcentrate(): boolean {
    return someFeedsConcentrate(this.getFeedersAsArray());
  }

  getHasScaleByFeeder(feeder: Feeder): boolean {
    return scalesOf(feeder).length > 0;
  }

  private ask(requests: CommandMessage[]): void {
    for (const request of requests) this.services.wsHandler.askForStores(request);
  }

  private report(address: FeederAddress, reports: Partial<Feeder>): void {
    const feeder = this.apiHasFeeder(address);
    if (!feeder) return;
    Object.assign(feeder, reports);
    this.changes.tell();
    this.cache.within(1000);
  }

  private hear(state: string, data: unknown): void {
    if (state === 'EVENT_OFFLINE') {
      this.app_was_offline = true;
      // After a logout, or the demo, the storage is that of the next user.
      if (this.services.login.getUserLoggedIn()) this.cache.flush();
      else this.cache.cancel();
    } else if (state === 'SELECT_FARM') {
      // What machines have told is forgotten, even if it is the same farm again: in its next list all
      // of them count as new, and are asked. Whoever leaves a farm clears its list.
      this.setDevicesAndFeederOffline();
      this.app_was_offline = true;
    } else if (state === 'VORDA_FEEDER_LAST_ONLINE_TIMESTAMP') {
      const event = recordOf(data);
      const device = this.getDevice(textOf(event.vorda_api) ?? '');
      const timestamp = intOf(recordOf(event.data).vorda_last_online_timestamp);
      if (!device || timestamp === undefined) return;
      device.vorda_last_online_timestamp = timestamp;
      this.changes.tell();
    } else if (state === 'GET_SETTINGS') {
      const { weight, smallweight } = recordOf(data);
      const units = JSON.stringify([weight, smallweight]);
      const areNew = this.units !== undefined && this.units !== units;
      this.units = units;
      if (areNew) this.ask([...this.registry.devices.values()].flatMap(askForWeights));
    }
  }
}
