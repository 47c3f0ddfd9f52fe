/*
 * Drives a `CalfStore` with messages as feeders send them and checks three results: the calves it
 * holds, the posts on the bus and the writes to storage. Before each test `setUp` builds a fresh
 * store on fakes and a frozen clock, and `message` and `list` shape what goes in. A calf belongs
 * to the feeder whose list last called it active. Records, alarms and visits from elsewhere wait
 * beside it, so many tests send the same messages in another order. Posts are drained before the
 * step under test, and time moves only where a test advances it.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { FeederAddress, ServerMessage } from '../transport/protocol';
import { CalfStore } from './calf-store';
import { fakeSurroundings } from './fake-surroundings';
import { FeederReports } from './feeder-reports';
import { FeedingGroups } from './feeding-groups';

/**
 * In seconds, as feeders tell the time; the fake clock takes it times 1000.
 */
const now = 1_700_000_000;
/**
 * `left` and `right` share the `api` and so are siblings under one controller: a list of either
 * that leaves out a calf of the other removes it.
 */
const left = { api: 'A', feeder: 'left', velmora: 'S' };
const right = { api: 'A', feeder: 'right', velmora: 'S' };
/**
 * Has the same `feeder` as `left` under another `api`, so a comparison by `feeder` alone would mix
 * up their calves.
 */
const other = { api: 'B', feeder: 'left', velmora: 'S' };
/**
 * Carries the same values as `left` under other keys. The two still count as different
 * controllers: its list naming just c5 leaves c1 to c3 in place.
 */
const vorda = { vorda_api: 'A', vorda_feeder: 'left' };
const on = { active: 1, credit: 500 };
const off = { active: 0 };

/**
 * The clone keeps constants such as `on` and `history`, which many tests share, out of reach of a
 * store that changes its records in place. `more` lands beside the address, where the store looks
 * for `CALF_iso`, `KRV_number` and `event_type`.
 */
const message = (address: FeederAddress, data: unknown, more: object = {}): ServerMessage => ({
  ...address,
  ...more,
  data: structuredClone(data),
});
/**
 * `more` goes into the data next to `calves`, as `time` and the groups do; `envelope` goes onto
 * the message itself, as `event_type` does.
 */
const list = (address: FeederAddress, calves: object, more: object = {}, envelope: object = {}) =>
  message(address, { calves, ...more }, envelope);

function setUp() {
  const around = fakeSurroundings();
  const { bus, fakes, services } = around;
  const groups = new FeedingGroups(bus, services);
  const store = new CalfStore(bus, services, groups, new FeederReports(bus, services));
  return { ...around, groups, store, writes: fakes.storage.saveData };
}

let farm: ReturnType<typeof setUp>;
// The clock is faked before the store exists, so that every timer and every `Date.now()` of the
// store runs on it. A new set of fakes also keeps one test's mocked answers out of the next.
beforeEach(() => {
  vi.useFakeTimers({ now: now * 1000 });
  farm = setUp();
});

/**
 * Looks the calf up anew at each call. A reference held across messages could go stale, as a full
 * set or a move to another feeder puts a different object under the same iso.
 */
const calf = (iso: string) => farm.store.calves[iso];

