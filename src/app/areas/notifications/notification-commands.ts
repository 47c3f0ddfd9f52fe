/** What the app tells the farm about its notifications. The marks change with the farm's own message. */
import type { Notification } from '../../core/store/records';
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';

/** The list itself goes into the store. */
export const getNotifications = (): Command => ({
  message: { cmd: 'GET_NOTIFICATIONS' },
  isDone: saysNoError,
});

export const markNotification = (id: Notification['id'], isRead: boolean): Command => ({
  message: { cmd: isRead ? 'SET_NOTIFICATION_READ' : 'SET_NOTIFICATION_UNREAD', data: id },
  isDone: saysNoError,
});

export const markAllNotificationsRead = (): Command => ({
  message: { cmd: 'SET_ALL_NOTIFICATIONS_READ' },
  isDone: saysNoError,
});
