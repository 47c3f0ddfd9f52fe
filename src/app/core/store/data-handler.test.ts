/*
 * Drives the store through its public methods, with fakes in place of the services, and checks
 * what it keeps, which states it posts on its message channel, and whether pages that read it are
 * told of a change. Before each test the clock is set to a fixed moment and a new store is built,
 * so nothing carries over. The tests on leaving first fill the store with farm and user data,
 * empty the list of posted states, and then compare what is left.
 */
import { computed } from '@angular/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { testPlatform } from '../../testing/test-platform';
import { DataHandler } from './data-handler';
import type { Feeder } from './device-records';
import { fakeSurroundings } from './fake-surroundings';

function setUp() {
  const { fakes, services } = fakeSurroundings();
  const store = new DataHandler(testPlatform());
  // The parts of the store get their services only here, so this has to come before the first
  // message or setter that uses one.
  store.initClasses(services);
  const posted: string[] = [];
  store.getMessage().subscribe(({ state }) => posted.push(state));
  return { fakes, store, posted };
}

let { fakes, store, posted } = setUp();
beforeEach(() => {
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  ({ fakes, store, posted } = setUp());
});

const feeder = { api: 'A', feeder: 'F', KRV_number: 1 };

function fill() {
  store.setUserId(7);
  store.setUserName('Ann');
  store.setTechnicianFarms({ 5: { farm_id: 5, farm_name: 'Hill', last_usage: 0 } });
  store.setUserAccess({ calves: { manage: 'granted' } });
  store.setLocalVelmoraVelnetState({ data: { state: 'CONNECTED' } });
  store.receiveCalvesList({ ...feeder, data: { calves: { c1: { active: 1 } }, active_grps: [0] } });
  store.setArchiveCalves({ ...feeder, data: { a: { id: 1 } } });
  store.receiveGroupOptions({ ...feeder, GROUP_nr: 1, data: { amount: 6 } });
  store.receiveConsumAlarm({ api: 'A', data: { total: 1 } });
  store.setNotifications([]);
  store.debugLog('Login SUCCESS');
  // The list is emptied in place because the subscription made in setUp holds on to this very
  // array. A new array here would stay empty whatever the store posts.
  posted.length = 0;
}

const farmData = () => ({
  calves: Object.keys(store.getCalvesListIso()),
  archive: store.getArchiveCalves().length,
  groups: store.getFeedingGroups('F'),
  options: Object.keys(store.group_options),
  linked: store.localConnectedToVelnetOrIsCloud(),
  log: store.debug_log_object.length,
});
const nothing = {
  calves: [],
  archive: 0,
  groups: undefined,
  options: [],
  linked: false,
  log: 0,
};

describe('Leaving', () => {
  beforeEach(fill);

  it('a farm forgets what stands there, not who looks at it', () => {
    store.clearFarm();
    expect(farmData()).toEqual(nothing);
    expect(posted).toEqual(['GET_CALVES_LISTS_ISO']);
    expect(store.getUserId()).toBe(7);
    expect(store.user_access).toEqual({ calves: { manage: 'granted' } });
    expect(store.getConsumAlarm('A')).toEqual({ total: 1 });
  });

  it('the app forgets the user too, without a word', () => {
    store.clearData();
    expect(farmData()).toEqual(nothing);
    expect(posted).toEqual([]);
    // After logout the id is -1 and not undefined, because the whole login record goes back to its
    // logged-out value.
    expect([store.getUserId(), store.getUserName()]).toEqual([-1, '']);
    expect(store.getTechnicianFarms()).toBe(false);
    expect(store.user_access).toEqual({});
    expect(store.getConsumAlarm('A')).toBeUndefined();
    expect(fakes.notifications.clearNotifications).toHaveBeenCalled();
  });
});