describe('A calf list', () => {
  // The list of `right` has to name c1 and c2 as inactive, because a calf that a controller's list
  // omits is taken off. The last line drains the posts of this preparation.
  beforeEach(() => {
    farm.store.receiveList(list(left, { c1: on, c2: on }));
    farm.store.receiveList(list(right, { c1: off, c2: off, c3: on }));
    farm.store.receiveList(list(other, { c4: on }));
    farm.store.receiveList(list(vorda, { c5: on }));
    farm.posted();
  });

  // The columns are the sender, its entries, the digits of the calves that stay and the posts. An
  // inactive entry from the calf's own feeder removes it without a post, while a missing name
  // removes it with `REMOVE_CALF`. A null entry does neither: it is skipped, yet its key still
  // counts as named.
  it.each([
    ['says the same again', left, { c1: on, c2: on, c3: off }, '12345', []],
    ['has a new credit', left, { c1: { ...on, credit: 1 }, c2: on, c3: off }, '12345', ['+c1']],
    ['calls its own calf inactive', left, { c1: off, c2: on, c3: off }, '2345', []],
    ["calls its sibling's calf inactive", right, { c1: off, c2: off, c3: on }, '12345', []],
    ["does not name its sibling's calf", right, { c1: off, c3: on }, '1345', ['-c2']],
    ['holds no record for a calf', left, { c1: null, c2: on, c3: off }, '12345', []],
    ['takes a calf over', right, { c1: on, c2: off, c3: on }, '12345', ['+c1']],
    ['names no feeder', { api: 'A' }, { c1: off }, '12345', []],
    ['has lost its last calf', other, [], '1235', ['-c4']],
  ])('that %s', (_, address, calves, stay, posts) => {
    farm.store.receiveList(list(address, calves));
    // The order of the keys is compared too. A calf that is taken over keeps its place, since
    // assigning to an existing key does not move it.
    expect(Object.keys(farm.store.calves)).toEqual([...stay].map((number) => `c${number}`));
    const short = { '+': 'GET_CALF_LIST_ISO ', '-': 'REMOVE_CALF ' };
    expect(farm.posted()).toEqual(
      posts.map((post) => post.replace(/^[+-]/, (sign) => short[sign as '+'])),
    );
  });

  // The calf is removed first, then the late list arrives. `receiveList` returns before it reads
  // any entry once `feederHasLeft` answers true.
  it('of a feeder that has left the farm brings no calves back', () => {
    farm.store.removeFeeder(other);
    farm.fakes.devicesService.feederHasLeft.mockReturnValue(true);
    farm.store.receiveList(list(other, { c4: on }));
    expect(calf('c4')).toBeUndefined();
  });

  it('takes a calf from its old feeder for good', () => {
    farm.store.receiveList(list(right, { c1: on, c2: off, c3: on }));
    // The old feeder now calls c1 inactive, which counts only from the feeder where the calf is
    // stored, so c1 stays with `right`.
    farm.store.receiveList(list(left, { c1: off, c2: on, c3: off }));
    expect(calf('c1')).toMatchObject(right);
    farm.store.receiveList(list(vorda, { c1: on, c5: on }));
    expect(calf('c1')).toMatchObject(vorda);
    // The new address has to replace the old one. With a leftover `api` the calf would carry the
    // addresses of two controllers.
    expect(calf('c1')).not.toHaveProperty('api');
  });

  // If the old feeder speaks first, c1 is gone from the store when `right` names it, and number 7
  // must come from the sibling's record. If the new one speaks first, the stored calf is copied,
  // and the later inactive entry no longer concerns it.
  it.each([
    ['old', left, { c1: off, c2: on, c3: off }, right, { c1: on, c2: off, c3: on }],
    ['new', right, { c1: on, c2: off, c3: on }, left, { c1: off, c2: on, c3: off }],
  ])('of its %s feeder may come first when a calf moves', (_, one, first, two, second) => {
    farm.store.receiveAll(message(left, { c1: { CALF_number: 7 } }));
    farm.store.receiveList(list(one, first));
    farm.store.receiveList(list(two, second));
    expect(calf('c1')).toMatchObject({ ...right, CALF_number: 7, list: on });
  });

  // The difference is the store's time minus the feeder's, so -90 means a feeder clock that runs
  // ahead. The calf keeps the feeder's time, while `lastListTime` is the store's own.
  it.each([90, -90])('tells that the clock of the feeder is %i s behind', (time_diff) => {
    const time = now - time_diff;
    farm.store.receiveList(list(left, { c1: on, c2: on, c3: off }, { time }));
    expect(calf('c1')).toMatchObject({ time, time_diff });
    expect(farm.store.lastListTime).toBe(now);
  });

  // A difference replaces the stored one only when it is more than 3 s away from it. From 0 it
  // goes to 90; 92 and 88 are 2 s off and change nothing; 2 is 88 s off and is taken.
  it('tells of no other clock when it only comes a little later', () => {
    for (const late of [90, 92, 88]) {
      farm.store.receiveList(list(left, { c1: on }, { time: now - late }));
      expect(calf('c1')?.time_diff).toBe(90);
    }
    farm.store.receiveList(list(left, { c1: on }, { time: now - 2 }));
    expect(calf('c1')?.time_diff).toBe(2);
  });

  it('carries groups and the use of milk', () => {
    // The usage comes as text and must be handed on as the number 1. The counts per group may come
    // as an object or, as further down, as an array whose indexes are the groups.
    const more = { active_grps: [0, 2], calves_in_grps: { 0: 2 }, milk_usage: '1' };
    farm.store.receiveList(list(left, { c1: on, c2: on, c3: off }, more));
    expect(farm.groups.activeOf('left')).toEqual([0, 2]);
    expect(farm.store.calvesInGroups).toEqual({ 0: 2 });
    expect(farm.fakes.devicesService.setMilkUsage).toHaveBeenCalledWith(expect.anything(), 1);
    farm.store.receiveList(list(left, { c1: on, c2: on, c3: off }, { calves_in_grps: [1, 1] }));
    expect(farm.store.calvesInGroups).toEqual({ 0: 1, 1: 1 });
  });

  it('may name a calf as it likes', () => {
    // The name is put in as text because `JSON.parse` makes `__proto__` an ordinary own key,
    // whereas an object literal would set the prototype instead.
    const text = JSON.stringify(list(other, { c4: on })).replace('c4', '__proto__');
    farm.store.receiveList(JSON.parse(text) as ServerMessage);
    expect(Object.keys(farm.store.calves)).toContain('__proto__');
    expect({}).not.toHaveProperty('api');
  });
});

