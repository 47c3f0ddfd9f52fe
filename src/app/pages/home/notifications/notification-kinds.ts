/** The five kinds of notifications, by the type that the server gives them. */
import {
  faCircleCheck,
  faCircleExclamation,
  faCircleInfo,
  faCow,
  faTriangleExclamation,
} from '@fortawesome/free-solid-svg-icons';

export const notificationKinds = [
  { type: 1, label: 'notification_critical', icon: faCircleExclamation },
  { type: 2, label: 'notification_warning', icon: faTriangleExclamation },
  { type: 3, label: 'notification_info', icon: faCircleInfo },
  { type: 4, label: 'notification_ok', icon: faCircleCheck },
  { type: 5, label: 'notification_calf', icon: faCow },
] as const;

export type NotificationKind = (typeof notificationKinds)[number];
