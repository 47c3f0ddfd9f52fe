/**
 * The app's single store of what the server said about the farm, with the channel on which it tells
 * what changed. Each concern has its own file; this door joins them.
 */
import { signal } from '@angular/core';
import { Subject, type Observable } from 'rxjs';
import type { Platform } from '../../platform/platform';
import type { FeederAddress, ServerMessage } from '../transport/protocol';
import { isRecord, isSet, recordOf, type UnknownRecord } from '../values';
import type { BusData, BusMessages, BusState } from './bus-messages';
import { CalfArchive } from './calf-archive';
import { CalfStore, type CalfChanges } from './calf-store';
import { DebugLog, type DebugLogEntry } from './debug-log';
import { FarmNotifications } from './farm-notifications';
import { FarmSettings } from './farm-settings';
import { FeederReports } from './feeder-reports';
import { FeedingGroups } from './feeding-groups';
import { LabelFiles } from './label-files';
import { loggedOut, useFarm, type LoginData } from './login-data';
import { MessageBus, type BusMessage } from './message-bus';
import type { StoreNeeds } from './store-needs';
import { activate, productHelp } from './product-help';
import type {
  ArchiveCalf,
  Calf,
  CalfHistory,
  Calves,
  FeederStatistics,
  FeedingGroupList,
  GroupOptions,
  Notification,
  Settings,
  TechnicianFarms,
  UnitTable,
  UserAccess,
  VelnetState,
} from './records';

/** A demo viewer that is torn down at logout. */
export interface DemoViewer {
  destroy(): void;
}

/**
 * The parts share one bus and one services object, and they are built in the order of their
 * fields: the bus and the services stand above whatever takes them, and groups and reports above
 * the calves. What belongs to the login is one record in a signal, which changes only through note
 * or by the full reset in clearData.
 */
export class DataHandler {
  readonly help_items = productHelp();
  /**
   * Empty until initClasses fills it. The parts hold this same object, so it must be filled in
   * place; a new object would not reach them.
   */
  private readonly services = {} as StoreNeeds;
  private readonly bus = new MessageBus();
  private readonly touches = {
    start: new Subject<TouchEvent>(),
    move: new Subject<TouchEvent>(),
    end: new Subject<TouchEvent>(),
  };
  private readonly log = new DebugLog();
  private readonly login = signal(loggedOut);
  private readonly labelFiles: LabelFiles;
  private readonly farmSettings: FarmSettings;
  private readonly notifications = new FarmNotifications(this.bus, this.services);
  private readonly groups = new FeedingGroups(this.bus, this.services);
  private readonly reports = new FeederReports(this.bus, this.services);
  private readonly calves = new CalfStore(this.bus, this.services, this.groups, this.reports);
  private readonly archive = new CalfArchive();
  private feederViewer?: DemoViewer;
  private scaleViewer?: DemoViewer;

  /**
   * These two cannot be built with their fields: the label files need the platform, and the
   * settings need the label files.
   */
  constructor(platform: Platform) {
    this.labelFiles = new LabelFiles(platform.files);
    this.farmSettings = new FarmSettings(this.bus, this.labelFiles, this.services);
  }

  /**
   * Has to run before the first method that uses a service. Until then services.storage, for one,
   * is undefined, and setUserAccess with a record would throw.
   */
  initClasses(services: StoreNeeds): void {
    Object.assign(this.services, services);
  }

  get settings(): Settings {
    return this.farmSettings.current();
  }
  get units(): UnitTable {
    return this.login().units;
  }
  get user_access(): UserAccess {
    return this.login().user_access;
  }
  get user_id(): number | undefined {
    return this.getUserId();
  }
  get products(): UnknownRecord {
    return this.login().products;
  }
  get filter_notifications(): Record<string, boolean> {
    return this.notifications.filter();
  }
  get group_options(): GroupOptions {
    return this.groups.options;
  }
  get debug_log_object(): readonly DebugLogEntry[] {
    return this.log.entries();
  }

  // The message bus

  sendMessageCallback<State extends BusState>(state: State, ...data: BusData<State>): void {
    this.bus.post(state, ...data);
  }
  getMessage(): Observable<BusMessage> {
    return this.bus.messages;
  }
  debounceMessageCallbacks<State extends BusState>(
    state: State,
    data: BusMessages[State],
    delay: number,
  ): void {
    // The data comes as one value here, while postLater takes the delay first and then the data as
    // an argument list, hence the wrapping in an array.
    this.bus.postLater(state, delay, ...([data] as BusData<State>));
  }
  onTouchStart(): Observable<TouchEvent> {
    return this.touches.start;
  }
  onTouchMove(): Observable<TouchEvent> {
    return this.touches.move;
  }
  onTouchEnd(): Observable<TouchEvent> {
    return this.touches.end;
  }
  /** The root screen hands every touch on. */
  touched(phase: 'start' | 'move' | 'end', event: TouchEvent): void {
    this.touches[phase].next(event);
  }
  debugLog(message: string): void {
    this.log.add(message);
  }

