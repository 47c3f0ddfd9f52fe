import { expect, test } from 'vitest';
import type { CalendarEvent } from '../../areas/calendar/calendar-commands';
import { entryRow } from './entry-rows';

const write = { time: (time: number) => `${time}`, label: (key: string) => key };
const work = { unique_identifier: '1', type: 'PVN_HEATING_PROCESS', start_timestamp: 7 } as const;

test.each<[string, Partial<CalendarEvent>, string | undefined]>([
  ['its end', { state: 'STANDARD', end_timestamp: 9 }, '7 - 9'],
  ['no end while it runs', { state: 'ALARM' }, '7'],
  ['one time where it ended at once', { state: 'ARCHIVED', end_timestamp: 7 }, '7'],
  ['nothing in a state that is not known', {}, undefined],
  ['nothing of an archived note', { type: 'NOTIFICATION', state: 'ARCHIVED' }, undefined],
])('an entry shows %s', (_, event, time) => {
  expect(entryRow({ ...work, ...event }, write)?.time).toBe(time);
});
