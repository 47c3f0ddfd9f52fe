/** What the login itself sends; how users get in stands in `areas/login`. */
import type { Command } from '../transport/ask';
import type { PushRegistration } from '../app/config';

export const logOut = (fcm_token: PushRegistration, login_token?: string): Command => ({
  message: { cmd: 'LOGOUT', fcm_token, login_token },
});

export const withdrawLogin = (login_token?: string): Command => ({
  message: { cmd: 'REMOVE_OLD_LOGIN_TOKEN', login_token },
});

export const agreePrivacy = (): Command => ({ message: { cmd: 'AGREE_PRIVACY' } });