it('A page that reads the store works anew after a burst of messages, once', () => {
  // Statistics are kept only for controllers of known feeders. Without this feeder the statistics
  // pair below would change nothing and its page would not run again.
  fakes.devicesService.getFeedersAsArray.mockReturnValue([{ feeder_mac: 'F', api: 'A' }]);
  const calf = { ...feeder, CALF_iso: 'c1' };
  const visits = { history: { 0: { visits: {} } } };
  const list = { ...feeder, data: { calves: { c1: { active: 1 } } } };
  // Each pair names what a page reads and a change that must reach it. All pairs run on one store
  // in this order: the first brings calf c1, the next ones change it, and clearCalfData comes last
  // among them because it takes the calves of the feeder away.
  const changes: [read: () => unknown, change: () => unknown][] = [
    [() => store.getCalvesListIso(), () => store.receiveCalvesList(list)],
    [() => store.getCalvesListIso(), () => store.receiveCalves({ ...feeder, data: { c1: {} } })],
    [() => store.getCalvesListIso(), () => store.updateCalfData({ ...calf, data: { a: 1 } })],
    [
      () => store.getCalvesListIso(),
      () => store.receiveCalvesAlarm({ ...feeder, data: { c1: { brk: { state: 1 } } } }),
    ],
    [
      () => store.getCalvesListIso(),
      () => store.receiveCalfHistory({ ...feeder, data: { CALF_iso: 'c1', ...visits } }),
    ],
    [
      () => store.getCalvesListIso(),
      () => store.updateCalfHistory({ ...calf, data: { new_visit_nr: 1, new_visit_data: {} } }),
    ],
    [() => store.getCalvesListIso(), () => store.setHistoryState('c1', false)],
    [() => store.getCalvesListIso(), () => store.clearCalfData(feeder)],
    [() => store.getArchiveCalves(), () => store.setArchiveCalves({ ...feeder, data: { a: {} } })],
    [() => store.getFeedingGroups('F'), () => store.setFeedingGroups({ F: [1] })],
    [() => store.group_options, () => store.receiveGroupOptions({ ...feeder, data: { 1: {} } })],
    [
      () => store.getFeederStatistics(),
      () => store.receiveFeederStatistics({ ...feeder, data: 1 }),
    ],
    [() => store.getConsumAlarm('A'), () => store.receiveConsumAlarm({ api: 'A', data: {} })],
    [() => store.getNotifications(), () => store.setNotifications([])],
    [() => store.getSettings(), () => store.setSettings({})],
  ];
  for (const [read, change] of changes) {
    let runs = 0;
    const page = computed(() => {
      read();
      return ++runs;
    });
    // This first read makes run 1 and ties the page to the signals it used; without it, the later
    // count would be 1 whether or not the change is told.
    page();
    change();
    change();
    // Two changes before the next read cost one run, so the count goes from 1 to 2 and the second
    // read returns the stored 2. A change that is not told would give 1 and 1. The text of the
    // change stands on both sides so that a failure names the pair.
    expect([String(change), page(), page()]).toEqual([String(change), 2, 2]);
  }
});

it('The archives of two feeders do not replace each other', () => {
  // Both feeders send the same file name and the same id, so only the address can keep the two
  // apart.
  const archive = (address: object, weight: number) =>
    store.setArchiveCalves({ ...address, data: { 'calf.json': { id: 1, weight } } });
  const one = { vorda_api: 'A', vorda_feeder: 'F' };
  const two = { vorda_api: 'A', vorda_feeder: 'G' };
  archive(one, 50);
  archive(two, 60);
  // The same feeder and file again replace the entry where it stands: 50 becomes 55, still ahead
  // of the 60 of the other feeder.
  archive(one, 55);
  expect(store.getArchiveCalves()).toEqual([
    { ...one, id: 1, weight: 55, calf_archiv_filename: 'calf.json' },
    { ...two, id: 1, weight: 60, calf_archiv_filename: 'calf.json' },
  ]);
});