describe('The records of a feeder', () => {
  // `milk_usage` stands among the calves without being one; `receiveAll` passes over values that
  // are not records.
  const records = {
    c1: { CALF_number: 7, CALF_lom: 'DE 1' },
    c2: { CALF_number: 8 },
    milk_usage: 1,
  };

  // A full set fills only the feeder's records as long as no list has placed the calf. The first
  // active entry then brings the waiting record in, with the converted ear tag and the
  // `KRV_number` from the envelope.
  it('wait until a list says that the calf feeds there', () => {
    farm.store.receiveAll(message(left, records, { KRV_number: 3 }));
    expect(farm.store.calves).toEqual({});
    farm.store.receiveList(list(left, { c1: on }));
    expect(calf('c1')).toMatchObject({
      ...left,
      CALF_lom: '276100000000000',
      KRV_number: 3,
      list: on,
    });
  });

  // A full set brings new objects, so the list entry, time and clock difference must be carried
  // over from the stored calf. c2 feeds at `other`, so what `left` says of it stays in the records
  // of `left`.
  it('replace those of the calves that feed there', () => {
    farm.store.receiveList(list(left, { c1: on }, { time: now - 5 }));
    farm.store.receiveList(list(other, { c2: on }));
    farm.store.receiveAll(message(left, records));
    expect(calf('c1')).toMatchObject({ CALF_number: 7, list: on, time: now - 5, time_diff: 5 });
    expect(calf('c2')).not.toHaveProperty('CALF_number');
    expect(farm.posted()).toContain('GET_CALVES_LISTS_ISO');
  });

  // `told` is when the calf's values were last known to hold. Lists at 60 s and 120 s renew it
  // while `has_told_calves` is true; the one at 180 s does not, so it stays at 120 s.
  it('hold as long as lists follow, unless something was missed in between', () => {
    const { apiHasFeeder } = farm.fakes.devicesService;
    const told = (has_told_calves: boolean) => {
      vi.advanceTimersByTime(60_000);
      apiHasFeeder.mockReturnValue({ feeder_mac: 'left', has_told_calves });
      farm.store.receiveList(list(left, { c1: on }));
      return calf('c1')?.told;
    };
    farm.store.receiveAll(message(left, records));
    expect([told(true), told(true), told(false)]).toEqual([now + 60, now + 120, now + 120]);

    // A pen says nothing about today's values and leaves `told` alone. `CALF_day_consumed` renews
    // it even with 0, because the test is for undefined.
    farm.store.updateCalf(message(left, { CALF_pen: 2 }, { CALF_iso: 'c1' }));
    expect(calf('c1')?.told).toBe(now + 120);
    farm.store.updateCalf(message(left, { CALF_day_consumed: 0 }, { CALF_iso: 'c1' }));
    expect(calf('c1')?.told).toBe(now + 180);
  });

  // An entry equal to the stored one ends the work on that calf early, so the alarm stays and
  // nothing is posted. The delayed list event does not show, as no time passes here.
  it('lose nothing that came since when the next list says the same', () => {
    farm.store.receiveAll(message(left, records));
    farm.store.receiveList(list(left, { c1: on }));
    farm.store.receiveAlarms(message(left, { c1: { speed: { state: 1, value: 40 } } }));
    farm.posted();
    farm.store.receiveList(list(left, { c1: on }));
    expect(calf('c1')?.alarm).toEqual({ speed: { state: 1, value: 40 } });
    expect(farm.posted()).toEqual([]);
  });
});

