/**
 * The user's login and the app's online state: starts from a stored login or logged out, resumes
 * the session after every interruption, and forgets everything at logout.
 */
import type { Services } from '../../services';
import { signal } from '@angular/core';
import type { Platform } from '../../platform/platform';
import type { UserLogin } from '../store/records';
import type { CommandMessage, ServerMessage, Token } from '../transport/protocol';
import { askWith } from '../transport/ask';
import { isRecord, recordOf, textOf } from '../values';
import type { CanDeactiveService } from './can-deactive-service';
import { logOut } from './login-commands';
import { newerVersion } from './newer-version';
import type { PageRouter } from './page-router';
import { Redirect, type RedirectRequest } from './redirect';
import { farmKeys, handOverLogin, readFarmCache, restoreFarm } from './restore-farm';
import { ServiceToken } from './service-token';

export type OnlineState =
  | 'LOGGED_OUT_OFFLINE'
  | 'LOGGED_OUT_ONLINE'
  | 'LOGGED_IN_ONLINE'
  | 'LOGGED_IN_OFFLINE'
  | 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT'
  | 'LOGGED_IN_OFFLINE_TRY_TO_LOGIN';

type Needs = Pick<
  Services,
  | 'config'
  | 'wsHandler'
  | 'dataHandler'
  | 'devicesService'
  | 'storage'
  | 'permissionsService'
  | 'converters'
>;

export class LoginService {
  private services!: Needs;
  private readonly online_state = signal<OnlineState>('LOGGED_OUT_OFFLINE');
  private readonly user_login = signal<UserLogin>({});
  private readonly newer_version = signal('');
  private readonly serviceToken: ServiceToken;
  private readonly redirect: Redirect;
  /** Until the first success a browser logs in anew instead of resuming its session. */
  private is_startup = true;
  /** Under which tokens the app lately asked by itself to be let in again. */
  private attempts: Token[] = [];
  private decided = false;
  private decide!: () => void;
  private readonly decision = new Promise<void>((resolve) => (this.decide = resolve));

  constructor(
    private readonly platform: Platform,
    router: PageRouter,
    private readonly canDeactive: CanDeactiveService,
  ) {
    this.serviceToken = new ServiceToken(router);
    this.redirect = new Redirect(
      router,
      (page, params) => void this.services.config.navigate(page, false, params),
      () => this.getUserLoggedIn(),
    );
  }

  initClasses(services: Needs): void {
    this.services = services;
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
    return textOf(this.user_login().user_name) ?? '';
  }

  getUserIsTechnician(): boolean {
    return Boolean(this.user_login().technician);
  }

  getFarmId(): number | string | undefined {
    return this.user_login().farm_id ?? this.services.config.getTechnicianFarmId();
  }

  /** When the user accepted the notice of use of the health check; the next login tells it. */
  get timestamp_healthscorer_agreement(): number | undefined {
    return this.user_login().timestamp_healthscorer_agreement;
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
    return this.redirect.request;
  }

  removeRedirect(): void {
    this.redirect.request = {};
  }

  // --- The online state ----------------------------------------------------------------------

