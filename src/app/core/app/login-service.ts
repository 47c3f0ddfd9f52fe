/**
 * The user's login and the app's online state: starts from a stored login or logged out, resumes
 * the session after every interruption, and forgets everything at logout.
 */
import { signal } from '@angular/core';
import type { Platform } from '../../platform/platform';
import type { Converters } from '../format/converters';
import type { DataHandler } from '../store/data-handler';
import type { DevicesService } from '../store/devices-service';
import type { UserLogin } from '../store/records';
import type { CommandMessage, ServerMessage } from '../transport/protocol';
import type { WsHandler } from '../transport/ws-handler';
import { isRecord, recordOf } from '../values';
import type { CanDeactiveService } from './can-deactive-service';
import type { Config } from './config';
import { newerVersion } from './newer-version';
import type { PageRouter } from './page-router';
import type { PermissionsService } from './permissions-service';
import { queryOf, redirectOf, redirectParams, type RedirectRequest } from './redirect';
import { farmKeys, handOverLogin, readFarmCache, restoreFarm } from './restore-farm';
import type { StorageService } from './storage-service';

export type OnlineState =
  | 'LOGGED_OUT_OFFLINE'
  | 'LOGGED_OUT_ONLINE'
  | 'LOGGED_IN_ONLINE'
  | 'LOGGED_IN_OFFLINE'
  | 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT'
  | 'LOGGED_IN_OFFLINE_TRY_TO_LOGIN';

export class LoginService {
  private readonly online_state = signal<OnlineState>('LOGGED_OUT_OFFLINE');
  private readonly user_login = signal<UserLogin>({});
  private readonly newer_version = signal('');
  private redirect: RedirectRequest = {};
  /** Until the first success a browser logs in anew instead of resuming its session. */
  private is_startup = true;
  /** Logins that the app sent by itself; their answers count only while a login is held. */
  private readonly automaticLogins = new Set<string>();
  private decided = false;
  private decide!: () => void;
  private readonly decision = new Promise<void>((resolve) => (this.decide = resolve));

  private config!: Config;
  private wsHandler!: WsHandler;
  private dataHandler!: DataHandler;
  private devicesService!: DevicesService;
  private storage!: StorageService;
  private permissionsService!: PermissionsService;
  private converters!: Converters;

  constructor(
    private readonly platform: Platform,
    private readonly router: PageRouter,
    private readonly canDeactive: CanDeactiveService,
  ) {}

  initClasses(
    config: Config,
    wsHandler: WsHandler,
    dataHandler: DataHandler,
    devicesService: DevicesService,
    storage: StorageService,
    permissionsService: PermissionsService,
    converters: Converters,
  ): void {
    this.config = config;
    this.wsHandler = wsHandler;
    this.dataHandler = dataHandler;
    this.devicesService = devicesService;
    this.storage = storage;
    this.permissionsService = permissionsService;
    this.converters = converters;
    void this.start();
  }

  // --- What others ask -----------------------------------------------------------------------

  /** Settles once the start has decided whether somebody is logged in. */
  restored(): Promise<void> {
    return this.decision;
  }

  isRestored(): boolean {
    return this.decided;
  }

  getOnlineState(): OnlineState {
    return this.online_state();
  }

  getUserLoggedIn(): boolean {
    return this.online_state().startsWith('LOGGED_IN');
  }

  getServerNotConnected(): boolean {
    return this.online_state() === 'LOGGED_OUT_OFFLINE' || this.isLoggedInOffline();
  }

  canActivate(): boolean {
    return this.getUserLoggedIn();
  }

  getUserLogin(): UserLogin {
    return this.user_login();
  }

  getUserName(): string {
    return this.user_login().user_name ?? '';
  }

  getUserIsTechnician(): boolean {
    return Boolean(this.user_login().technician);
  }

  getFarmId(): number | string | undefined {
    return this.user_login().farm_id ?? this.config.getTechnicianFarmId();
  }

  getLoginToken(): string | undefined {
    return this.user_login().login_token;
  }

  getSessionToken(): string | undefined {
    return this.user_login().session_token;
  }

  /** Waits for a session, as media requests need one and may come before it. */
  getSessionTokenAsync(timeout = 5000): Promise<string> {
    const end = Date.now() + timeout;
    return new Promise((resolve, reject) => {
      const look = () => {
        const token = this.getSessionToken();
        if (token) resolve(token);
        else if (Date.now() >= end) reject(new Error('timeout'));
        else setTimeout(look, 1000 / 60);
      };
      look();
    });
  }