describe('An event', () => {
  // Both feeders know c1 before the list places it at `left`, so each has a record of its own that
  // events can change separately.
  beforeEach(() => {
    farm.store.receiveAll(message(left, { c1: { CALF_number: 7, CALF_lom: 'DE 1', CALF_pen: 1 } }));
    farm.store.receiveAll(message(right, { c1: { CALF_number: 7, CALF_pen: 1 } }));
    farm.store.receiveList(list(left, { c1: on }));
    farm.posted();
  });

  it('changes only the fields that it brings', () => {
    farm.store.updateCalf(message(left, { CALF_pen: 2 }, { CALF_iso: 'c1' }));
    // The ear tag is converted again with each event, so one that already has the 15 digits must
    // come out unchanged.
    expect(calf('c1')).toMatchObject({ CALF_pen: 2, CALF_lom: '276100000000000' });
    expect(farm.posted()).toEqual(['GET_CALF_LIST_ISO c1']);
    farm.store.receiveList(list(left, { c1: { ...on, credit: 1 } }));
    expect(calf('c1')).toMatchObject({ CALF_pen: 2 });
  });

  // Pen 9 and the alarm go into the record of `right` without a post. When `right` calls c1
  // active, that record becomes the stored calf and both appear at once.
  it('of a feeder where the calf does not feed is kept until it does', () => {
    const alarm = { brk: { state: 1, value: 3 } };
    farm.store.updateCalf(message(right, { CALF_pen: 9 }, { CALF_iso: 'c1' }));
    farm.store.receiveAlarms(message(right, { c1: alarm }));
    expect(calf('c1')).toMatchObject({ CALF_pen: 1 });
    expect(farm.posted()).toEqual([]);
    farm.store.receiveList(list(right, { c1: on }));
    expect(calf('c1')).toMatchObject({ ...right, CALF_pen: 9, alarm });
  });

  it('describes a new calf before a list names it', () => {
    farm.store.updateCalf(message(left, { CALF_number: 9 }, { CALF_iso: 'c9' }));
    expect(calf('c9')).toBeUndefined();
    farm.store.receiveList(list(left, { c1: on, c9: on }));
    expect(calf('c9')).toMatchObject({ ...left, CALF_number: 9, list: on });
  });

  // The move to `other` copies the calf, so the late event changes the record of `left` alone. If
  // both shared one object, pen 5 would show up here.
  it('of a feeder that the calf has left does not bring it back', () => {
    farm.store.receiveList(list(other, { c1: on }));
    farm.store.updateCalf(message(left, { CALF_pen: 5 }, { CALF_iso: 'c1' }));
    expect(calf('c1')).toMatchObject({ ...other, CALF_pen: 1 });
  });

  // The second message is a clone, so it is the content that must be recognised as equal. The null
  // for c2 is no alarm and is skipped.
  it('tells of an alarm once', () => {
    const alarm = message(left, { c1: { brk: { state: 1, value: 3 } }, c2: null });
    farm.store.receiveAlarms(alarm);
    farm.store.receiveAlarms(structuredClone(alarm));
    expect(farm.posted()).toEqual(['GET_CALF_LIST_ISO c1']);
  });
});

