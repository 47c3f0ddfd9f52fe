import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

/** In the middle of a feeding. */
const now = Date.UTC(2026, 5, 10, 6, 50);
const farm = new Farm({ now: () => now, timezone: 'UTC' });
afterEach(() => farm.stop());

test('the calendar has each piece of work once, and what its details say agrees with it', async () => {
  const app = await logIn(farm);
  const day = Date.UTC(2026, 5, 9) / 1000;
  const data = { start_timestamp: day, end_timestamp: day + 2 * 86400 };
  const entries = ((await app.ask({ cmd: 'GET_calendar', data }))?.['data'] ?? []) as Message[];
  expect(new Set(entries.map((entry) => entry['unique_identifier'])).size).toBe(entries.length);
  const running = entries.filter((entry) => !entry['end_timestamp']);
  expect(running.map(({ type }) => type)).toEqual(['PVN_FEEDING_PROCESS', 'PVN_FEEDING_PROCESS']);
  for (const { detail_data, start_timestamp, end_timestamp, state } of entries) {
    const detail = recordOf((await app.ask(detail_data as { cmd: string }))?.['data']);
    expect(detail).toMatchObject({ start: start_timestamp });
    expect(detail['end']).toBe(end_timestamp);
    expect((detail['alerts'] as unknown[]).length > 0).toBe(state === 'ALARM');
  }
});

test('a note is told to every app, and its deletion too', async () => {
  const app = await logIn(farm);
  const note = { timestamp: now / 1000 + 3600, note: 'Vet' };
  await app.ask({ cmd: 'SET_calendar_note', data: note });
  await quiet();
  const told = app.said.find(({ event_type }) => event_type === 'EVENT_calendar_velnet');
  const [entry] = told?.['data'] as Message[];
  expect(entry).toMatchObject({ text: 'Vet', start_timestamp: note.timestamp });
  const { calendar_note_id } = recordOf(recordOf(entry?.['detail_data'])['data']);
  await app.ask({ cmd: 'DELETE_calendar_note', data: { calendar_note_id } });
  await quiet();
  expect(app.said.at(-1)).toMatchObject({
    event_type: 'EVENT_delete_calendar_entry',
    data: { unique_identifier: entry?.['unique_identifier'] },
  });
});
