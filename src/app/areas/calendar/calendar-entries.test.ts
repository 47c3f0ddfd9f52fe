/*
 * Tells raw records to a fresh CalendarEntries through readCalendar and reads back which
 * identifiers a day holds, in order. Which telling wins depends on a counter: news and deletions
 * take the next number, an answer carries that of its question. The last two tests stop at
 * readCalendar and check the requests that its entries yield.
 */
import { expect, test } from 'vitest';
import { startOfDay } from '../../core/format/days';
import { deleteCalendarNote, readCalendar, type CalendarWindow } from './calendar-commands';
import { CalendarEntries } from './calendar-entries';

const monday = startOfDay(Date.UTC(2027, 2, 1, 12) / 1000);
const tuesday = startOfDay(monday, 1);
const week: CalendarWindow = { start_timestamp: monday, end_timestamp: startOfDay(monday, 7) };

const entry = (id: string, device_mac: string, start_timestamp: number, more = {}) => ({
  unique_identifier: id,
  device_mac,
  start_timestamp,
  ...more,
});

function setUp() {
  const entries = new CalendarEntries();
  // Without a window nothing of these days is tidied away, and each call takes a new number, so it
  // is newer than those before.
  const tell = (data: unknown[], window?: CalendarWindow) =>
    entries.insert(readCalendar({ data }, window));
  const ids = (day: number) => entries.ofDay(day).map(({ unique_identifier }) => unique_identifier);
  return { entries, tell, ids };
}

test('an entry that is told again changes in its place, and one that has moved joins its new day', () => {
  const { entries, tell, ids } = setUp();
  const feeding = { type: 'PVN_FEEDING_PROCESS', text: '200 l' };
  tell([entry('a', 'A', monday + 60, feeding), entry('b', 'A', monday + 90)]);
  tell([{ unique_identifier: 'a', start_timestamp: monday + 60, state: 'ALARM' }]);
  expect(ids(monday)).toEqual(['a', 'b']);
  expect(entries.ofDay(monday)[0]).toMatchObject({ ...feeding, device_mac: 'A', state: 'ALARM' });
  tell([entry('b', 'A', tuesday)]);
  // The moved entry joins Tuesday while Monday keeps its old copy; remove goes through all days
  // and so takes out both.
  expect([ids(monday), ids(tuesday)]).toEqual([['a', 'b'], ['b']]);
  entries.remove('b');
  expect([ids(monday), ids(tuesday)]).toEqual([['a'], []]);
});

test('what is told without its time leaves the entry alone', () => {
  const { tell, ids } = setUp();
  tell([entry('a', 'A', monday)]);
  tell([{ unique_identifier: 'a', state: 'ALARM' }]);
  tell([entry('a', 'A', monday)]);
  expect(ids(monday)).toEqual(['a']);
});

test('an answer takes away what the machine of its latest entry no longer knows of these days', () => {
  const { tell, ids } = setUp();
  const before = entry('before', 'B', monday - 60);
  tell([before, entry('old A', 'A', monday), entry('old B', 'B', tuesday)]);
  // Sorted by start, B is the latest although it is told first, so only machine B is tidied: "old
  // B" goes, "old A" stays, and "before" lies outside the week.
  tell([entry('B', 'B', tuesday + 60), entry('A', 'A', monday + 60)], week);
  expect([ids(startOfDay(monday, -1)), ids(monday), ids(tuesday)]).toEqual([
    ['before'],
    ['old A', 'A'],
    ['B'],
  ]);
  // With no latest entry there is no machine to speak for, so nothing goes.
  tell([], week);
  expect(ids(tuesday)).toEqual(['B']);
});

const note = (id: string, more = {}) =>
  entry(id, 'Velnet', monday, { type: 'NOTIFICATION', ...more });

test('what is told or deleted after a question is newer than its answer', () => {
  const { entries, ids } = setUp();
  const tell = (data: unknown[], asOf?: number) =>
    entries.insert(
      readCalendar({ cmd: 'GET_calendar_velnet', data }, asOf ? week : undefined),
      asOf,
    );
  tell([note('deleted'), note('changed', { text: 'old' })]);
  // The first telling took 1, so the questions get 2 and 3, the news after them 4, and the two
  // removals 5 and 6.
  const first = entries.asking();
  const second = entries.asking();
  tell([note('added'), note('changed', { text: 'new' })]);
  entries.remove('deleted');
  entries.remove('never seen');
  const old = [note('deleted'), note('changed', { text: 'old' }), note('never seen')];
  // At 2 this answer loses to 4, 5 and 6; only "gone soon", of which nothing newer is known, gets
  // in.
  tell([...old, note('gone soon')], first);
  expect(ids(monday)).toEqual(['changed', 'added', 'gone soon']);
  expect(entries.ofDay(monday)[0]?.text).toBe('new');
  // Answers may come in another order than they were asked for.
  tell(old, second);
  // The answer at 3 lacked "gone soon", held since 2, and marked it gone at 3, so this one at 2
  // cannot bring it back.
  tell([...old, note('gone soon')], first);
  expect(ids(monday)).toEqual(['changed', 'added']);
  // What was asked for on another farm.
  entries.clear();
  // Clearing forgets the deletions too; only its own number, 7, turns away this answer at 3.
  tell(old, second);
  expect(ids(monday)).toEqual([]);
});

test('the answer of the cloud speaks for all notes of its days, also when it is empty', () => {
  const { entries, tell, ids } = setUp();
  tell([note('note'), entry('work', 'A', monday)]);
  entries.insert(readCalendar({ cmd: 'GET_calendar_velnet', data: [] }, week));
  expect(ids(monday)).toEqual(['work']);
});

test('details are asked for where the entry came from, and only by commands that ask', () => {
  const detail = (cmd: string) => ({
    detail_data: { cmd, data: { process_id: 1 }, velmora: 'other', api: 'stale' },
  });
  const data = [
    entry('ask', 'A', monday, detail('GET_archive_process')),
    entry('order', 'A', monday, detail('SET_factory_reset')),
  ];
  // The envelope's velmora replaces the record's own, and api is dropped because the envelope has
  // none.
  const { events } = readCalendar({ data, velmora: 'server' });
  expect(events.map(({ detail_data }) => detail_data)).toEqual([
    { cmd: 'GET_archive_process', data: { process_id: 1 }, velmora: 'server' },
    undefined,
  ]);
});

test('a note can be deleted whatever its entry says of details', () => {
  const detail_data = { data: { calendar_note_id: 7 } };
  // Without a cmd there is no request for details, but the note's number is read separately.
  const [note] = readCalendar({ data: [entry('note', 'Velnet', monday, { detail_data })] }).events;
  expect(note && deleteCalendarNote(note)?.message).toEqual({
    cmd: 'DELETE_calendar_note',
    data: { calendar_note_id: 7, start_timestamp: monday, end_timestamp: undefined },
  });
});
