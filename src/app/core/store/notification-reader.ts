/** Turns the server's notifications into what the list shows. */
import type { LoginService } from '../session/login-service';
import type { Converters } from '../format/converters';
import { labelKey } from '../format/label-keys';
import { intOf, isRecord, isSet, timeOf } from '../values';
import { numberOrText } from './device-readers';
import type { Notification } from './records';
import { keyOf } from './tables';

const icons: Record<number, string> = {
  1: 'exclamation-circle',
  2: 'exclamation-triangle',
  3: 'info-circle',
  4: 'check-circle',
  5: 'cow',
};
const required = [
  'type',
  'label',
  'data',
  'system_label',
  'system_name',
  'timestamp',
  'message_read',
];

/** Nothing for a record that lacks what the list needs. */
export function readNotification(
  value: unknown,
  converters: Converters,
  login: LoginService,
): Notification | undefined {
  if (!isRecord(value) || required.some((field) => value[field] === undefined)) return undefined;
  const type = intOf(value['type']) ?? 0;
  const farm_id = numberOrText(value['farm_id']);
  const notification: Notification = {
    id: numberOrText(value['id']) ?? '',
    type: type === 9 ? 1 : type,
    label: keyOf(value['label']),
    data: parsed(value['data']),
    system_label: keyOf(value['system_label']),
    system_name: keyOf(value['system_name']),
    timestamp: timeOf(value['timestamp']) ?? 0,
    message_read: isSet(value['message_read']),
    message_read_temp: false,
    farm_id,
    farm_name: login.getUserLogin().farm_ids?.[farm_id ?? '']?.farm_name ?? null,
    is_technician: login.getUserIsTechnician(),
    error_code: numberOrText(value['error_code']),
    head: '',
    content: '',
    search: '',
  };
  notification.icon = icons[notification.type];
  translate(notification, converters);
  return notification;
}

/** Writes the texts in the language that the app shows now. */
export function translate(notification: Notification, converters: Converters): void {
  const { data, error_code, farm_name, is_technician, label, timestamp } = notification;
  const system = `${converters.getLabel(labelKey(notification.system_label))}: ${notification.system_name}`;
  const time = converters.calcDateTime(timestamp, 'shortdatetime');
  notification.head = is_technician && farm_name ? `${farm_name} ${system}` : system;
  notification.content = converters.getExtLabel(labelKey(label), valuesOf(data));
  notification.search = `${error_code ?? ''}${time}${notification.content}${system}`;
}

/** Values under names fill the text in their order, like a list. Nobody can read a record. */
function valuesOf(data: unknown): unknown {
  if (typeof data !== 'object') return data;
  return Object.values(data ?? {}).map((value: unknown) => (isRecord(value) ? '' : value));
}

function parsed(data: unknown): unknown {
  if (typeof data !== 'string') return data;
  try {
    return JSON.parse(data);
  } catch {
    return data;
  }
}
