/**
 * The user's login and the app's online state: starts from a stored login or logged out, resumes
 * the session after every interruption, and forgets everything at logout.
 */
import type { Services } from '../../services';
import type { Platform } from '../../platform/platform';
import type { LabelKey } from '../format/label-keys';
import { readLogin } from '../store/login-data';
import type { UserLogin } from '../store/records';
import type { ServerMessage } from '../transport/protocol';
import { askWith } from '../transport/ask';
import { inTime } from '../in-time';
import { recordOf, textOf } from '../values';
import type { CanDeactiveService } from '../editing/can-deactive-service';
import { clearStorage, endOfLogin } from './end-of-login';
import { withdrawLogin } from './login-commands';
import { LoginState, type OnlineState } from './login-state';
import { NewerVersion } from '../app/newer-version';
import type { PageRouter } from '../window/page-router';
import { ownerOf, takeOverByName, type Author } from './author';
import { askForAgreement } from './privacy-question';
import { Reconnecting } from './reconnecting';
import { Redirect, type RedirectRequest } from '../window/redirect';
import { farmKeys } from './farm-keys';
import { chooseFarm, handOverLogin, readFarmCache, restoreFarm } from './restore-farm';
import { logInForService } from './service-login';
import { ServiceToken } from './service-token';
import { isSameUser, StoredLogin } from './stored-login';

type Needs = Pick<
  Services,
  | 'config'
  | 'wsHandler'
  | 'dataHandler'
  | 'devicesService'
  | 'storage'
  | 'permissionsService'
  | 'converters'
  | 'login'
>;

export type { OnlineState };

/** Milliseconds that each step of a logout waits for the storage. */
const patience = 1000;

export class LoginService extends LoginState {
  private services!: Needs;
  private readonly newerVersion = new NewerVersion();
  private readonly serviceToken: ServiceToken;
  private readonly redirect: Redirect;
  private stored!: StoredLogin;
  private reconnecting!: Reconnecting;
  /** Takes the next login with it when it comes late. Settles with whether the last one is gone. */
  private clearing = Promise.resolve(true);
  private decided = false;
  private decide!: () => void;
  private readonly decision = new Promise<void>((resolve) => (this.decide = resolve));

  constructor(
    private readonly platform: Platform,
    router: PageRouter,
    private readonly canDeactive: CanDeactiveService,
  ) {
    super();
    this.serviceToken = new ServiceToken(router);
    this.redirect = new Redirect(
      router,
      (page, params) => void this.services.config.navigate(page, false, params),
      () => this.getUserLoggedIn(),
    );
    router.onNavigated(() => void this.lookFromLoginPage());
  }

