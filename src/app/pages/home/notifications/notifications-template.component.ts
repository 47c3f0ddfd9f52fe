import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { isTicked } from '../../../controls/toggle/toggle';
import { WaitButtonComponent } from '../../../controls/waiting/wait-button.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LoginService } from '../../../core/session/login-service';
import { PermissionsService } from '../../../core/session/permissions-service';
import { StorageService } from '../../../core/storage/storage-service';
import { Converters } from '../../../core/format/converters';
import { DataHandler } from '../../../core/store/data-handler';
import { NotificationService } from '../../../core/store/notification-service';
import type { Notification } from '../../../core/store/records';
import { injectAsk } from '../../../core/transport/ask';
import { injectAwaited } from '../../../core/transport/asked';
import { isSet } from '../../../core/values';
import {
  getNotifications,
  markAllNotificationsRead,
  markNotification,
} from '../../../areas/notifications/notification-commands';
import { notificationKinds } from './notification-kinds';

const pageSize = 20;

/** What the machines had to say, newest first. Whoever manages the start page marks it as read. */
@Component({
  selector: 'app-notifications-template',
  imports: [
    EmptyComponent,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    NgTemplateOutlet,
    NoAnswerComponent,
    WaitButtonComponent,
  ],
  templateUrl: './notifications-template.component.html',
  styleUrl: './notifications-template.component.css',
})
export class NotificationsTemplateComponent {
  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  private readonly notifications = inject(NotificationService);
  private readonly permissions = inject(PermissionsService);
  private readonly storage = inject(StorageService);
  private readonly ask = injectAsk();

  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly mayManage = computed(() =>
    this.permissions.getUserAccess('manage', 'start_page'),
  );
  protected readonly mayMarkAll = computed(
    () => !this.isDemo() && !this.login.getUserIsTechnician(),
  );
  protected readonly hasAny = computed(() => this.dataHandler.getNotifications().length > 0);
  protected readonly list = injectAwaited(
    () => this.hasAny() || this.dataHandler.hasToldNotifications(),
    getNotifications,
  );

  /** The kinds that the farm's settings have switched on. They may come later than the list. */
  protected readonly kinds = computed(() => {
    if (!this.hasAny()) return [];
    const categories = this.notifications.getNotificationsCategories();
    return notificationKinds.flatMap((kind) => {
      const category = categories[kind.type];
      if (!isTicked(category?.state)) return [];
      const isShown = Boolean(this.dataHandler.filter_notifications[kind.type]);
      return [{ ...kind, color: category?.color, isShown }];
    });
  });

  private readonly size = signal(pageSize);
  private readonly chosen = computed(() => {
    const shown = new Map(this.kinds().map((kind) => [kind.type as number, kind]));
    return this.dataHandler
      .getNotifications()
      .filter(({ type }) => shown.get(type)?.isShown)
      .map((notification) => ({ notification, kind: shown.get(notification.type) }));
  });
  protected readonly rows = computed(() => {
    // A new day makes another one of today.
    this.config.minute();
    return this.chosen()
      .slice(0, this.size())
      .map(({ notification, kind }) => ({
        id: notification.id,
        isRead: notification.message_read,
        kind,
        head: notification.head,
        content: notification.content,
        time: this.timeOf(notification),
        error: notification.type === 1 ? notification.error_code : undefined,
      }));
  });
  protected readonly more = computed(() => Math.max(0, this.chosen().length - this.size()));

  protected showMore(): void {
    this.size.update((size) => size + pageSize);
  }

  /** The choice stays on this device. */
  protected toggle(type: number): void {
    const filter = this.dataHandler.filter_notifications;
    this.dataHandler.setFilterNotifications({ ...filter, [type]: !filter[type] });
    const changed = this.dataHandler.filter_notifications;
    this.storage.saveData('GET_FILTER_NOTIFICATIONS', changed, true);
  }

  protected mark(id: Notification['id'], isRead: boolean): void {
    void this.ask(markNotification(id, isRead), { tellRefusal: true });
  }

  protected markAllRead(): void {
    void this.ask(markAllNotificationsRead(), { tellRefusal: true });
  }

  private timeOf({ timestamp }: Notification): string {
    const { converters } = this;
    if (!converters.isToday(timestamp))
      return String(converters.calcDateTime(timestamp, 'shortdatetime'));
    return `${converters.getLabel('today')} ${converters.calcDateTime(timestamp, 'time')}`;
  }
}