describe('A visit history', () => {
  const history = { 0: { visits: { 1: { consumed: 500 } } } };
  const reply = (address: FeederAddress) => message(address, { CALF_iso: 'c1', history });
  // A visit names its calf on the envelope, whereas the reply with a whole history names it inside
  // the data.
  const visit = (new_visit_nr: unknown, address: FeederAddress = left) =>
    message(address, { new_visit_nr, new_visit_data: { consumed: 9 } }, { CALF_iso: 'c1' });

  beforeEach(() => farm.store.receiveList(list(left, { c1: on })));

  it('waits until the calf feeds where it came from', () => {
    farm.store.receiveHistory(reply(right));
    expect(calf('c1')).not.toHaveProperty('history');
    farm.store.receiveList(list(right, { c1: on }));
    expect(calf('c1')).toMatchObject({ history, has_history: true });
    farm.posted();
    // A full set tries to attach histories to all calves and posts each one that gets one. The
    // history is attached already, so c1 must not be posted again.
    farm.store.receiveAll(message(other, { c2: {} }));
    expect(farm.posted()).toEqual(['GET_CALVES_LISTS_ISO']);
  });

  // A visit counts only from the feeder where the calf is stored. Number 0 adds nothing, and a
  // number sent as text is taken like a plain one.
  it.each([
    ['a number', visit(2), [1, 2]],
    ['a number as text', visit('2'), [1, 2]],
    ['the number 0', visit(0), [1]],
    ['another feeder', visit(2, right), [1]],
  ])('takes a new visit with %s as %s', (_, event, visits) => {
    farm.store.receiveHistory(reply(left));
    farm.store.receiveVisit(event);
    expect(Object.keys(calf('c1')?.history?.['0']?.visits ?? {}).map(Number)).toEqual(visits);
  });

  it('that was declared void does not come back with the next event', () => {
    farm.store.receiveHistory(reply(left));
    farm.store.setHistoryState('c1', false);
    // The event clears the flag and tries to attach a kept history again, so the flag stays false
    // only if the history itself was forgotten.
    farm.store.updateCalf(message(left, { CALF_pen: 2 }, { CALF_iso: 'c1' }));
    expect(calf('c1')?.has_history).toBe(false);
  });

  it.each([
    ['its controller', 'A', false],
    ['another controller', 'B', true],
    ['all', undefined, false],
  ])('is forgotten with %s', (_, controller, stays) => {
    farm.store.receiveHistory(reply(left));
    farm.store.clearHistories(controller);
    // The empty event makes the store look for a kept history. Clearing controller B leaves that
    // of A in place, so the flag comes back as true.
    farm.store.updateCalf(message(left, {}, { CALF_iso: 'c1' }));
    expect(calf('c1')?.has_history).toBe(stays);
  });

  // Leaving a feeder forgets the history, whether the calf became inactive there or active
  // elsewhere, since visits in between would be missing from it.
  it.each([
    ['after a while', left, off],
    ['from another feeder', right, on],
  ])('is asked for anew when its calf comes back %s', (_, feeder, entry) => {
    farm.store.receiveHistory(reply(left));
    farm.store.receiveList(list(feeder, { c1: entry }));
    farm.store.receiveList(list(left, { c1: on }));
    expect(calf('c1')?.has_history).toBe(false);
  });
});

describe('The store names the calves that were changed', () => {
  const lists = { c1: on, c2: on };
  const history = () =>
    farm.store.receiveHistory(
      message(left, { CALF_iso: 'c1', history: { 0: { visits: { 1: {} } } } }),
    );
  const visit = message(left, { new_visit_nr: 2, new_visit_data: {} }, { CALF_iso: 'c1' });

  // The actions are functions because `farm` does not exist until `beforeEach` has run. A new
  // clock difference marks calves whose entries are equal, and a calf that left is still named,
  // because its revision outlives it.
  it.each<[string, () => void, string[]]>([
    [
      'by a list',
      () => farm.store.receiveList(list(left, { ...lists, c1: { active: 1 } })),
      ['c1'],
    ],
    ['by none that only repeats', () => farm.store.receiveList(list(left, lists)), []],
    [
      'by another clock',
      () => farm.store.receiveList(list(left, lists, { time: now - 90 })),
      ['c1', 'c2'],
    ],
    ['by all records of a feeder', () => farm.store.receiveAll(message(left, { c1: {} })), ['c1']],
    ['by an event', () => farm.store.updateCalf(message(left, {}, { CALF_iso: 'c1' })), ['c1']],
    ['by an alarm', () => farm.store.receiveAlarms(message(left, { c1: { brk: {} } })), ['c1']],
    ['by their visits', history, ['c1']],
    ['by a new visit', () => farm.store.receiveVisit(visit), ['c1']],
    ['by visits that are void', () => farm.store.setHistoryState('c1', false), ['c1']],
    ['by visits that are all void', () => farm.store.clearHistories(), ['c1', 'c2']],
    ['by leaving the farm', () => farm.store.receiveList(list(left, { c2: on })), ['c1']],
  ])('%s', (_, act, changed) => {
    farm.store.receiveList(list(left, lists));
    history();
    // Asking from 0 yields the present revision, so the preparation above does not count. The
    // names come in the order in which calves first changed, as a `Map` keeps the place of a key
    // that is set again.
    const { revision } = farm.store.changesSince(0);
    act();
    expect(farm.store.changesSince(revision).isos).toEqual(changed);
  });
});

