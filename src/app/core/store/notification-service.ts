/** The notifications of all machines of the farm, newest first. */
import { signal } from '@angular/core';
import type { Services } from '../../services';
import type { ServerMessage } from '../transport/protocol';
import { intOf, isRecord, recordOf } from '../values';
import { readNotification, translate } from './notification-reader';
import type { Notification, NotificationCategory } from './records';
import { keyOf } from './tables';

const capacity = 200;
/** A full list leaves room for what is pushed after it. */
const kept = 190;

type Needs = Pick<Services, 'config' | 'converters' | 'dataHandler' | 'login'>;

export class NotificationService {
  private services!: Needs;
  private notifications: Notification[] = [];
  /** Those of the last connection: they stay on show until the server has sent another list. */
  private older: readonly Notification[] = [];
  private readonly categories = signal<Readonly<Record<number, NotificationCategory>>>({});
  private readonly ids = new Set<string>();

  initClasses(services: Needs): void {
    this.services = services;
  }

  setNotifications(list: unknown): void {
    if (!Array.isArray(list)) return;
    this.older = [];
    for (const record of list) {
      const notification = this.accept(record);
      if (notification) this.notifications.push(notification);
    }
    this.sortNotifications();
    if (this.notifications.length > capacity) this.drop(this.notifications.splice(kept));
    this.handOver();
  }

  /** The list as it was stored when the app was closed. */
  setNotificationObjectFromDataHandler(list: unknown): void {
    this.setNotifications(list);
  }

  pushNotification(record: unknown): void {
    const notification = this.accept(record);
    if (notification) {
      this.notifications.unshift(notification);
      this.services.config.showSystemNotification(notification.head, notification.content);
      this.drop(this.notifications.splice(capacity));
    }
    this.sortNotifications();
    this.handOver();
  }

  /** The list shows only what has a category, so it is told even though no notification came. */
  setNotificationsCategories(list: unknown): void {
    if (!Array.isArray(list)) return;
    const categories = { ...this.categories() };
    for (const category of list) {
      const type = isRecord(category) && intOf(category['type']);
      if (type) categories[type] = category as unknown as NotificationCategory;
    }
    this.categories.set(categories);
    this.refreshNotifications();
    if (this.notifications.length > 0) this.handOver();
  }

  /** Every new language comes with categories. */
  refreshNotifications(): void {
    for (const notification of this.notifications) {
      if (this.categorize(notification)) translate(notification, this.services.converters);
    }
  }

  sortNotifications(): void {
    this.notifications.sort((a, b) => b.timestamp - a.timestamp);
  }

  setNotificationRead(message: ServerMessage): void {
    this.mark(message, true);
  }

  setNotificationUnread(message: ServerMessage): void {
    this.mark(message, false);
  }

  setNotificationsRead(): void {
    for (const notification of this.shown()) notification.message_read = true;
    this.handOver();
  }

  clearNotifications(stayOnShow = false): void {
    this.older = stayOnShow ? this.shown() : [];
    this.notifications = [];
    this.ids.clear();
  }

  getNotifications(): Notification[] {
    return this.notifications;
  }

  getNotificationsCategories(): Readonly<Record<number, NotificationCategory>> {
    return this.categories();
  }

  /** Nothing for a record that cannot be shown or is in the list already. */
  private accept(record: unknown): Notification | undefined {
    const id = keyOf(recordOf(record)['id']);
    if (this.ids.has(id)) return undefined;
    const notification = readNotification(record, this.services.converters, this.services.login);
    if (!notification) return undefined;
    this.ids.add(id);
    this.categorize(notification);
    return notification;
  }

  /** False when the farm has no category for it. */
  private categorize(notification: Notification): boolean {
    const category = this.categories()[notification.type];
    if (category) Object.assign(notification, { color: category.color, state: category.state });
    return category !== undefined;
  }

  private drop(notifications: Notification[]): void {
    for (const { id } of notifications) this.ids.delete(keyOf(id));
  }

  private mark({ data }: ServerMessage, read: boolean): void {
    if (!data) return;
    const notification = this.shown().find(({ id }) => keyOf(id) === keyOf(data));
    if (notification) notification.message_read = read;
    this.handOver();
  }

  private shown(): Notification[] {
    return [...this.notifications, ...this.older.filter(({ id }) => !this.ids.has(keyOf(id)))];
  }

  private handOver(): void {
    this.services.dataHandler.setNotifications(this.shown());
  }
}