describe('Feeding groups', () => {
  it('keep the options that a message does not name', () => {
    store.receiveGroupOptions({ ...feeder, data: { 1: { amount: 6, speed: 2 } } });
    // A null counts as not named: amount goes from 6 to 7, while speed stays 2.
    store.receiveGroupOptions({ ...feeder, GROUP_nr: 1, data: { amount: 7, speed: null } });
    expect(store.group_options).toEqual({ F: { 1: { amount: 7, speed: 2 } } });
  });

  it('can be chosen for calves from the moment on which they are in use', () => {
    store.receiveCalvesList({ ...feeder, data: { calves: {}, active_grps: [0, 2] } });
    const tell = (GROUP_nr: number, GROUP_CURVE_enabled: unknown) =>
      store.receiveGroupOptions({ ...feeder, GROUP_nr, data: { GROUP_CURVE_enabled } });
    tell(1, '1');
    expect(store.getFeedingGroups('F')).toEqual([0, 1, 2]);
    tell(2, 0);
    store.receiveGroupOptions({ ...feeder, GROUP_nr: 0, data: { amount: 6 } });
    expect(store.getFeedingGroups('F')).toEqual([0, 1]);
    // In a list the position is the group number: entry 0 brings just an amount and leaves group 0
    // alone, entry 1 switches group 1 off.
    store.receiveGroupOptions({ ...feeder, data: [{ amount: 5 }, { GROUP_CURVE_enabled: 0 }] });
    expect(store.getFeedingGroups('F')).toEqual([0]);
  });

  it('may have any name', () => {
    // Parsed JSON gives ordinary objects with a prototype. On such an object the name __proto__
    // reaches the prototype that ordinary objects share instead of an entry of its own, and a
    // fresh object would then show the field.
    store.setGroupOptions(JSON.parse('{"F":{}}'));
    const message = { ...feeder, GROUP_nr: '__proto__', data: { polluted: 1 } };
    store.receiveGroupOptions(message);
    store.receiveGroupOptions({ ...message, feeder: '__proto__' });
    expect({}).not.toHaveProperty('polluted');
  });

  it('tell curves only when a message names their feeder, also those that come as a list', () => {
    const graphs: unknown[] = [];
    store.getMessage().subscribe(({ data }) => graphs.push(data));
    const { api, KRV_number } = feeder;
    store.receiveGroupGraph({ api, KRV_number, GROUP_nr: 2, data: { 1: { 0: 6 } } });
    // What was told before is no news: by now the feeder may have others.
    store.receiveGroupGraph({ api, data: { 1: { 0: 9 } } });
    // The list becomes a record by position, so its one curve arrives under key 0, beside the
    // address fields.
    store.receiveGroupGraph({ api, KRV_number, GROUP_nr: 2, data: [{ 0: 5 }] });
    const group = { api, KRV_number, GROUP_nr: 2 };
    expect(graphs).toEqual([
      { ...group, 1: { 0: 6 } },
      { ...group, 0: { 0: 5 } },
    ]);
  });
});

it('Statistics are kept for the controllers that the farm has', () => {
  const known = [
    { feeder_mac: 'F', api: 'A' },
    { feeder_mac: 'G', vorda_api: 'V' },
  ] as Feeder[];
  fakes.devicesService.getFeedersAsArray.mockReturnValue(known);
  store.receiveFeederStatistics({ api: 'A', data: 1 });
  store.receiveFeederStatistics({ vorda_api: 'V', data: 2 });
  store.receiveFeederStatistics({ api: 'X', data: 3 });
  // What a machine tells by itself is newer, unless it stands for several.
  store.receivePushedStatistics({ api: 'A', data: 4 });
  // The all flag marks this as not of one controller alone, so the 4 stays and the 5 is dropped.
  store.receivePushedStatistics({ api: 'A', data: 5, all: true });
  expect(store.getFeederStatistics()).toEqual({
    A: { api: 'A', data: 4, told: expect.any(Number) as number },
    V: { vorda_api: 'V', data: 2, told: expect.any(Number) as number },
  });
});

it.each([
  [{ milk_usage: 1 }, 1],
  [{ milk_usage: '1' }, 1],
  [{ milk_usage: 0 }, 0],
  [{ milk_usage: null }, undefined],
])('The use of milk is read from %o', (data, flag) => {
  store.setMilkUsage({ ...feeder, data });
  expect(fakes.devicesService.setMilkUsage.mock.lastCall?.[1]).toBe(flag);
  expect(posted).toEqual(flag === undefined ? [] : ['EVENT_MILK_USAGE']);
});

