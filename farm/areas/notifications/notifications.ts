/** Messages of the machines to the people on the farm, newest first. */
import { each, stateOf } from '../../area.ts';
import type { Area, Commands, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { isIll } from '../../drinking.ts';
import type { Calf } from '../../herd.ts';
import { managed } from '../../rights.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { troubleNews } from '../feeders/status.ts';

export interface News {
  /** 1 error, 2 warning, 3 note, 4 system, 5 calf. */
  type: number;
  label: string;
  data: unknown[];
  system_label: string;
  system_name: string;
  /** Unix seconds. */
  timestamp: number;
  error_code?: number;
}

export interface Notification extends News {
  id: number;
  message_read: boolean;
  farm_id: number;
}

const hour = 3600;

export const calfNews = ({ CALF_number, feeder }: Calf, timestamp: number): News => ({
  type: 5,
  label: 'farm_calf_alarm',
  data: [CALF_number],
  system_label: 'dv_',
  system_name: `${feeder.KRV_number}`,
  timestamp,
});

const backupNews = (timestamp: number): News => ({
  type: 4,
  label: 'farm_backup_done',
  data: [],
  system_label: 'Velmora',
  system_name: 'Farm office',
  timestamp,
});

/** The last three days. What is older than half a day has been read. */
function newNotifications({ farm_id, feeders, calves, clock, when }: Barn): Notification[] {
  if (feeders.length === 0) return [];
  const hours = Array.from({ length: 72 }, (_, back) => clock.now - back * hour);
  const mornings = [0, 1, 2].map((back) => when(clock.day - back, 1));
  const ill = [...calves.values()].filter((calf) => isIll(calf, clock.day - calf.born));
  const news = [
    ...hours.flatMap((time) => feeders.flatMap((feeder) => troubleNews(feeder, time) ?? [])),
    ...mornings.map(backupNews),
    ...ill.map((calf) => calfNews(calf, when(clock.day))),
  ].sort((a, b) => b.timestamp - a.timestamp);
  return news.map((entry, at) => ({
    ...entry,
    id: farm_id * 100000 + news.length - at,
    message_read: clock.now - entry.timestamp > 12 * hour,
    farm_id,
  }));
}

const notificationsOf = stateOf(newNotifications);

const tellOf = (barn: Barn, notification: Notification) =>
  barn.tell({ cmd: 'GET_NOTIFICATION', data: notification });

export function notify(barn: Barn, news: News): void {
  const notifications = notificationsOf(barn);
  const id = (notifications[0]?.id ?? barn.farm_id * 100000) + 1;
  const notification = { ...news, id, message_read: false, farm_id: barn.farm_id };
  notifications.unshift(notification);
  tellOf(barn, notification);
}

/** Every app that shows the farm hears which messages were read. */
const mark =
  (message_read: boolean) =>
  ({ barn, command }: Request): Message => {
    const id = command['data'];
    const found = notificationsOf(barn).find((notification) => notification.id === Number(id));
    if (!found) return { message: 'ERROR' };
    found.message_read = message_read;
    barn.tell({ cmd: command['cmd'], data: id });
    return { message: 'SUCCESS', data: id };
  };

const questions: Commands = {
  GET_NOTIFICATIONS({ barn, connection: { farm }, command }) {
    // A technician who has chosen no farm yet sees what all of his farms report.
    const barns = barn === farm.nowhere ? [...farm.barns.values()] : [barn];
    const wanted = recordOf(recordOf(command['data'])['message_categories_parsed']);
    const data = barns.flatMap(notificationsOf).filter(({ type }) => wanted[type] !== false);
    return { message: 'SUCCESS', data };
  },
};

const changes = managed('start_page', {
  SET_NOTIFICATION_READ: mark(true),
  SET_NOTIFICATION_UNREAD: mark(false),
  SET_ALL_NOTIFICATIONS_READ({ barn }) {
    for (const notification of notificationsOf(barn)) notification.message_read = true;
    barn.tell({ cmd: 'SET_ALL_NOTIFICATIONS_READ' });
    return { message: 'SUCCESS' };
  },
});

export const notificationArea: Area = {
  commands: [questions, changes],
  repeats: [each((barn) => notificationsOf(barn).slice(0, 20), tellOf)],
};