  // Settings and texts

  setLoginSettings(login: unknown): Promise<void> {
    // The filter is compared first, while getSettings still gives what was known before this
    // login. After takeLogin the old and the new settings could be the same, and a choice that the
    // server merely repeats could not be told from a new one.
    this.notifications.takeServerFilter(recordOf(login)['settings'], this.getSettings());
    return this.farmSettings.takeLogin(login);
  }
  restoreSettings(settings: Settings): Promise<void> {
    return this.farmSettings.restore(settings);
  }
  receiveSettings(message: ServerMessage): Promise<void> {
    this.notifications.takeServerFilter(message.data, this.getSettings());
    return this.farmSettings.receive(message);
  }
  receiveTimezone(message: ServerMessage): void {
    this.farmSettings.receiveTimezone(message);
  }
  setSettings(settings: Settings): void {
    this.farmSettings.set(settings);
  }
  getSettings(): Settings {
    return this.settings;
  }
  loadTranslations(code: string): Promise<boolean> {
    return this.farmSettings.pickLanguage(code);
  }
  expectTranslations(code: string): void {
    this.labelFiles.expect(code);
  }
  fetchLocalJsonFile(path: string): Promise<unknown> {
    return this.labelFiles.read(path);
  }
  checkIfClockNeedSync(): void {
    this.farmSettings.checkClock();
  }

  // Login data, units and rights

  setUnits(units: UnitTable): void {
    // Noted before it is posted, so a listener that calls getUnits already gets the new table.
    this.note({ units });
    this.bus.post('GET_UNITS', units);
  }
  getUnits(): UnitTable {
    return this.units;
  }
  setUserAccess(user_access?: UserAccess): void {
    // Anything but a record is ignored, so a message without user_access leaves the rights as they
    // were, in the store and in storage.
    if (!isRecord(user_access)) return;
    this.services.storage.saveData('GET_USER_ACCESS', user_access);
    this.note({ user_access });
  }
  setProducts(products?: UnknownRecord): void {
    if (!isRecord(products)) return;
    this.services.storage.saveData('GET_PRODUCTS', products);
    this.note({ products });
  }
  receiveFarm(message: ServerMessage): void {
    // Both are taken before SELECT_FARM goes out, so its listeners read the products and rights
    // that came with the message. The casts check nothing; the setters do, and skip what is
    // missing.
    this.setProducts(message.products as UnknownRecord | undefined);
    this.setUserAccess(message.user_access as UserAccess | undefined);
    this.bus.post('SELECT_FARM', message);
  }
  setTechnicianFarms(farms?: TechnicianFarms): void {
    this.note({ farms });
  }
  getTechnicianFarms(): TechnicianFarms | false {
    return this.login().farms ?? false;
  }
  updateTechnicianFarmLastUsage(farm_id: number | string): void {
    this.note({ farms: useFarm(this.login().farms, farm_id) });
  }
  /**
   * Without an id this stores undefined, whereas the logged-out record has -1, so a reader of
   * getUserId can meet both.
   */
  setUserId(user_id?: number): void {
    this.note({ user_id });
  }
  getUserId(): number | undefined {
    return this.login().user_id;
  }
  setUserName(user_name = ''): void {
    this.note({ user_name });
  }
  getUserName(): string {
    return this.login().user_name;
  }
  setFarmName(farm_name = ''): void {
    this.note({ farm_name });
  }
  getFarmName(): string {
    return this.login().farm_name;
  }
  setFarmId(farm_id?: number | string): void {
    this.note({ farm_id });
  }
  getFarmId(): number | string | undefined {
    return this.login().farm_id;
  }
  setLocalVelmoraVersion(local_velmora_version?: number | string): void {
    this.note({ local_velmora_version });
  }
  getLocalVelmoraVersion(): number | string | undefined {
    return this.login().local_velmora_version;
  }
  setLocalVelmoraVelnetState(message: ServerMessage): void {
    // The new state replaces the old one whole: a message without data leaves an empty record, and
    // localConnectedToVelnetOrIsCloud then goes by the environment alone.
    const velnet: VelnetState = recordOf(message.data);
    this.note({ velnet });
    this.bus.post('VELNET_STATE_CHANGED', velnet);
  }
  getLocalVelmoraVelnetState(): VelnetState {
    return this.login().velnet;
  }
  /**
   * Asks whether the connection state has a value, not which one: 'CONNECTED' and 1 both count.
   * Names are compared whole, so VELMORA.APP.LOCAL is not taken for VELMORA.APP.
   */
  localConnectedToVelnetOrIsCloud(): boolean {
    const cloud = ['VELMORA.NET', 'VELMORA.APP'];
    return (
      isSet(this.login().velnet.state) || cloud.includes(this.services.config.getEnvironment())
    );
  }
  setRegistrationToken(message: ServerMessage): void {
    this.bus.post('SET_REGISTRATION_TOKEN', message);
  }