  initClasses(services: Needs): void {
    this.services = services;
    this.stored = new StoredLogin(services.storage);
    this.stored.onChangedElsewhere(() => void this.followOtherWindows(true));
    this.reconnecting = new Reconnecting(services, () => this.followOtherWindows());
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

  getFarmId(): number | string | undefined {
    return this.user_login().farm_id ?? this.services.config.getTechnicianFarmId();
  }

  /** Who makes something here, and on which farm. */
  getAuthor(): Author {
    // His ids may be those of somebody else.
    if (this.isDemo()) return { farm: 'demo', user_id: 'demo' };
    const { user_id, user_name = '' } = this.user_login();
    return { farm: String(this.getFarmId() ?? ''), user_id: String(user_id ?? user_name) };
  }

  private isDemo(): boolean {
    return this.services.wsHandler.getVelmoraConnectionType() === 'DEMO';
  }

  /** The same as one text; empty while logged out. */
  getOwner(): string {
    return this.getUserLoggedIn() ? ownerOf(this.getAuthor()) : '';
  }

  /** The newest version when it is newer than this one, else the empty text. */
  hasNewerVersion(): string {
    return this.newerVersion.found();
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
    if (state === 'LOGGED_IN_ONLINE' && this.online_state() !== state) {
      this.online_count.update((count) => count + 1);
    }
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

  /** Called when a server is there, and whenever there is a login to bring back. */
  tryToReconnect(): void {
    void this.reconnecting.try();
  }

  // --- Replies -------------------------------------------------------------------------------

  /** Only the answer to a login lets anybody in, and only while somebody still waits for it. */
  async setUserLogin(reply: ServerMessage): Promise<void> {
    const attempt = this.reconnecting.take(reply);
    const asked = attempt ? undefined : this.services.wsHandler.getRequest(reply.token ?? '');
    const isUsers = asked?.cmd === 'LOGIN';
    if (!attempt && !isUsers) return this.declineLogin(reply);
    if (tokenOf(reply)) return this.takeLogin(reply, isUsers);

    this.services.dataHandler.debugLog('Login FAILED');
    if (attempt?.login_token) {
      // Another window that logged in at the same time has a new token, and withdrew this one.
      await this.followOtherWindows();
      const { login_token } = this.user_login();
      if (login_token !== attempt.login_token) return this.tryToReconnect();
      // Otherwise the account is gone, or its password is another one.
      const isTooOld = reply.message === 'WRONG_VERSION';
      this.end_of_login.set(isTooOld ? 'please_update' : 'login_ended');
    }
    return this.logout();
  }

  /** The user gave it up. The server must not go on telling of that farm, or keep the token. */
  private declineLogin(reply: ServerMessage): void {
    const login_token = tokenOf(reply);
    const { wsHandler } = this.services;
    if (!login_token || this.getUserLoggedIn() || wsHandler.isAsking('LOGIN')) return;
    wsHandler.send({ cmd: 'LOGOUT', login_token });
  }

  private async takeLogin(reply: ServerMessage, isUsers: boolean): Promise<void> {
    const previous = this.user_login();
    const data = readLogin(reply.data);
    this.services.dataHandler.debugLog('Login SUCCESS');
    this.reconnecting.succeeded();
    this.settleConnection(this.services.wsHandler.getVelmoraConnectionType());
    const login: UserLogin = {
      ...data,
      environment: this.services.config.getEnvironment(),
      privacy_open: isUsers ? !reply.privacy_agreement : previous.privacy_open,
    };
    this.user_login.set(login);
    this.end_of_login.set(undefined);
    void this.keepLogin(previous.login_token);
    if (!this.isDemo()) takeOverByName(login, this.getAuthor(), this.services);
    // Whoever opens the first page asks who the user is.
    handOverLogin(login, this.services.dataHandler);
    this.setOnlineState('LOGGED_IN_ONLINE');

    this.services.dataHandler.setUserAccess(login.user_access);
    this.services.dataHandler.setProducts(login.products);
    this.services.dataHandler.setLocalVelmoraVersion(login.local_velmora_version);
    await this.services.dataHandler.setLoginSettings(login);
    // Logged out, or logged in anew, while the texts of the language were loading.
    if (this.getSessionToken() !== login.session_token) return;

    this.services.dataHandler.clearHistory();
    this.services.wsHandler.networkSettingsChanged();
    this.validateAppVersion(login);
    this.redirect.follow();
    if (isUsers) void this.askForAgreement();
    this.services.dataHandler.sendMessageCallback(
      'EVENT_LOGIN',
      this.services.dataHandler.getSettings(),
    );
  }

  /** The old token is withdrawn when other windows, and the next start, can find the new one. */
  private async keepLogin(previous?: string): Promise<void> {
    const login = this.user_login();
    const isKept = await this.stored.save(login, this.clearing);
    if (!isKept || !previous || previous === login.login_token) return;
    this.services.wsHandler.send(withdrawLogin(previous).message);
  }

  async receiveReconnect(reply: ServerMessage): Promise<void> {
    if (!this.reconnecting.take(reply)) return;
    // A slow server is asked several times: its first answer holds.
    this.reconnecting.forget();
    if (tokenOf(reply)) {
      // With a whole login the app is online at once, and perhaps no longer when its texts are there.
      await this.takeLogin(reply, false);
      if (this.getLoginToken()) this.services.dataHandler.sendMessageCallback('EVENT_UPDATE_USER');
      return;
    }
    if (reply.data) this.validateAppVersion(recordOf(reply.data));
    if (reply.message !== 'SUCCESS') {
      this.services.dataHandler.debugLog('Reconnect FAILED');
      this.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_LOGIN');
      this.tryToReconnect();
      return;
    }
    this.services.dataHandler.debugLog('Reconnect SUCCESS');
    this.reconnecting.succeeded();
    // Others may have changed them during the interruption, and a save would put the old ones back.
    this.services.wsHandler.askForStores({ cmd: 'GET_SETTINGS' });
    this.services.wsHandler.askForStores({ cmd: 'GET_USER_ACCESS' });
    this.setOnlineState('LOGGED_IN_ONLINE');
    this.services.dataHandler.sendMessageCallback('EVENT_APP_ONLINE', reply.data);
  }

  /** The question stays open over a restart until the user has answered it. */
  private async askForAgreement(): Promise<void> {
    if (!this.user_login().privacy_open) return;
    const isAgreed = await askForAgreement(this.services);
    if (isAgreed === false) void this.end('privacy_refused');
    if (!isAgreed) return;
    this.user_login.update((login) => ({ ...login, privacy_open: false }));
    await this.keepLogin();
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
    this.newerVersion.look(versions, this.platform.kind, this.services);
  }

  // --- Start ---------------------------------------------------------------------------------

  private async start(): Promise<void> {
    await this.services.storage.storageReady();
    const token =
      this.services.permissionsService.isBrowser() &&
      this.serviceToken.claim(this.services.storage);
    const isNew = token && !(await this.stored.read(true))?.login_token;
    await (isNew ? this.logInForService(token) : this.checkOfflineData());
  }

  private logInForService(token: string): Promise<void> {
    this.decided = true;
    this.decide();
    return logInForService(token, this.services, this.reconnecting);
  }

  /** Shows the cached farm at once when a login is stored, and reconnects in the background. */
  private async checkOfflineData(): Promise<void> {
    await this.services.wsHandler.startUp();
    try {
      const login = (await this.stored.read(true)) ?? {};
      // A demo is never resumed, and older versions stored its login.
      if (await this.isDemoStored()) await this.logout();
      else if (login.login_token) await this.restore(login);
    } catch (error) {
      this.services.dataHandler.debugLog(`The stored farm could not be read: ${String(error)}`);
    }
    this.decided = true;
    this.decide();
    this.redirect.start();
  }

  private async isDemoStored(): Promise<boolean> {
    const { storage } = this.services;
    return (await storage.getStorage('APP_IS_DEMO', 'NO').catch(() => 'NO')) === 'YES';
  }

  private async restore(login: UserLogin): Promise<void> {
    this.user_login.set(login);
    await chooseFarm(login, this.services);
    // Before the server tells his new name.
    takeOverByName(login, this.getAuthor(), this.services);
    const cache = await readFarmCache(this.services.storage);
    // Another window may log out while the texts of the language are loading.
    const isStillIn = () => this.getSessionToken() === login.session_token;
    try {
      await restoreFarm(login, cache, isStillIn, this.services);
    } finally {
      // With half a farm the app still starts, and the server brings the rest.
      if (isStillIn()) this.goOnWith(login);
    }
  }

  private goOnWith(login: UserLogin): void {
    this.resumeConnection(login);
    this.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
    // The farm may forbid mobile data: only now its settings are known.
    this.services.wsHandler.networkTypeChanged(this.services.config.network_type);
    this.tryToReconnect();
    void this.askForAgreement();
  }

  /** The login page listens to all servers. A page has one of its own, an app that of its last login. */
  private resumeConnection({ environment }: UserLogin): void {
    const { config, permissionsService, wsHandler } = this.services;
    const place = permissionsService.isApp() ? environment : config.getEnvironment();
    if (!place) return;
    const type = place.endsWith('LOCAL') ? 'LOCAL' : 'CLOUD';
    this.settleConnection(type);
    wsHandler.setVelmoraConnectionType(type);
  }

  // --- Other windows -------------------------------------------------------------------------

  /** Whoever comes back to the login page may have logged in elsewhere since he left it. */
  private async lookFromLoginPage(): Promise<void> {
    const isThere = () => this.services.config.getCurrentPage() === 'app-login-dialog';
    if (!this.decided || !isThere() || this.getUserLoggedIn()) return;
    if (this.serviceToken.wasClaimed) return;
    // The login that has just ended may still be there.
    if ((await this.clearing) && isThere()) await this.followOtherWindows();
  }

  /**
   * Another window with the same storage may have renewed the login, ended it, or let somebody else
   * in. It tells so; before this one comes back online it also looks by itself, as it may have slept.
   */
  private async followOtherWindows(isPatient = false): Promise<void> {
    const { config } = this.services;
    if (!this.decided || this.isDemo()) return;
    const own = this.user_login();
    const stored = await this.stored.read(isPatient);
    // The storage does not tell, or this window has logged in or out meanwhile.
    if (!stored || this.user_login() !== own) return;
    if (isSameUser(stored, own)) {
      const { login_token, privacy_open } = stored;
      return this.user_login.set({ ...own, login_token, privacy_open });
    }
    if (!stored.login_token) {
      await this.leave(['USER_LOGIN', 'APP_IS_DEMO']);
      return this.showLogin();
    }
    // Somebody who is registering a farm is not torn away.
    const isWaiting = ['', 'app-login-dialog'].includes(config.getCurrentPage());
    if (!own.login_token && !isWaiting) return;
    // What is stored is the next user's. Of another farm this window may have written in between.
    const isSameFarm = stored.farm_id === own.farm_id;
    if (own.login_token) await this.leave(isSameFarm ? 'all' : ['USER_LOGIN', 'APP_IS_DEMO']);
    await this.restore(stored);
    if (this.getUserLoggedIn()) void config.navigate('/app-home');
  }

  // --- Logout --------------------------------------------------------------------------------

  /** The user's own logout: a cloud login ends only when the relay has taken note of it. */
  sendLogout(): void {
    if (this.isDemo() || this.services.permissionsService.isLocal()) return void this.end();
    const answer = askWith(this.services)(endOfLogin(this.services), { tellRefusal: true });
    void answer.then(({ state }) => (state === 'done' ? this.giveUp() : undefined));
  }

  /** At once: the server is told, and is not waited for. */
  private end(reason?: LabelKey): Promise<void> {
    if (!this.isDemo()) this.services.wsHandler.send(endOfLogin(this.services).message);
    return this.giveUp(reason);
  }

  /** With the login goes what he has not sent. */
  private giveUp(reason?: LabelKey): Promise<void> {
    this.services.wsHandler.setOfflineBuffer(undefined, true);
    this.end_of_login.set(reason);
    return this.logout();
  }

  /** Also when the server lets the user in no more: what he has not sent waits for his return. */
  async logout(): Promise<void> {
    const isLeft = this.leave();
    // Before that the other windows would still find the login.
    void this.clearing.then(() => this.stored.ended());
    await isLeft;
    const { storage } = this.services;
    await inTime(storage.saveDataSync('APP_IS_DEMO', 'NO'), patience);
    this.serviceToken.release(storage);
    await this.showLogin();
  }

  /** Forgets everything but the server's address, the demo farm and what was not sent. */
  private async leave(alsoKept: string[] | 'all' = []): Promise<void> {
    const { config, dataHandler, wsHandler } = this.services;
    const isDemo = this.isDemo();
    this.canDeactive.forget();
    // A dialog shows what the next user may not see.
    while (config.isModalOpen()) config.closeLatestModal();
    config.is_demo_version.set(false);
    wsHandler.setVelmoraConnectionType(
      this.services.permissionsService.isVelnet() ? 'CLOUD' : 'NONE',
    );
    wsHandler.forgetUnsent();
    this.reconnecting.end();
    this.user_login.set({});
    this.newerVersion.found.set('');
    this.setOnlineState('LOGGED_OUT_OFFLINE');
    config.setSelectedTechnicianFarm({});
    // Emptied and cut off before the first wait: what the farm still sends must not fill the stores
    // again, and the next login must not find, or lose, anything here.
    dataHandler.clearData();
    this.services.devicesService.clearDevices();
    wsHandler.disconnect();

    // What lies there is the farm's, of whoever is logged in in another window.
    if (!isDemo) this.clearing = clearStorage(this.services, alsoKept);
    // A database that is lost, or hangs, must not keep anybody logged in.
    await inTime(this.clearing, patience);
    dataHandler.sendMessageCallback('EVENT_LOGOUT');
    dataHandler.destroyVncDvxDemoComponent();
    dataHandler.destroyVncPjDemoComponent();
  }

  private async showLogin(): Promise<void> {
    if (!this.redirect.request.redirect_page)
      void this.services.config.navigate('app-login-dialog');
    await this.services.wsHandler.startWebsocketByPermission();
  }

  /** Another farm takes the place of the one on screen. */
  clearFarm(): void {
    this.services.wsHandler.abortRequests();
    this.services.devicesService.clearDevices();
    this.services.dataHandler.clearFarm();
    for (const key of farmKeys) this.services.storage.removeStorage(key, {});
  }
}

/** A reply without one lets nobody in. */
function tokenOf({ message, data }: ServerMessage): string | undefined {
  return message === 'SUCCESS' ? textOf(recordOf(data)['login_token']) : undefined;
}
