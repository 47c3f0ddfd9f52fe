/**
 * The app's configuration and its way through the pages: what it runs on, what is open, how much
 * room there is. It starts the app and hands every service its collaborators.
 */
import { signal } from '@angular/core';
import type { BuildSettings, Environment } from '../../platform/build-settings';
import type { NetworkType, Photo, PhotoOptions, Platform } from '../../platform/platform';
import type { Services } from '../../services';
import type { BusData, BusState } from '../store/bus-messages';
import { isSet } from '../values';
import { DialogStack } from '../window/dialog-stack';
import type { DialogName, LoadingScreenState, ModalRequest, OpenDialog } from '../window/dialogs';
import { LoadingScreen } from '../window/loading-screen';
import { displayVMGraphs } from '../store/milk-curves';
import { PageFrame } from '../window/page-frame';
import type { SideMenuState } from '../window/page-frame';
import { PageHistory } from '../window/page-history';
import type { PageParams, PageRouter } from '../window/page-router';
import { PassingMinute } from './passing-minute';
import { PushNotifications } from '../session/push-registration';
import type { PushRegistration } from '../session/push-registration';
import { SharedFlags } from '../window/shared-flags';
import { followDevice, networkTypeOf } from './start-up';
import { SystemNotices } from './system-notices';
import { WindowSize } from '../window/window-size';
import type { SizeListener } from '../window/window-size';
import { wireServices } from './wiring';

export type { PushRegistration, SideMenuState, SizeListener };
export type { SizeClass } from '../window/window-size';

export interface TechnicianFarmChoice {
  farm_id?: number | string;
  farm_name?: string;
}

/** Key of the window's own storage. */
const ownFarm = 'technician_farm';

const mobileAgent = /Android|webOS|iPhone|iPad|iPod|BlackBerry|IEMobile|Opera Mini|Mobile|CriOS/i;

export class Config extends SharedFlags {
  private readonly size = new WindowSize();
  readonly inner_width = this.size.inner_width.asReadonly();
  readonly inner_height = this.size.inner_height.asReadonly();
  readonly window_size = this.size.window_size;
  readonly header_height = this.size.header_height;
  readonly isOnSide = this.size.isOnSide;
  readonly orientation_width = this.size.orientation_width.asReadonly();
  readonly orientation_height = this.size.orientation_height.asReadonly();
  readonly custom_orientation = this.size.custom_orientation;
  readonly top_ion_content = this.size.top_ion_content;

  private readonly frame = new PageFrame(this.size);
  readonly show_footer = this.frame.show_footer.asReadonly();
  readonly footer_height = this.frame.footer_height;
  readonly page_has_scrollbar = this.frame.page_has_scrollbar.asReadonly();

  private readonly dialogs = new DialogStack();
  readonly open_modals = this.dialogs.open_modals.asReadonly();
  private readonly loading = new LoadingScreen();
  readonly loadingscreen = this.loading.state.asReadonly();

  private readonly passing = new PassingMinute();
  /** Unix seconds of the current minute, for ages and waiting times. */
  readonly minute = this.passing.minute.asReadonly();

  private readonly push = new PushNotifications();
  private readonly notices = new SystemNotices();
  private readonly environment = signal<Environment>('VELMORA.LOCAL');
  private readonly selected_technician_farm = signal<TechnicianFarmChoice>({});
  private readonly history: PageHistory;
  private wired = false;
  /** When the page shown was opened. */
  private wasLoggedIn = false;
  private timezone?: string;

  /** Selects the test endpoints. */
  readonly test_client: boolean;
  readonly is_ios: boolean;
  readonly is_iphone: boolean;
  readonly is_windows_edge: boolean;
  network_type: NetworkType = 'wifi';
  /** Set while a settings screen waits for the cloud over mobile data. */
  override_mobile_settings = false;

  /** `services` is asked for only after all are built: they hold each other. */
  constructor(
    private readonly platform: Platform,
    private readonly settings: BuildSettings,
    private readonly router: PageRouter,
    private readonly services: () => Services,
  ) {
    super();
    const { device } = platform;
    this.environment.set(settings.environment);
    this.test_client = settings.test_client;
    this.is_ios = device.platforms().includes('ios');
    this.is_iphone = device.platforms().includes('iphone');
    this.is_windows_edge = /Edge\/\d/i.test(device.userAgent());
    this.history = new PageHistory(router, (state, ...data) => this.post(state, ...data));
    router.onNavigated((_, isStep) => {
      this.wasLoggedIn = services().login.getUserLoggedIn();
      if (isStep) this.clearView();
    });
  }