  // Notifications

  setNotificationSettings(): void {
    this.farmSettings.shareCategories();
  }
  setFilterNotifications(filter: Record<string, boolean>): void {
    this.notifications.setFilter(filter);
  }
  receiveNotifications({ data }: ServerMessage): void {
    // A message without data does not count as told. An empty list does, since an empty array is
    // truthy: that is how having no notifications differs from not knowing yet.
    if (!data) return;
    this.services.notifications.setNotifications(data);
    this.notifications.isTold.set(true);
  }
  receiveNotification({ data }: ServerMessage): void {
    if (data) this.services.notifications.pushNotification(data);
  }
  setNotifications(list: Notification[]): void {
    this.notifications.take(list);
  }
  setNotificationData(list: Notification[]): void {
    // The copy matters: a signal tells its readers only when it gets another value, so the same
    // array, changed in place by the caller, would go unnoticed.
    this.notifications.list.set([...list]);
  }
  setNotificationsFromWsHandler(list: unknown): void {
    this.services.notifications.setNotificationObjectFromDataHandler(list);
  }
  getNotifications(): Notification[] {
    return this.notifications.list();
  }
  /** Until then an empty list says nothing. */
  hasToldNotifications(): boolean {
    return this.notifications.isTold();
  }

  // Product help and demo viewers

  resetProductHelp(): void {
    // No manual belongs to product 0, so this closes them all.
    activate(this.help_items, 0);
  }
  activateProductHelp(product_id: number | string): void {
    activate(this.help_items, product_id);
  }
  setVncDvxDemoComponent(viewer: DemoViewer): void {
    this.feederViewer = viewer;
  }
  setVncPjDemoComponent(viewer: DemoViewer): void {
    this.scaleViewer = viewer;
  }
  destroyVncDvxDemoComponent(): void {
    this.feederViewer?.destroy();
  }
  destroyVncPjDemoComponent(): void {
    this.scaleViewer?.destroy();
  }

  // Calves

  receiveCalvesList(message: ServerMessage): void {
    this.calves.receiveList(message);
  }
  receiveCalves(message: ServerMessage): void {
    this.calves.receiveAll(message);
  }
  updateCalfData(message: ServerMessage): void {
    this.calves.updateCalf(message);
  }
  receiveCalvesAlarm(message: ServerMessage): void {
    this.calves.receiveAlarms(message);
  }
  receiveCalfHistory(message: ServerMessage): void {
    this.calves.receiveHistory(message);
  }
  updateCalfHistory(message: ServerMessage): void {
    this.calves.receiveVisit(message);
  }
  setHistoryState(CALF_iso: string | undefined, flag: boolean, history?: CalfHistory): void {
    this.calves.setHistoryState(CALF_iso, flag, history);
  }
  clearHistory(message?: ServerMessage): void {
    this.calves.clearHistories(message?.api_mac);
  }
  clearCalfData(address: FeederAddress): void {
    this.calves.removeFeeder(address);
  }
  /** Of all feeders that are meant. */
  clearCalvesOf(isMeant: (feeder: FeederAddress) => boolean): void {
    this.calves.removeFeeders(isMeant);
  }
  /**
   * This is the live record, which later messages change in place, yet a computed value that reads
   * it runs again after a change. For a calf to edit, take getTempCalf.
   */
  getCalvesListIso(): Calves {
    return this.calves.calves;
  }
  /** Calves change in place: this tells which ones. After a farm is left the list is another record. */
  getCalvesChangedSince(revision: number): CalfChanges {
    return this.calves.changesSince(revision);
  }
  getCalvesInGrps(): Record<string, number> {
    return this.calves.calvesInGroups;
  }
  getLastListTimestamp(): number | undefined {
    return this.calves.lastListTime;
  }
  getTempCalf(message: FeederAddress, CALF_iso: string): Calf | undefined {
    const calf = this.calves.record(message, CALF_iso);
    // An unknown calf gives undefined without reaching the converter; otherwise the caller gets
    // what copy makes of the record, not the record itself.
    return calf && this.services.converters.copy(calf);
  }
  /** The calf table reads alarm events here; the server sends none of them. */
  getCalvesAlarmEvents(): UnknownRecord {
    return {};
  }
  setCalvesListIso(calves: unknown): void {
    this.calves.restore(calves);
  }
  saveCalvesListIso(now = false): Promise<void> {
    return this.calves.save(now);
  }
  setArchiveCalves(message: ServerMessage): void {
    this.archive.receive(message);
    // The event carries no data; listeners fetch the list with getArchiveCalves, so the message
    // has to be received first.
    this.bus.post('GET_ARCHIVE_CALVES');
  }
  getArchiveCalves(): ArchiveCalf[] {
    return this.archive.list();
  }

