/** Turns what the connections do into the online state, and keeps watch over silent servers. */
import type { Services } from '../../services';
import type { NetworkType } from '../../platform/platform';
import type { OnlineState } from '../session/login-service';
import type { WebsocketService } from './websocket-service';

/** A living server sends a "PING" more often than this. */
const longestSilence = 15000;

type Needs = Pick<Services, 'config' | 'dataHandler' | 'login' | 'permissionsService'>;

export class Supervision {
  /** Whether requests can be sent at once. */
  isUp = false;
  private last_message?: number;

  constructor(
    private readonly websocket: WebsocketService,
    private readonly services: Needs,
  ) {}

  connectionStateChanged(up: boolean): void {
    this.isUp = up;
    if (up) this.heard();
    const next = this.stateAfter(up);
    if (next) this.services.login.setOnlineState(next);
    if (up) this.services.login.tryToReconnect();
  }

  private stateAfter(up: boolean): OnlineState | undefined {
    const { login } = this.services;
    if (login.getUserLoggedIn()) {
      if (!up) return 'LOGGED_IN_OFFLINE';
      const wasLost = login.getOnlineState() === 'LOGGED_IN_OFFLINE';
      return wasLost ? 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT' : undefined;
    }
    if (up) return 'LOGGED_OUT_ONLINE';
    // A server that is away at the start must not disturb the login that is being read.
    return login.isRestored() ? 'LOGGED_OUT_OFFLINE' : undefined;
  }

  /** Any text is a sign of life. */
  heard(): void {
    this.last_message = Date.now();
  }

  /** Called every 3 s. */
  watch(): void {
    // A device clock that was set back counts as silence too, or nobody would watch for a while.
    const silence = Math.abs(Date.now() - (this.last_message ?? Date.now()));
    const { websocket } = this;
    const isStarted = websocket.cloudWebsocketStarted() || websocket.LocalWebsocketStarted();
    if (silence > longestSilence && isStarted) {
      this.heard();
      websocket.disconnectLocalServer();
      websocket.disconnectCloudServer();
    }
  }

  /** Mobile data carry the cloud connection only where the farm allows it. */
  networkTypeChanged(type: NetworkType): void {
    if (!this.isCloudApp()) return;
    const isForbidden = this.services.dataHandler.getSettings().mobile_usage === false;
    const isLoginPage =
      this.services.config.getCurrentPage().replace('/', '') === 'app-login-dialog';
    if (type === 'mobile' && isForbidden && !isLoginPage) {
      this.goOffline();
    } else if (!this.websocket.cloudWebsocketStarted()) {
      if (this.services.login.getUserLoggedIn()) {
        this.services.login.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
      }
      this.websocket.startCloudWebsocket();
    }
  }

  /** Looks a second later, when a page that changes the setting has had its turn. */
  networkSettingsChanged(): void {
    setTimeout(() => {
      const settings = this.services.dataHandler.getSettings();
      const isForbidden = Object.keys(settings).length > 0 && !settings.mobile_usage;
      const { network_type, override_mobile_settings } = this.services.config;
      if (
        isForbidden &&
        network_type === 'mobile' &&
        !override_mobile_settings &&
        this.isCloudApp() &&
        this.services.login.getUserLoggedIn()
      ) {
        this.goOffline();
      }
    }, 1000);
  }

  private isCloudApp(): boolean {
    return this.services.permissionsService.isCloudApp() && !this.services.config.is_demo_version();
  }

  private goOffline(): void {
    const isLoggedIn = this.services.login.getUserLoggedIn();
    this.services.login.setOnlineState(isLoggedIn ? 'LOGGED_IN_OFFLINE' : 'LOGGED_OUT_OFFLINE');
    this.websocket.stoppCloudWebsocket();
  }
}