  getUserNameWithVelmora(): string {
    const { user_id } = this.user_login();
    return user_id === undefined ? 'Velmora - Unknown' : `Velmora #${user_id}`;
  }

  /** The newest version when it is newer than this one, else the empty text. */
  hasNewerVersion(): string {
    return this.newer_version();
  }

  getRedirect(): RedirectRequest {
    return this.redirect;
  }

  removeRedirect(): void {
    this.redirect = {};
  }

  // --- The online state ----------------------------------------------------------------------

  setOnlineState(state: OnlineState): void {
    this.dataHandler.debugLog(state);
    this.online_state.set(state);
    this.dataHandler.sendMessageCallback('ONLINE_STATE_CHANGED');
    if (state === 'LOGGED_IN_ONLINE') {
      this.wsHandler.requestFarmData();
      this.dataHandler.sendMessageCallback('EVENT_ONLINE');
    } else if (state !== 'LOGGED_OUT_ONLINE') {
      this.devicesService.setDevicesAndFeederOffline();
      this.dataHandler.sendMessageCallback('EVENT_OFFLINE');
    }
  }

  private isLoggedInOffline(): boolean {
    return this.online_state().startsWith('LOGGED_IN_OFFLINE');
  }

  /** Called every 3 s; what finds no open socket is lost and sent again next time. */
  tryToReconnect(): void {
    const { login_token, session_token, user_id, farm_id, technician } = this.user_login();
    if (!login_token || !session_token) return;

    // A technician never resumes a session, and a browser that was just opened does not either.
    const startsAnew = technician || (this.permissionsService.isBrowser() && this.is_startup);
    if (startsAnew && this.online_state() === 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT') {
      this.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_LOGIN');
    }

    if (this.online_state() === 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT') {
      this.dataHandler.debugLog('-- Sending Reconnect');
      this.wsHandler.send({
        cmd: 'RECONNECT',
        session_token,
        user_id,
        farm_id,
        token: this.wsHandler.getToken(),
        version: this.config.getAppVersion(),
      });
    } else if (this.online_state() === 'LOGGED_IN_OFFLINE_TRY_TO_LOGIN') {
      this.dataHandler.debugLog(technician ? '-- Sending Technican Login' : '-- Sending Login');
      const message = this.loginMessage(
        technician
          ? { cmd: 'LOGIN_TECHNICIAN', login_token, farm_id: this.config.getTechnicianFarmId() }
          : { cmd: 'LOGIN', login_token },
      );
      const token = this.wsHandler.getToken();
      this.automaticLogins.add(token);
      this.wsHandler.send({ ...message, token });
    }
  }

  private loginMessage(message: CommandMessage): CommandMessage {
    return {
      ...message,
      fcm_token: this.config.getFirebaseRegistrationId(),
      version: this.config.getAppVersion(),
      available_platforms: this.config.getAvailablePlatforms(),
    };
  }

  // --- Replies -------------------------------------------------------------------------------

  async setUserLogin(reply: ServerMessage): Promise<void> {
    const previous = this.user_login().login_token;
    if (reply.token && this.automaticLogins.has(reply.token) && !previous) return;

    const data = reply.data as UserLogin | undefined;
    if (reply.message !== 'SUCCESS' || !isRecord(data) || !data.login_token) {
      this.dataHandler.debugLog('Login FAILED');
      return this.logout();
    }
    this.dataHandler.debugLog('Login SUCCESS');
    this.automaticLogins.clear();
    if (previous && previous !== data.login_token) {
      this.wsHandler.send({ cmd: 'REMOVE_OLD_LOGIN_TOKEN', login_token: previous });
    }
    this.settleConnection(this.wsHandler.getVelmoraConnectionType());
    const login: UserLogin = { ...data, environment: this.config.getEnvironment() };
    this.storage.saveData('USER_LOGIN', login, false, true);
    this.user_login.set(login);
    this.setOnlineState('LOGGED_IN_ONLINE');

    handOverLogin(login, this.dataHandler);
    this.dataHandler.setUserAccess(login.user_access);
    this.dataHandler.setProducts(login.products);
    this.dataHandler.setLocalVelmoraVersion(login.local_velmora_version);
    await this.dataHandler.setLoginSettings(login);
    // Logged out, or logged in anew, while the texts of the language were loading.
    if (this.user_login() !== login) return;

    this.dataHandler.clearHistory();
    this.wsHandler.networkSettingsChanged();
    this.is_startup = false;
    this.validateAppVersion(login);
    this.followRedirect(true);
    this.dataHandler.sendMessageCallback('EVENT_LOGIN', this.dataHandler.getSettings());
  }