  // Feeders

  receiveFeederStatistics(message: ServerMessage): void {
    this.reports.receiveStatistics(message);
  }
  /** What arrived last holds, except for statistics that are not of one controller alone. */
  receivePushedStatistics(message: ServerMessage): void {
    if (!isSet(message.all)) this.reports.receiveStatistics(message);
  }
  getFeederStatistics(): Record<string, FeederStatistics> {
    return this.reports.statistics;
  }
  receiveConsumAlarm(message: ServerMessage): void {
    this.reports.receiveConsumptionAlarm(message);
  }
  getConsumAlarm(api: string): unknown {
    return this.reports.consumptionAlarm(api);
  }
  setEquipment(message: ServerMessage): void {
    this.reports.receiveEquipment(message);
  }
  receiveOptions(message: ServerMessage): void {
    this.reports.receiveOptions(message);
  }
  setMilkUsage(message: ServerMessage): void {
    // The event goes out only if a usage could be read: 0 and '1' count, null does not.
    if (this.reports.takeMilkUsage(message)) this.bus.post('EVENT_MILK_USAGE', message);
  }
  receiveGroupOptions(message: ServerMessage): void {
    this.groups.receiveOptions(message);
  }
  receiveGroupGraph(message: ServerMessage): void {
    this.groups.receiveGraph(message);
  }
  receiveFeederAndGroups(message: ServerMessage): void {
    this.groups.receiveFeeders(message);
  }
  getFeedingGroups(feederMac: string): FeedingGroupList | undefined {
    return this.groups.activeOf(feederMac);
  }
  setFeedingGroups(groups: unknown): void {
    this.groups.restoreActive(groups);
  }
  setGroupOptions(options: unknown): void {
    this.groups.restoreOptions(options);
  }
  setFeederDevices(devices: unknown): void {
    this.groups.feederDevices.set(devices);
  }
  setFeederGroups(groups: unknown): void {
    this.groups.feederGroups.set(groups);
  }

  // Leaving a farm

  /** What belongs to the user stays when a technician turns to another farm. */
  clearFarm(): void {
    this.forgetFarm();
    this.feederViewer = undefined;
    // The calves are read after forgetFarm, so listeners get the emptied record. Clearing puts
    // another record in place of the old one, so one fetched earlier would no longer be the
    // store's.
    this.bus.post('GET_CALVES_LISTS_ISO', this.calves.calves);
  }
  clearData(): void {
    this.forgetFarm();
    this.notifications.clear();
    this.reports.clearConsumptionAlarms();
    this.farmSettings.clear();
    // Comes after forgetFarm, whose note would otherwise lay its empty farm_id and connection
    // state over the logged-out record. Unlike clearFarm, this method posts no event.
    this.login.set(loggedOut);
  }

  /**
   * The part that both ways of leaving share. User data must not be cleared here, or a technician
   * would lose it when turning to another farm.
   */
  private forgetFarm(): void {
    this.calves.clear();
    this.archive.clear();
    this.groups.clear();
    this.log.clear();
    this.bus.forgetRequests();
    // A key given as undefined overwrites, while a key left out keeps its value: farm_id is
    // emptied here, and user_id and user_access stay.
    this.note({ farm_id: undefined, velnet: {} });
  }

  /**
   * Each change makes a new record, so the signal tells its readers. It merges one level deep: a
   * new user_access replaces the old as a whole. The fields share one signal, so a computed value
   * that calls getUserName runs again after a new farm_id too.
   */
  private note(change: Partial<LoginData>): void {
    this.login.update((login) => ({ ...login, ...change }));
  }
}
