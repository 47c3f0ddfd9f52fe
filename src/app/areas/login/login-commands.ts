/** How users get into a farm, and from one to another. */
import type { PushRegistration } from '../../core/app/config';
import type { Command } from '../../core/transport/ask';

/** Asks to be let in. The login service takes the answer; the asker hears whether it was one. */
export interface LoginRequest {
  farm_name: string;
  user_name: string;
  password: string;
  demo_language_override?: string;
  fcm_token: PushRegistration;
  version: string;
  network_type: string;
  available_platforms: Record<string, string>;
}

export const logIn = (login: LoginRequest): Command => ({ message: { cmd: 'LOGIN', ...login } });

/** The cloud sends the user a mail with which he can set a new password. */
export const recoverPassword = (farm: string, username: string): Command => ({
  message: { cmd: 'PASSWORD_RECOVERY', farm, username },
});

/** A technician turns to another farm. */
export const selectFarm = (farm_id: number | string): Command => ({
  message: { cmd: 'SELECT_FARM', data: farm_id },
});
