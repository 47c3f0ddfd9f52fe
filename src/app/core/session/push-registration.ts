/** Asks a phone's user for push notifications, and its push service for the token that brings them. */
import type { Platform } from '../../platform/platform';

/** False until the push service answered. */
export type PushRegistration = false | { registrationId: string | false };

const longestWait = 5000;

export class PushNotifications {
  firebase_registration_id: PushRegistration = false;
  push_notifications_allowed = false;

  /**
   * Settles when the app may go on. Android's first login carries the token, so the app waits for
   * it, but not for long: a phone without push services never answers.
   */
  async register({ push, kind }: Platform): Promise<void> {
    if (!push.available) return;
    this.push_notifications_allowed = await push.requestPermission().catch(() => false);
    if (!this.push_notifications_allowed) return;

    const answered = new Promise<void>((resolve) => {
      const registered = (token: string) => {
        this.firebase_registration_id = { registrationId: token || false };
        resolve();
      };
      push.register(registered, resolve).catch(resolve);
      setTimeout(resolve, longestWait);
    });
    if (kind !== 'ios') await answered;
  }
}