  async receiveReconnect(reply: ServerMessage): Promise<void> {
    // The answer may come after a logout: it must not log anyone in.
    if (!this.getLoginToken()) return;
    const data = recordOf(reply.data);
    if (data['login_token']) {
      await this.setUserLogin(reply);
      if (!this.getLoginToken()) return;
      this.dataHandler.sendMessageCallback('EVENT_UPDATE_USER');
    } else if (reply.data) {
      this.validateAppVersion(data);
    }
    if (reply.message !== 'SUCCESS') {
      this.dataHandler.debugLog('Reconnect FAILED');
      this.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_LOGIN');
      return;
    }
    this.dataHandler.debugLog('Reconnect SUCCESS');
    this.setOnlineState('LOGGED_IN_ONLINE');
    this.dataHandler.sendMessageCallback('EVENT_APP_ONLINE', reply.data);
    this.is_startup = false;
    this.followRedirect(false);
  }

  /** The app speaks to the farm server or through the cloud, never both once logged in. */
  private settleConnection(type: string): void {
    if (!this.permissionsService.isApp()) return;
    if (type === 'CLOUD') {
      this.config.setEnvironment('VELMORA.APP');
      this.wsHandler.stoppLocalWebsocket();
    } else if (type === 'LOCAL') {
      this.config.setEnvironment('VELMORA.APP.LOCAL');
      this.wsHandler.stoppCloudWebsocket();
    }
  }

  private followRedirect(withParams: boolean): void {
    const { redirect_page, redirect_param } = this.redirect;
    const params = withParams ? redirectParams(redirect_param) : {};
    if (redirect_page && params) void this.config.navigate(redirect_page, false, params);
  }

  private validateAppVersion(versions: Record<string, unknown>): void {
    const newer = newerVersion(versions, {
      current: this.config.getAppVersion(),
      kind: this.platform.kind,
      browser: this.permissionsService.isBrowser(),
      cloudApp: this.permissionsService.isCloudApp(),
      compare: (a, b) => this.converters.versionIsNewerOrEqual(a, b),
    });
    this.newer_version.set(newer);
    if (newer && this.permissionsService.isBrowser()) {
      this.config.openModal({ type: 'update_browser' });
    }
  }

  // --- Start ---------------------------------------------------------------------------------

  private async start(): Promise<void> {
    await this.storage.storageReady();
    if (this.permissionsService.isBrowser() && (await this.startServiceLogin())) return;
    await this.checkOfflineData();
  }

  /**
   * A service technician opens a browser with a token in the address. He gets a storage of his own,
   * so that he does not meet the farmer's login. False when there is no token, or its login is
   * already stored.
   */
  private async startServiceLogin(): Promise<boolean> {
    const name = 'service_connection_token';
    const fromAddress = queryOf(this.router.startAddress()).get(name);
    if (fromAddress) this.router.dropParam(name);
    const service_connection_token = fromAddress ?? this.storage.getSessionStorage(name);
    if (!service_connection_token) return false;

    this.storage.setStoragePrefix(service_connection_token);
    this.storage.setSessionStorage(name, service_connection_token);
    if ((await this.readStoredLogin()).login_token) return false;

    this.decided = true;
    this.decide();
    void this.config.navigate('/app-verification');
    await this.wsHandler.startUp();
    if (!(await this.waitForServer(5000))) return true;
    const message = this.loginMessage({ cmd: 'LOGIN', service_connection_token });
    this.wsHandler.send(message, (reply) => {
      if (reply.message !== 'SUCCESS') return;
      this.wsHandler.websocket_connection_state_callback = undefined;
      void this.config.navigate('/app-home');
    });
    return true;
  }