it('A removed feeder takes only its own calves along', () => {
  farm.store.receiveList(list(left, { c1: on }));
  // c1 must be named here, though inactive, or this list would already take it off as a calf its
  // controller no longer knows.
  farm.store.receiveList(list(right, { c1: off, c2: on }));
  farm.store.receiveList(list(other, { c3: on }));
  farm.store.receiveList(list(vorda, { c4: on }));
  farm.posted();
  farm.store.removeFeeder(left);
  expect(Object.keys(farm.store.calves)).toEqual(['c2', 'c3', 'c4']);
  expect(farm.posted()).toEqual(['DELETE_CALVES_LISTS_ISO c1']);
});

describe('The cache', () => {
  const alarm = (value: number) => message(left, { c1: { brk: { state: 1, value } } });
  // Counts by key, so that writes under other keys do not matter.
  const calfWrites = () =>
    farm.writes.mock.calls.filter(([key]) => key === 'GET_CALVES_LISTS_ISO').length;

  // Twelve lists 50 ms apart take 600 ms, less than the 1000 ms that a list without `event_type`
  // lets the write wait. Each has its own `api`, so that none removes the calves of the others.
  it('is written once for the lists of all feeders, which also redraw the table once', () => {
    for (let feeder = 0; feeder < 12; feeder++) {
      farm.store.receiveList(list({ api: `${feeder}`, feeder: 'F' }, { [`c${feeder}`]: on }));
      vi.advanceTimersByTime(50);
    }
    expect(calfWrites()).toBe(0);
    farm.posted();
    vi.advanceTimersByTime(3000);
    expect(calfWrites()).toBe(1);
    expect(farm.posted()).toEqual(['EVENT_CALF_LIST_CHANGED']);
  });

  // With an `event_type` the write may wait 60 s. The lists from 0 to 55 s share the write at 60
  // s, and the next ones those at 120 and 180 s. A clock restarted by each list would not run out
  // while they come every 5 s.
  it('is written once a minute for the lists that feeders push', () => {
    for (let seconds = 0; seconds < 180; seconds += 5) {
      farm.store.receiveList(
        list(left, { c1: { ...on, seconds } }, {}, { event_type: 'EVENT_LIST' }),
      );
      vi.advanceTimersByTime(5000);
    }
    expect(calfWrites()).toBe(3);
  });

  // The alarms come at 0, 20 and 40 s and the loop ends at 60 s. Another 239,999 ms make 299,999,
  // one short of the limit counted from the first. No calf is stored, yet `receiveAlarms` still
  // asks for the write.
  it('is written 300 s after the first of several events', () => {
    for (const value of [1, 2, 3]) {
      farm.store.receiveAlarms(alarm(value));
      vi.advanceTimersByTime(20_000);
    }
    vi.advanceTimersByTime(239_999);
    expect(calfWrites()).toBe(0);
    vi.advanceTimersByTime(1);
    expect(calfWrites()).toBe(1);
  });

  it('is written at once when the app is paused', async () => {
    farm.store.receiveList(list(left, { c1: on }));
    // No time is advanced, so the write must happen within the call itself, through `saveDataSync`
    // and not the delayed `saveData`.
    await farm.store.save(true);
    const [key, calves] = farm.fakes.storage.saveDataSync.mock.calls[0] as unknown[];
    expect([key, calves]).toEqual(['GET_CALVES_LISTS_ISO', farm.store.calves]);
  });

  // The list and the alarm have both asked for a write. `clear` has to cancel it, or running all
  // timers would write the emptied store over the cache.
  it('is left alone once the farm is left', () => {
    farm.store.receiveList(list(left, { c1: on }));
    farm.store.receiveAlarms(alarm(1));
    farm.store.clear();
    vi.runAllTimers();
    expect(calfWrites()).toBe(0);
  });
});