  setOnlineState(state: OnlineState): void {
    this.services.dataHandler.debugLog(state);
    this.online_state.set(state);
    this.services.dataHandler.sendMessageCallback('ONLINE_STATE_CHANGED');
    if (state === 'LOGGED_IN_ONLINE') {
      this.services.wsHandler.requestFarmData();
      this.services.dataHandler.sendMessageCallback('EVENT_ONLINE');
    } else if (state !== 'LOGGED_OUT_ONLINE') {
      this.services.devicesService.setDevicesAndFeederOffline();
      this.services.dataHandler.sendMessageCallback('EVENT_OFFLINE');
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
    const startsAnew =
      technician || (this.services.permissionsService.isBrowser() && this.is_startup);
    if (startsAnew && this.online_state() === 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT') {
      this.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_LOGIN');
    }

    if (this.online_state() === 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT') {
      this.services.dataHandler.debugLog('-- Sending Reconnect');
      this.services.wsHandler.send({
        cmd: 'RECONNECT',
        session_token,
        user_id,
        farm_id,
        token: this.nextAttempt(),
        version: this.services.config.getAppVersion(),
      });
    } else if (this.online_state() === 'LOGGED_IN_OFFLINE_TRY_TO_LOGIN') {
      this.services.dataHandler.debugLog(
        technician ? '-- Sending Technican Login' : '-- Sending Login',
      );
      const message = this.loginMessage(
        technician
          ? {
              cmd: 'LOGIN_TECHNICIAN',
              login_token,
              farm_id: this.services.config.getTechnicianFarmId(),
            }
          : { cmd: 'LOGIN', login_token },
      );
      this.services.wsHandler.send({ ...message, token: this.nextAttempt() });
    }
  }

  private nextAttempt(): Token {
    const token = this.services.wsHandler.getToken();
    this.attempts = [...this.attempts.slice(-20), token];
    return token;
  }

  /**
   * An answer counts once, and only for whoever still waits for it: one that comes late or again
   * must let nobody in who has logged out, and nobody else out.
   */
  private isAwaited({ token = '' }: ServerMessage): boolean {
    const others = this.attempts.filter((attempt) => attempt !== token);
    const isAttempt = others.length < this.attempts.length;
    this.attempts = others;
    return isAttempt || this.services.wsHandler.isAwaited(token);
  }

  private loginMessage(message: CommandMessage): CommandMessage {
    return {
      ...message,
      fcm_token: this.services.config.getFirebaseRegistrationId(),
      version: this.services.config.getAppVersion(),
      available_platforms: this.services.config.getAvailablePlatforms(),
    };
  }

  // --- Replies -------------------------------------------------------------------------------

  async setUserLogin(reply: ServerMessage): Promise<void> {
    if (this.isAwaited(reply)) await this.takeLogin(reply);
  }

  private async takeLogin(reply: ServerMessage): Promise<void> {
    const previous = this.user_login().login_token;
    const data = reply.data as UserLogin | undefined;
    if (reply.message !== 'SUCCESS' || !isRecord(data) || !data.login_token) {
      this.services.dataHandler.debugLog('Login FAILED');
      return this.logout();
    }
    this.services.dataHandler.debugLog('Login SUCCESS');
    if (previous && previous !== data.login_token) {
      this.services.wsHandler.send({ cmd: 'REMOVE_OLD_LOGIN_TOKEN', login_token: previous });
    }
    this.settleConnection(this.services.wsHandler.getVelmoraConnectionType());
    const login: UserLogin = { ...data, environment: this.services.config.getEnvironment() };
    this.services.storage.saveData('USER_LOGIN', login, false, true);
    this.user_login.set(login);
    this.setOnlineState('LOGGED_IN_ONLINE');

    handOverLogin(login, this.services.dataHandler);
    this.services.dataHandler.setUserAccess(login.user_access);
    this.services.dataHandler.setProducts(login.products);
    this.services.dataHandler.setLocalVelmoraVersion(login.local_velmora_version);
    await this.services.dataHandler.setLoginSettings(login);
    // Logged out, or logged in anew, while the texts of the language were loading.
    if (this.user_login() !== login) return;

    this.services.dataHandler.clearHistory();
    this.services.wsHandler.networkSettingsChanged();
    this.is_startup = false;
    this.validateAppVersion(login);
    this.redirect.follow();
    this.services.dataHandler.sendMessageCallback(
      'EVENT_LOGIN',
      this.services.dataHandler.getSettings(),
    );
  }

  async receiveReconnect(reply: ServerMessage): Promise<void> {
    if (!this.isAwaited(reply)) return;
    // A slow server is asked several times: its first answer holds.
    this.attempts = [];
    const data = recordOf(reply.data);
    if (data['login_token']) {
      await this.takeLogin(reply);
      if (!this.getLoginToken()) return;
      this.services.dataHandler.sendMessageCallback('EVENT_UPDATE_USER');
    } else if (reply.data) {
      this.validateAppVersion(data);
    }
    if (reply.message !== 'SUCCESS') {
      this.services.dataHandler.debugLog('Reconnect FAILED');
      this.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_LOGIN');
      // A farm server that was restarted knows no sessions: nobody should wait for the next turn.
      this.tryToReconnect();
      return;
    }
    this.services.dataHandler.debugLog('Reconnect SUCCESS');
    this.setOnlineState('LOGGED_IN_ONLINE');
    this.services.dataHandler.sendMessageCallback('EVENT_APP_ONLINE', reply.data);
    this.is_startup = false;
  }

  /** The app speaks to the farm server or through the cloud, never both once logged in. */
  private settleConnection(type: string): void {
    if (!this.services.permissionsService.isApp()) return;
    if (type === 'CLOUD') {
      this.services.config.setEnvironment('VELMORA.APP');
      this.services.wsHandler.stoppLocalWebsocket();
    } else if (type === 'LOCAL') {
      this.services.config.setEnvironment('VELMORA.APP.LOCAL');
      this.services.wsHandler.stoppCloudWebsocket();
    }
  }

  private validateAppVersion(versions: object): void {
    const newer = newerVersion(versions, {
      current: this.services.config.getAppVersion(),
      kind: this.platform.kind,
      browser: this.services.permissionsService.isBrowser(),
      cloudApp: this.services.permissionsService.isCloudApp(),
      compare: (a, b) => this.services.converters.versionIsNewerOrEqual(a, b),
    });
    // Every reconnection tells the version again, the user is told once.
    const isNews = newer !== this.newer_version();
    this.newer_version.set(newer);
    if (newer && isNews && this.services.permissionsService.isBrowser()) {
      this.services.config.openModal({ type: 'update_browser' });
    }
  }

  // --- Start ---------------------------------------------------------------------------------

  private async start(): Promise<void> {
    await this.services.storage.storageReady();
    const token =
      this.services.permissionsService.isBrowser() &&
      this.serviceToken.claim(this.services.storage);
    const isNew = token && !(await this.readStoredLogin()).login_token;
    await (isNew ? this.logInForService(token) : this.checkOfflineData());
  }

  private async logInForService(service_connection_token: string): Promise<void> {
    this.decided = true;
    this.decide();
    void this.services.config.navigate('/app-verification');
    await this.services.wsHandler.startUp();
    if (!(await this.waitForServer(5000))) return;
    const message = this.loginMessage({ cmd: 'LOGIN', service_connection_token });
    this.services.wsHandler.send(message, (reply) => {
      if (reply.message !== 'SUCCESS') return;
      this.services.wsHandler.websocket_connection_state_callback = undefined;
      void this.services.config.navigate('/app-home');
    });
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
    await this.services.wsHandler.startUp();
    try {
      const login = await this.readStoredLogin();
      const isDemo = await this.services.storage.getStorage('APP_IS_DEMO', 'NO').catch(() => 'NO');
      // A demo is never resumed.
      if (isDemo === 'YES') await this.logout();
      else if (login.login_token) await this.restore(login);
    } catch (error) {
      this.services.dataHandler.debugLog(`The stored farm could not be read: ${String(error)}`);
    }
    this.decided = true;
    this.decide();
    this.redirect.start();
  }

  private async readStoredLogin(): Promise<UserLogin> {
    const stored = await this.services.storage.getStorage('USER_LOGIN', {}, true).catch(() => ({}));
    return recordOf(stored);
  }

  private async restore(login: UserLogin): Promise<void> {
    const cache = await readFarmCache(this.services.storage);
    this.user_login.set(login);
    try {
      restoreFarm(login, cache, this.services);
    } finally {
      // With half a farm the app still starts, and the server brings the rest.
      if (login.environment === 'VELMORA.APP') this.resume('CLOUD');
      if (login.environment === 'VELMORA.APP.LOCAL') this.resume('LOCAL');
      this.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
      // The farm may forbid mobile data: only now its settings are known.
      this.services.wsHandler.networkTypeChanged(this.services.config.network_type);
    }
  }

  private resume(type: 'CLOUD' | 'LOCAL'): void {
    if (!this.services.permissionsService.isApp()) return;
    this.settleConnection(type);
    this.services.wsHandler.setVelmoraConnectionType(type);
  }

  // --- Logout --------------------------------------------------------------------------------

  /** The user's own logout: a cloud login ends only when the relay has taken note of it. */
  sendLogout(): void {
    const isDemo = this.services.wsHandler.getVelmoraConnectionType() === 'DEMO';
    if (isDemo || this.services.permissionsService.isLocal()) return void this.logout();
    const { config } = this.services;
    const command = logOut(config.getFirebaseRegistrationId(), this.getLoginToken());
    void askWith(this.services)(command, { tellRefusal: true }).then(async ({ state }) => {
      if (state === 'done') await this.logout();
    });
  }

  async logout(): Promise<void> {
    const { config, dataHandler, storage, wsHandler } = this.services;
    this.canDeactive.setChange(false);
    // A dialog shows what the next user may not see.
    while (config.isModalOpen()) config.closeLatestModal();
    config.is_demo_version.set(false);
    wsHandler.setVelmoraConnectionType(
      this.services.permissionsService.isVelnet() ? 'CLOUD' : 'NONE',
    );
    wsHandler.forgetUnsent();
    this.attempts = [];
    this.user_login.set({});
    this.newer_version.set('');
    this.setOnlineState('LOGGED_OUT_OFFLINE');
    config.setSelectedTechnicianFarm({});
    // Emptied and cut off before the first wait: what the farm still sends must not fill the stores
    // again, and the next login must not find, or lose, anything here.
    dataHandler.clearData();
    this.services.devicesService.clearDevices();
    wsHandler.disconnect();

    // Only the server's address and the demo farm outlive a login. A lost database must not keep
    // anybody logged in.
    await storage
      .clearStorage(['local_url', 'DEMO_DATA', 'DEMO_DATA_TIMESTAMP'])
      .catch((error: unknown) =>
        dataHandler.debugLog(`The storage could not be cleared: ${String(error)}`),
      );
    await storage.saveDataSync('APP_IS_DEMO', 'NO');
    dataHandler.sendMessageCallback('EVENT_LOGOUT');
    dataHandler.destroyVncDvxDemoComponent();
    dataHandler.destroyVncPjDemoComponent();
    if (!this.redirect.request.redirect_page) void config.navigate('app-login-dialog');
    await wsHandler.startWebsocketByPermission();
  }

  /** A technician turns to another farm, and the server has agreed. */
  clearFarm(): void {
    this.services.devicesService.clearDevices();
    this.services.dataHandler.clearFarm();
    for (const key of farmKeys) this.services.storage.removeStorage(key, {});
  }
}
