/*
 * Plays the part of an app that is logged in to a whole farm, sends it commands and checks both
 * the replies and the events that follow. Each test gets a farm of its own from visit, with the
 * clock held at one moment, so that sums asked for one after the other can be compared exactly.
 * Farms are gathered in a shared list and stopped after each test. The tests cover refused edits,
 * ear tags, the archive and the sums over a stay.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import type { TestApp } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

const farms: Farm[] = [];
// Taking everything out of the list while stopping it means that no farm is stopped twice.
afterEach(() => farms.splice(0).forEach((farm) => farm.stop()));

/** The first two calves of the newest feeder, and an app that looks at them. */
async function visit() {
  // Month 5 is June, so this is noon in Berlin. Part of the day's milk has been drunk by then and
  // part is still to come.
  const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10), timezone: 'Europe/Berlin' });
  farms.push(farm);
  const app = await logIn(farm);
  const [feeder] = farm.home.feeders;
  // Both calves must stand on the same feeder, because a number is taken only among the calves of
  // one feeder.
  const [calf, other] = [...farm.home.calves.values()].filter((calf) => calf.feeder === feeder);
  // Stops with a clear message, and lets the compiler treat all three as present from here on.
  if (!feeder || !calf || !other) throw new Error('No calves');
  const address = { ...feeder.address, CALF_iso: calf.CALF_iso };
  return { farm, app, feeder, address, calf, other };
}

/**
 * Most events bear their name in event_type, but some messages have it in cmd, so that is the
 * fallback.
 */
const eventsOf = ({ said }: TestApp, name: string) =>
  said.filter(({ cmd, event_type }) => (event_type ?? cmd) === name);

describe('a feeder refuses', () => {
  test.each<[string, (other: Message) => Message]>([
    ['a number that another calf has', ({ CALF_number }) => ({ CALF_number })],
    ['a number out of range', () => ({ CALF_number: 0 })],
    ['an age out of range', () => ({ CALF_age: 256 })],
    ['a group that is not in use', () => ({ CALF_grp: 3 })],
  ])('%s, and changes nothing else either', async (_, wrong) => {
    const { farm, app, address, calf, other } = await visit();
    // The other values are acceptable by themselves, and the wrong one is laid over them last. So
    // the refusal can only come from that one, and the age of 256 is just above the limit of 255.
    const data = { CALF_number: 900, CALF_age: 20, CALF_grp: 0, ...wrong({ ...other }) };
    const reply = await app.ask({ cmd: 'SET_CALF_values', ...address, data });
    expect(reply).toMatchObject({ cmd: 'ACKNOWLEDGE', answer: 'ERROR' });
    // Compares the object itself: an accepted edit stores a new record, so the same one shows that
    // nothing was written.
    expect(farm.home.calves.get(calf.CALF_iso)).toBe(calf);
    expect(eventsOf(app, 'EVENT_CALF_data')).toEqual([]);
  });
});

test('an ear tag goes from one calf to another, and every app learns who bears it', async () => {
  const { app, address, calf, other } = await visit();
  const CALF_lom = other.CALF_lom ?? '';
  const give = { cmd: 'SET_CALF_lom', ...address, data: { CALF_lom } };
  // Refused while the other calf still bears the tag. Sending no tag for that calf, as in the next
  // step, takes it away.
  expect(await app.ask(give)).toMatchObject({ answer: 'ERROR' });
  await app.ask({ cmd: 'SET_CALF_lom', ...address, CALF_iso: other.CALF_iso, data: {} });
  expect(await app.ask(give)).toMatchObject({ answer: 'OK' });
  await app.ask({ cmd: 'SET_CALF_values', ...address, data: { CALF_number: 900 } });
  // Events may arrive after the replies, so they are counted only once the app has gone quiet.
  await quiet();
  const bearers = eventsOf(app, 'EVENT_ASSIGNABLE_LIFE_ID').map(({ data }) =>
    Object.values(recordOf(recordOf(data)['Devices'])).map(
      (device) => recordOf(recordOf(device)['Assignment'])['CalfNumber'],
    ),
  );
  // One entry for each change: nobody once the tag is taken away, then the first calf, then the
  // same calf under its new number. The refused attempt leaves none.
  expect(bearers).toEqual([[], [calf.CALF_number], [900]]);
});

test('a calf that leaves its feeder is in the archive, with its days, notes and health checks', async () => {
  const { app, feeder, address, calf } = await visit();
  await app.ask({ cmd: 'SET_NOTE', ...address, data: { text: 'Sold' } });
  await app.ask({ cmd: 'CALF_remove', ...feeder.address, data: { CALF_iso: calf.CALF_iso } });
  const archive = recordOf(
    (await app.ask({ cmd: 'GET_ARCHIVE_CALVES', ...feeder.address }))?.['data'],
  );
  // Searched by the calf's own field, because the key also contains the day of leaving.
  const found = Object.entries(archive).find(
    ([, record]) => recordOf(record)['iso'] === calf.CALF_iso,
  );
  const [calf_archiv_filename, record] = found ?? [];
  expect(record).toMatchObject({ number: calf.CALF_number, summary: { FeederNumber: 1 } });
  const ask = { cmd: 'GET_ARCHIVE_CALF_detail', ...feeder.address, calf_archiv_filename };
  const { days, notes, health } = recordOf((await app.ask(ask))?.['data']);
  expect(Object.keys(recordOf(days)).length).toBeGreaterThan(7);
  // The calf may have had notes before, so only the last one is checked.
  expect((notes as Message[]).at(-1)).toMatchObject({ text: 'Sold' });
  expect(health).toContainEqual(expect.objectContaining({ score_max: 27 }));
});

test('a calf without an ear tag has none in its record', async () => {
  const { app, feeder, calf } = await visit();
  const all = recordOf((await app.ask({ cmd: 'GET_ALL_CALVES', ...feeder.address }))?.['data']);
  expect(calf.CALF_lom).toBeUndefined();
  // The field must be absent altogether, not empty.
  expect(all[calf.CALF_iso]).not.toHaveProperty('CALF_lom');
});

test('the sums over a stay are those that the feeder tells with the calf, today included', async () => {
  const { app, feeder } = await visit();
  const told = await app.ask({ cmd: 'GET_ALL_CALVES', ...feeder.address });
  const calves = Object.values(recordOf(told?.['data'])).map(recordOf);
  // Makes sure that some calf has drunk today. Otherwise the sums below would agree even if one
  // side left today out.
  expect(calves.some(({ CALF_day_consumed }) => Number(CALF_day_consumed) > 0)).toBe(true);
  for (const { CALF_iso, stats, alarm } of calves) {
    const reply = await app.ask({ cmd: 'GET_CALF_summaries', ...feeder.address, CALF_iso });
    const days = recordOf(alarm)['alarm_days'] as unknown[];
    // The two sides come from different commands, the record's running sums and the summary, and
    // must agree for each calf.
    expect(recordOf(reply?.['data'])[String(CALF_iso)]).toMatchObject({
      TotalAmountConsumed: recordOf(stats)['cons_amount'],
      DaysOnAlarmList: days.length,
    });
  }
});
