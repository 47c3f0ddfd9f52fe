/**
 * Brings a login back after an interruption or a start: resumes its session, or logs in again with
 * the token that the browser keeps.
 */
import type { Services } from '../../services';
import type { CommandMessage, ServerMessage, Token } from '../transport/protocol';

/** Milliseconds after which an attempt without an answer is made again. */
const patience = 3000;

type Needs = Pick<
  Services,
  'config' | 'dataHandler' | 'login' | 'permissionsService' | 'wsHandler'
>;

interface Attempt {
  cmd: string;
  login_token?: string;
}

export class Reconnecting {
  /** Until the first success a browser logs in anew instead of resuming its session. */
  private isStartup = true;
  private readonly attempts = new Map<Token, Attempt>();
  private next?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly services: Needs,
    /** Other windows may have changed the login, or ended it. */
    private readonly lookAtLogin: () => Promise<void>,
  ) {}

  /** At once, and again until there is an answer. What finds no open connection is lost. */
  async try(): Promise<void> {
    clearTimeout(this.next);
    const { login, permissionsService } = this.services;
    const { login_token, session_token, technician } = login.getUserLogin();
    if (!login_token || !session_token || !this.isWanted()) return;
    const turn = setTimeout(() => void this.try(), patience);
    this.next = turn;

    // Also before a session is resumed: it outlives the logout in another window.
    await this.lookAtLogin();
    if (this.next !== turn || !this.isWanted()) return;
    // A technician never resumes a session, and a browser that was just opened does not either.
    const startsAnew = technician || (permissionsService.isBrowser() && this.isStartup);
    if (login.getOnlineState() === 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT') {
      if (!startsAnew) return this.resumeSession();
      login.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_LOGIN');
    }
    this.logIn();
  }

  /** Notes an attempt, whose answer counts once. */
  begin(message: CommandMessage): CommandMessage & { token: Token } {
    const token = this.services.wsHandler.getToken();
    this.attempts.set(token, {
      cmd: message.cmd,
      login_token: message['login_token'] as string | undefined,
    });
    return { ...message, token };
  }

  /** The attempt that a message answers, if it is still of interest. */
  take({ cmd = '', token = '' }: ServerMessage): Attempt | undefined {
    const attempt = this.attempts.get(token);
    const isLogin = cmd.startsWith('LOGIN');
    if (!attempt || isLogin !== attempt.cmd.startsWith('LOGIN')) return undefined;
    this.attempts.delete(token);
    return attempt;
  }

  /** What was asked before the answer that counts is of no interest any more. */
  forget(): void {
    this.attempts.clear();
    clearTimeout(this.next);
  }

  succeeded(): void {
    this.forget();
    this.isStartup = false;
  }

  /** Whoever is let in next has no session yet. */
  end(): void {
    this.forget();
    this.isStartup = true;
  }

  private isWanted(): boolean {
    return this.services.login.getOnlineState().startsWith('LOGGED_IN_OFFLINE_TRY');
  }

  private resumeSession(): void {
    const { config, dataHandler, login, wsHandler } = this.services;
    const { session_token, user_id, farm_id } = login.getUserLogin();
    dataHandler.debugLog('-- Sending Reconnect');
    const version = config.getAppVersion();
    wsHandler.send(this.begin({ cmd: 'RECONNECT', session_token, user_id, farm_id, version }));
  }

  private logIn(): void {
    const { config, dataHandler, login, wsHandler } = this.services;
    const { login_token, technician } = login.getUserLogin();
    dataHandler.debugLog(technician ? '-- Sending Technican Login' : '-- Sending Login');
    const message = technician
      ? { cmd: 'LOGIN_TECHNICIAN', login_token, farm_id: config.getTechnicianFarmId() }
      : { cmd: 'LOGIN', login_token };
    wsHandler.send(this.begin({ ...message, ...aboutApp(config) }));
  }
}

/** What every login tells of the app. */
export function aboutApp(config: Services['config']) {
  return {
    fcm_token: config.getFirebaseRegistrationId(),
    version: config.getAppVersion(),
    available_platforms: config.getAvailablePlatforms(),
  };
}
