/** The entries of a day as the month shows them. */
import type { CalendarEvent, CalendarType } from '../../areas/calendar/calendar-commands';
import { calendarTypeNames } from '../../areas/calendar/calendar-service';
import type { LabelKey } from '../../core/format/label-keys';

export interface EntryRow {
  /** The entry itself, for whoever opens it. */
  event: CalendarEvent;
  type: CalendarType;
  picture: string;
  /** When it began, and when it ended. */
  time: string;
  text: string;
  /** All of it in words. */
  name: string;
  isAlarm: boolean;
}

/** How the app writes what an entry holds. */
export interface EntryWriter {
  time: (time: number) => string;
  label: (key: LabelKey) => string;
}

export const byTime = (a: CalendarEvent, b: CalendarEvent): number =>
  a.start_timestamp - b.start_timestamp || (a.device_mac ?? '').localeCompare(b.device_mac ?? '');

const picture = (name: string) => `assets/calendar/${name}.png`;

/** Nothing for an entry that this app does not know how to draw. */
export function entryRow(event: CalendarEvent, write: EntryWriter): EntryRow | undefined {
  const { type, state, start_timestamp: start, end_timestamp: end, text = '' } = event;
  const isNote = type === 'NOTIFICATION';
  if (!type || !state || (isNote && state !== 'STANDARD')) return undefined;
  const times = end && start !== end ? [start, end] : [start];
  const time = times.map(write.time).join(' - ');
  const isAlarm = state === 'ALARM';
  const alarm = isAlarm ? write.label('ur_alerts') : '';
  return {
    event,
    type,
    time,
    text,
    isAlarm,
    name: [write.label(calendarTypeNames[type]), time, text, alarm].filter(Boolean).join(', '),
    picture: picture(isNote ? 'Button_Note' : type),
  };
}