  /** Asked of the device when the first time is shown: the answer holds up a slow phone's start. */
  get automatic_timezone(): string | undefined {
    return (this.timezone ??= this.platform.device.timezone());
  }
  set automatic_timezone(name: string | undefined) {
    this.timezone = name;
  }

  private post<State extends BusState>(state: State, ...data: BusData<State>): void {
    this.services().dataHandler.sendMessageCallback(state, ...data);
  }

  // Start

  /** Waits for the device, then wires every service once. */
  start(): void {
    const { device } = this.platform;
    this.passing.run();
    device.onResume(this.passing.run);
    this.size.watch(device, this.isIos(), () => this.post('VIEWPORT_CHANGED'));
    void followDevice(this.platform, this.services(), this.notices)
      .then(() => this.push.register(this.platform))
      .then(() => this.initClasses())
      .then(() => this.services().login.restored())
      .then(() => device.showPage());
  }

  /** Ends what runs by itself. */
  stop(): void {
    this.size.stop();
    this.passing.stop();
    this.notices.pause();
  }

  initClasses(): void {
    if (this.wired) return;
    this.wired = true;
    wireServices(this.services());
  }

  // Environment and device

  getEnvironment(): Environment {
    return this.environment();
  }

  setEnvironment(value: Environment): void {
    this.environment.set(value);
  }

  getAppVersion(): string {
    return this.settings.app_version;
  }

  getFirebaseRegistrationId(): PushRegistration {
    return this.push.firebase_registration_id;
  }

  getAvailablePlatforms(): Record<string, string> {
    return Object.fromEntries(this.platform.device.platforms().map((name) => [name, name]));
  }

  isAndroid(): boolean {
    return this.platform.kind === 'android';
  }

  isIos(): boolean {
    return this.platform.kind === 'ios';
  }

  isWeb(): boolean {
    return this.platform.kind === 'web';
  }

  /** The desktop shell. */
  isWindows(): boolean {
    return this.platform.kind === 'desktop';
  }

  /** A phone or tablet, also one that shows the web page. */
  isMobile(): boolean {
    return this.isIos() || this.isAndroid() || mobileAgent.test(this.platform.device.userAgent());
  }

  /** Reads the device's connection and tells the transport, also when it is the same. */
  async getNetworkType(): Promise<void> {
    const connection = await this.platform.network.connectionType().catch(() => '');
    this.services().wsHandler.networkChanged(connection !== 'none');
    this.network_type = networkTypeOf(this.platform.kind, connection) ?? this.network_type;
    this.services().wsHandler.networkTypeChanged(this.network_type);
  }

  showSystemNotification(title: string, body: string): void {
    const { notification_display } = this.services().dataHandler.getSettings();
    if (!this.push.push_notifications_allowed || !isSet(notification_display)) return;
    this.notices.show(this.platform.notices, title, body);
  }

  /** Without a photo when the user cancelled or the camera failed. */
  takePhoto(callback: (photo?: Photo) => void, options?: PhotoOptions): void {
    void this.platform.camera
      .takePhoto(options)
      .catch(() => undefined)
      .then(callback);
  }

  displayVMGraphs(group: unknown, graph: number | string, equipment: unknown): boolean {
    return displayVMGraphs(group, graph, equipment);
  }

  // The farm that a technician works on

  /** Survives a restart. */
  async setTechnicianFarm({ farm_id, farm_name }: TechnicianFarmChoice): Promise<void> {
    const farm = { farm_id, farm_name };
    this.setSelectedTechnicianFarm(farm);
    await this.services().storage.saveDataSync('GET_TECHNICIAN_FARM', farm);
  }

  setSelectedTechnicianFarm(farm: TechnicianFarmChoice): void {
    this.selected_technician_farm.set(farm);
    const { storage } = this.services();
    storage.setFarm(farm.farm_id);
    storage.setSessionStorage(ownFarm, JSON.stringify(farm));
  }

  /** The farm that this window showed before it was loaded again. */
  getOwnFarm(): TechnicianFarmChoice | undefined {
    const text = this.services().storage.getSessionStorage(ownFarm);
    const farm = text ? (JSON.parse(text) as TechnicianFarmChoice) : {};
    return farm.farm_id === undefined ? undefined : farm;
  }

  getTechnicianFarmId(): number | string | undefined {
    return this.selected_technician_farm().farm_id;
  }

  getSelectedTechnicianFarmName(): string | undefined {
    return this.selected_technician_farm().farm_name;
  }

  // Pages

  /** Names of the pages opened, oldest first. */
  get pages(): readonly string[] {
    return this.history.pages();
  }

