import { inject, Injectable } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { Config } from '../../core/app/config';
import { logIn } from '../../areas/login/login-commands';
import { PermissionsService } from '../../core/session/permissions-service';
import type { ConnectionType } from '../../core/transport/protocol';
import { injectAsk } from '../../core/transport/ask';
import { WsHandler } from '../../core/transport/ws-handler';
import { BUILD_SETTINGS } from '../../shell/build-settings';

export interface Credentials {
  farm: string;
  user: string;
  password: string;
}

/** What the page tells of a login that the server refused; of a missing answer tells the loading screen. */
const refusals = new Map<string, LabelKey>([
  ['DENIED', 'access_denied'],
  ['WRONG_VERSION', 'please_update'],
]);

/** The ways into the app: the cloud, the farm server, the demo farm. */
@Injectable({ providedIn: 'root' })
export class LoginFlow {
  private readonly config = inject(Config);
  private readonly permissions = inject(PermissionsService);
  private readonly wsHandler = inject(WsHandler);
  private readonly build = inject(BUILD_SETTINGS);
  private readonly ask = injectAsk();
  private isBusy = false;

  /** Until a login chooses one, the app listens to both servers. */
  resetConnection(): void {
    this.wsHandler.setVelmoraConnectionType(this.permissions.isVelnet() ? 'CLOUD' : 'NONE');
  }

  isDemoAccount({ farm, user }: Credentials): boolean {
    const { demo_farm_name, demo_user_name, fair_demo_user_name } = this.build;
    return farm === demo_farm_name && [demo_user_name, fair_demo_user_name].includes(user);
  }

  /**
   * Gives the label key of a refusal. The login service has taken the answer before: after a
   * success the start page is on its way already.
   */
  async logIn(
    type: Exclude<ConnectionType, 'NONE'>,
    { farm, user, password }: Credentials,
    demoLanguage?: string,
  ): Promise<LabelKey | undefined> {
    if (this.isBusy) return undefined;
    this.isBusy = true;
    this.config.is_demo_version.set(type === 'DEMO');
    this.wsHandler.setVelmoraConnectionType(type);
    if (type !== 'DEMO' && !(await this.waitForServer(type))) {
      this.isBusy = false;
      this.resetConnection();
      return undefined;
    }

    const answer = await this.ask(
      logIn({
        fcm_token: this.config.getFirebaseRegistrationId(),
        farm_name: type === 'LOCAL' ? 'local' : farm,
        user_name: user,
        password,
        version: this.config.getAppVersion(),
        network_type: this.config.network_type,
        demo_language_override: demoLanguage,
        available_platforms: this.config.getAvailablePlatforms(),
      }),
    );
    this.isBusy = false;

    if (answer.state === 'done') return undefined;
    this.config.is_demo_version.set(false);
    if (answer.state !== 'refused') {
      this.resetConnection();
      return undefined;
    }
    return refusals.get(answer.word) ?? 'login_refused';
  }

  /** Somebody may be quicker than the connection, which a refused login closes for a moment. */
  private async waitForServer(type: 'CLOUD' | 'LOCAL'): Promise<boolean> {
    const { config, wsHandler } = this;
    let isGivenUp = false;
    const closeModal = () => (isGivenUp = true);
    config.setLoadingScreen({ state: 'LOADING', token: undefined, closeModal });
    const end = Date.now() + 10_000;
    while (Date.now() < end && !isGivenUp) {
      const state =
        type === 'CLOUD' ? wsHandler.getCloudServerState() : wsHandler.getLocalServerState();
      if (state === 'CONNECTED') return true;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    if (!isGivenUp) config.setLoadingScreen({ state: 'OFFLINE', closeModal: undefined });
    return false;
  }

  async startDemo(language: string, typedUser?: string): Promise<void> {
    const { demo_farm_name, demo_user_name, demo_password, fair_demo_user_name } = this.build;
    const user = typedUser === fair_demo_user_name ? fair_demo_user_name : demo_user_name;
    const abort = () => this.resetConnection();
    this.config.setLoadingScreen({ state: 'LOADING', token: undefined, closeModal: abort });
    const started = await this.wsHandler.initDemo(user);
    if (this.config.loadingscreen().closeModal !== abort) return;

    if (started && !this.wsHandler.hasDemoData()) {
      // The cloud keeps them. No machine could have answered.
      this.resetConnection();
      const missing = this.wsHandler.getMissingServer() ?? 'CLOUD';
      this.config.setLoadingScreen({ state: 'TIMEOUT', missing, closeModal: undefined });
      return;
    }
    if (started) {
      const account = { farm: demo_farm_name, user, password: demo_password };
      await this.logIn('DEMO', account, language);
      return;
    }
    this.resetConnection();
    this.config.setLoadingScreen({ state: '', closeModal: undefined });
    this.config.openModal({ type: 'info_dialog', header: 'demo', content: 'demo_not_started' });
  }
}