// In these rows, types left out beside a given type 1 count as off: 1 and 3 on gives 2, 4 and 5
// off. The two rows without type 1 show all five.
it.each([
  [{ 1: true, 3: true }, [true, false, true, false, false]],
  [{ 1: false, 2: true }, [false, true, false, false, false]],
  [{ 2: true }, [true, true, true, true, true]],
  [{}, [true, true, true, true, true]],
])('The notification types of %o are shown as %o', async (message_categories_parsed, shown) => {
  await store.setLoginSettings({ settings: { message_categories_parsed } });
  expect(Object.values(store.filter_notifications)).toEqual(shown);
  const { saveData } = fakes.storage;
  expect(saveData).toHaveBeenCalledWith(
    'GET_FILTER_NOTIFICATIONS',
    store.filter_notifications,
    true,
  );
});

it('All types are shown until the user or his server switches some off', async () => {
  const kinds = (types: string) =>
    Object.fromEntries([...types].map((on, at) => [at + 1, on === '+']));
  const shown = async (login: object) => {
    await store.setLoginSettings({ settings: login });
    const types = ['1', '2', '3', '4', '5'];
    return types.map((type) => (store.filter_notifications[type] ? '+' : '-')).join('');
  };
  expect(await shown({})).toBe('+++++');
  expect(await shown({ message_categories_parsed: kinds('++++-') })).toBe('++++-');
  // On this device, which also logs in again by itself.
  store.setFilterNotifications(kinds('-+++-'));
  // The server repeats what it said at the last login, so the user's own choice from this device
  // stays.
  expect(await shown({ message_categories_parsed: kinds('++++-') })).toBe('-+++-');
  // Not every server repeats what came with the login.
  await store.receiveSettings({ data: { language: 'en' } });
  expect(await shown({ message_categories_parsed: kinds('++++-') })).toBe('-+++-');
  // Type 4 is now off at the server. That differs from what it said before, so it replaces the
  // user's choice.
  expect(await shown({ message_categories_parsed: kinds('+++--') })).toBe('+++--');
  await store.receiveSettings({ data: { message_categories_parsed: kinds('++---') } });
  expect(await shown({})).toBe('++---');
  // The next user begins anew.
  store.clearData();
  expect(await shown({})).toBe('+++++');
});

it.each([
  ['8', [false, true]],
  [7, [true, false]],
  [0, [false, false]],
])('Help on product %s opens manual %o', (product, active) => {
  store.activateProductHelp(product);
  expect(store.help_items.map((item) => item.active)).toEqual(active);
});

it.each(['VELMORA.NET', 'VELMORA.APP', 'VELMORA.LOCAL', 'VELMORA.APP.LOCAL'] as const)(
  'In %s the cloud is reached in the app or over the farm server',
  (environment) => {
    fakes.config.getEnvironment.mockReturnValue(environment);
    // VELMORA.APP.LOCAL begins like a cloud name but is not one: the names are compared whole.
    expect(store.localConnectedToVelnetOrIsCloud()).toBe(!environment.endsWith('LOCAL'));
    store.setLocalVelmoraVelnetState({ data: { state: 1 } });
    expect(store.localConnectedToVelnetOrIsCloud()).toBe(true);
    store.setLocalVelmoraVelnetState({});
    expect(store.localConnectedToVelnetOrIsCloud()).toBe(!environment.endsWith('LOCAL'));
  },
);

it('The farm that a technician turns to is remembered as the last used', () => {
  const farm = { farm_id: 5, farm_name: 'Hill', last_usage: 0 };
  store.setTechnicianFarms({ 5: farm });
  store.updateTechnicianFarmLastUsage(5);
  // No farm 6 is listed: the call changes nothing and adds no entry.
  store.updateTechnicianFarmLastUsage(6);
  expect(store.getTechnicianFarms()).toEqual({ 5: { ...farm, last_usage: 1_700_000_000 } });
});