  /** Path segments of the address shown. */
  get current_page(): string[] {
    return this.history.current_page();
  }

  get current_params(): PageParams {
    return this.history.current_params();
  }

  /** Settles with false when the page shown kept the user, such as for an unsaved change. */
  navigate(page: string | string[], noHistory = false, params: PageParams = {}): Promise<boolean> {
    this.clearView();
    const target = page === '/app-home' && this.isCommissioning() ? 'app-production-page' : page;
    const newStart = this.services().login.getUserLoggedIn() !== this.wasLoggedIn;
    return this.history.navigate(target, noHistory, params, newStart);
  }

  previousPage(): void {
    this.clearView();
    this.history.previousPage();
  }

  private clearView(): void {
    if (this.isMobileSize()) this.setSideMenu('reduced');
    this.hide_header.set(false);
  }

  /** A new farm server is put into service on its own web page, by a user made for that. */
  isCommissioning(): boolean {
    const { permissionsService, dataHandler } = this.services();
    return (
      permissionsService.isLocalBrowser() &&
      dataHandler.getUserId() === this.settings.commissioning_user_id
    );
  }

  /** Path and query of the page shown. */
  getActivePage(): string {
    // The address is no signal; this one changes with it.
    this.history.current_page();
    return this.router.address();
  }

  getCurrentPage(): string {
    return this.current_page.at(-1) ?? '';
  }

  setPageAndParamsFromURL(address: string): void {
    this.history.readAddress(address);
  }

  // Dialogs and the loading screen

  openModal<Name extends DialogName>(request?: ModalRequest<Name>): number {
    return this.dialogs.open(request);
  }

  closeModal(result: unknown, request: OpenDialog): void {
    this.dialogs.close(result, request);
  }

  closeLatestModal(): void {
    this.dialogs.closeLatest();
  }

  isModalOpen(): boolean {
    return this.open_modals().length > 0;
  }

  /** Changes the given fields of `loadingscreen` and keeps the others. */
  setLoadingScreen(change: Partial<LoadingScreenState>): void {
    const isFailure = change.state === 'TIMEOUT' || change.state === 'OFFLINE';
    const missing = isFailure
      ? (this.services().wsHandler.getSilentServer() ?? 'MACHINE')
      : undefined;
    this.loading.change({ missing, unanswered: undefined, ...change });
  }

  closeLoadingScreen(token?: string): void {
    this.loading.close(this.services().wsHandler, token);
  }

  // Layout

  setWindowSize(width: number, height: number): void {
    this.size.set(width, height);
  }

  isMobileSize(): boolean {
    return this.size.isMobile();
  }

  isMobileByWindowSize(): boolean {
    return this.size.isMobile();
  }

  setWindowSizeCallback(listener: SizeListener): void {
    this.size.addListener(listener);
  }

  removeWindowSizeCallback(listener: SizeListener): void {
    this.size.removeListener(listener);
  }

  resizeScreen(): { width: string; height: string } {
    return { width: `${this.orientation_width()}px`, height: `${this.orientation_height()}px` };
  }

  /** Px that the side menu takes from the page. */
  getMenuWidth(): number {
    const { fix_notch } = this.services().dataHandler.getSettings();
    const besideNotch = this.is_iphone && this.custom_orientation() === 'landscape';
    return this.frame.getMenuWidth(besideNotch && isSet(fix_notch) ? 30 : 0);
  }

  setSideMenu(state: SideMenuState): void {
    this.frame.side_menu.set(state);
  }

  getSideMenuState(): SideMenuState | undefined {
    return this.frame.side_menu();
  }

  switchSideMenu(): void {
    this.setSideMenu(this.getSideMenuState() === 'reduced' ? 'expanded' : 'reduced');
    this.post('SIDE_MENU_SWITCH');
  }

  setShowFooter(shown: boolean): void {
    this.frame.show_footer.set(shown);
    this.post('TRIGGER_CHANGE_DETECTION');
  }

  setCurrentContent(container: HTMLElement | undefined): void {
    this.frame.setCurrentContent(container);
  }

  scrollToTop(): void {
    this.frame.scrollToTop();
  }

  setPageHasScrollbar(element?: HTMLElement): void {
    this.frame.setPageHasScrollbar(element);
  }

  getHeaderComponentToken(): number {
    return this.frame.getHeaderComponentToken();
  }

  registerHeaderComponent(token: number, callback: () => void): void {
    this.frame.registerHeaderComponent(token, callback);
  }

  removeHeaderComponent(token: number): void {
    this.frame.removeHeaderComponent(token);
  }

  triggerHeaderComponent(): void {
    this.frame.triggerHeaderComponent();
  }
}
