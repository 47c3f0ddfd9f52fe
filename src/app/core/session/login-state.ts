/** Who is logged in, and how the app stands with the server. Everybody may ask; nothing here acts. */
import { signal } from '@angular/core';
import type { LabelKey } from '../format/label-keys';
import type { UserLogin } from '../store/records';
import { textOf } from '../values';

export type OnlineState =
  | 'LOGGED_OUT_OFFLINE'
  | 'LOGGED_OUT_ONLINE'
  | 'LOGGED_IN_ONLINE'
  | 'LOGGED_IN_OFFLINE'
  | 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT'
  | 'LOGGED_IN_OFFLINE_TRY_TO_LOGIN';

export class LoginState {
  protected readonly online_state = signal<OnlineState>('LOGGED_OUT_OFFLINE');
  protected readonly online_count = signal(0);
  /**
   * How often the user has come online, for whoever asks anew after an interruption: one that is over
   * before the page is drawn again shows in nothing else.
   */
  readonly onlineCount = this.online_count.asReadonly();
  protected readonly user_login = signal<UserLogin>({});
  protected readonly end_of_login = signal<LabelKey | undefined>(undefined);
  /** Label key of why the login page is there again, if it has to say so. */
  readonly endOfLogin = this.end_of_login.asReadonly();

  getOnlineState(): OnlineState {
    return this.online_state();
  }

  getUserLoggedIn(): boolean {
    return this.online_state().startsWith('LOGGED_IN');
  }

  getServerNotConnected(): boolean {
    return /OFFLINE/.test(this.online_state());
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
}