  private async waitForServer(timeout: number): Promise<boolean> {
    const end = Date.now() + timeout;
    while (this.online_state() !== 'LOGGED_OUT_ONLINE') {
      if (Date.now() >= end) return false;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    return true;
  }

  /** Shows the cached farm at once when a login is stored, and reconnects in the background. */
  private async checkOfflineData(): Promise<void> {
    await this.wsHandler.startUp();
    this.rememberRedirect(this.router.startAddress());
    this.router.onNavigated((address) => this.rememberRedirect(address));
    try {
      const login = await this.readStoredLogin();
      if (login.login_token) await this.restore(login);
    } catch (error) {
      this.dataHandler.debugLog(`The stored farm could not be read: ${String(error)}`);
    }
    this.decided = true;
    this.decide();
    if (this.getUserLoggedIn()) {
      void this.config.navigate(this.config.current_page, true, this.config.current_params);
    }
    if (this.permissionsService.isApp()) {
      const demo = await this.storage.getStorage('APP_IS_DEMO', 'NO').catch(() => 'NO');
      if (demo === 'YES') await this.logout();
    }
  }

  private async readStoredLogin(): Promise<UserLogin> {
    const stored = await this.storage.getStorage('USER_LOGIN', {}, true).catch(() => ({}));
    return recordOf(stored);
  }

  private async restore(login: UserLogin): Promise<void> {
    const cache = await readFarmCache(this.storage);
    this.user_login.set(login);
    try {
      const { config, dataHandler, devicesService, wsHandler } = this;
      restoreFarm(login, cache, { config, dataHandler, devicesService, wsHandler });
    } finally {
      // With half a farm the app still starts, and the server brings the rest.
      if (login.environment === 'VELMORA.APP') this.resume('CLOUD');
      if (login.environment === 'VELMORA.APP.LOCAL') this.resume('LOCAL');
      this.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
    }
  }

  private resume(type: 'CLOUD' | 'LOCAL'): void {
    if (!this.permissionsService.isApp()) return;
    this.settleConnection(type);
    this.wsHandler.setVelmoraConnectionType(type);
  }

  private rememberRedirect(address: string): void {
    const redirect = redirectOf(address, this.router);
    if (!redirect) return;
    this.redirect = redirect;
    if (redirect.redirect_page === 'product_dsgvo') void this.config.navigate('/product_dsgvo');
  }

  // --- Logout --------------------------------------------------------------------------------

  /** The user's own logout: a cloud login ends only when the relay has taken note of it. */
  sendLogout(): void {
    if (this.wsHandler.getVelmoraConnectionType() === 'DEMO') {
      this.config.is_demo_version.set(false);
      void this.logout();
    } else if (this.permissionsService.isLocal()) {
      void this.logout();
    } else {
      const message = {
        cmd: 'LOGOUT',
        fcm_token: this.config.getFirebaseRegistrationId(),
        login_token: this.getLoginToken(),
      };
      const token = this.wsHandler.sendWithResponse(message, (reply, state) => {
        this.config.setLoadingScreen({ state });
        if (reply?.message === 'SUCCESS') void this.logout();
      });
      this.config.setLoadingScreen({ state: 'LOADING', token });
    }
  }

  async logout(): Promise<void> {
    this.canDeactive.setChange(false);
    this.wsHandler.setVelmoraConnectionType(this.permissionsService.isVelnet() ? 'CLOUD' : 'NONE');
    this.wsHandler.forgetUnsent();
    this.user_login.set({});
    this.setOnlineState('LOGGED_OUT_OFFLINE');
    this.config.setSelectedTechnicianFarm({});
    // Emptied before the first wait: the next login must not find, or lose, anything here.
    this.dataHandler.clearData();
    this.devicesService.clearDevices();

    // A lost database must not keep anybody logged in.
    await this.clearStorage().catch((error: unknown) =>
      this.dataHandler.debugLog(`The storage could not be cleared: ${String(error)}`),
    );
    this.dataHandler.sendMessageCallback('EVENT_LOGOUT');
    this.dataHandler.destroyVncDvxDemoComponent();
    this.dataHandler.destroyVncPjDemoComponent();
    this.wsHandler.disconnect();
    if (!this.redirect.redirect_page) void this.config.navigate('app-login-dialog');
    await this.wsHandler.startWebsocketByPermission();
  }

  /** Only the server's address and the demo farm outlive a login. */
  private async clearStorage(): Promise<void> {
    const kept = ['local_url', 'DEMO_DATA', 'DEMO_DATA_TIMESTAMP'];
    const [local_url, demo, demoTimestamp] = await Promise.all(
      kept.map((key) => this.storage.getStorage(key, undefined).catch(() => undefined)),
    );
    await this.storage.clearStorage();
    await this.storage.saveDataSync('APP_IS_DEMO', 'NO');
    if (typeof demo === 'string' && demo.length > 10) {
      await this.storage.saveDataSync('DEMO_DATA', demo);
      await this.storage.saveDataSync('DEMO_DATA_TIMESTAMP', demoTimestamp);
    }
    if (this.permissionsService.isApp() && local_url) {
      await this.storage.saveDataSync('local_url', local_url);
    }
  }

  /** A technician turns to another farm, and the server has agreed. */
  clearFarm(): void {
    this.devicesService.clearDevices();
    this.dataHandler.clearFarm();
    for (const key of farmKeys) this.storage.removeStorage(key, {});
  }
}
