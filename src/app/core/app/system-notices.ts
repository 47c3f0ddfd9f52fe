/**
 * Decides when the device itself shows a notification. After the app came back, the server first
 * sends what happened meanwhile, which the push service has already told.
 */
import type { SystemNotices as Notices } from '../../platform/platform';

const quietTime = 5000;

export class SystemNotices {
  /** Lifted for the first time after the first return to the foreground. */
  private block_notification = true;
  private isReturning = false;
  private unblocking?: ReturnType<typeof setTimeout>;
  private notification_id = 0;

  show(notices: Notices, title: string, body: string): void {
    if (this.block_notification) return;
    this.notification_id += 1;
    notices.show(this.notification_id, title, body);
  }

  pause(): void {
    this.block_notification = true;
    this.isReturning = false;
    clearTimeout(this.unblocking);
  }

  resume(online: boolean): void {
    this.pause();
    this.isReturning = true;
    if (online) this.online();
  }

  /** The app reached the farm. */
  online(): void {
    if (!this.isReturning) return;
    this.isReturning = false;
    this.unblocking = setTimeout(() => (this.block_notification = false), quietTime);
  }
}
