/*
 * Feeds DevicesService whole device lists, reports of feeders and bus messages, then compares what
 * comes out: commands sent, messages posted, cache writes, dialogs and the records it hands back.
 * The service is wired to fakes that record into plain arrays, and each test gets a fresh set.
 * Many tests pass several lists in a row, because what the service does depends on how a list
 * differs from the one before. A restart is played by building a second service and giving it what
 * the first one stored. Time is faked, so delayed writes and last contacts happen when a test says
 * so.
 */
import { Subject } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeServices } from '../../testing/fake-services';
import type { OpenDialog } from '../window/dialogs';
import type { OnlineState } from '../session/login-service';
import type { CommandMessage, FeederAddress } from '../transport/protocol';
import { DevicesService } from './devices-service';
import type { BusMessage } from './message-bus';

/**
 * A round trip through JSON gives equal but separate objects. The fake storage needs that: the
 * registry updates its records in place, so a stored reference would show later changes as well.
 */
const copy = <T>(value: T) => JSON.parse(JSON.stringify(value)) as T;

/**
 * The arrays are handed out by reference and the fakes keep pushing into the same ones. A test
 * that wants a fresh start must empty them with `length = 0`; assigning a new array would cut it
 * off from the fakes.
 */
function setUp() {
  const bus = new Subject<BusMessage>();
  const sent: CommandMessage[] = [];
  const posted: string[] = [];
  const cached: unknown[] = [];
  const dialogs: OpenDialog[] = [];
  /** Where each calf feeds. */
  const calves = { list: [] as FeederAddress[] };
  // An object, so that a test can change the state later and the login fake reads the new value.
  // In this first state a verified list brings no requests to the cloud, which would otherwise mix
  // with the counts below.
  const state: { online: OnlineState } = { online: 'LOGGED_IN_OFFLINE' };
  const devices = new DevicesService();
  devices.initClasses(
    fakeServices({
      config: { openModal: (request) => dialogs.push(request as OpenDialog) },
      dataHandler: {
        // Replaces the list instead of changing it, so tests must read `calves.list` again after
        // each call.
        clearCalvesOf: (isMeant) => (calves.list = calves.list.filter((calf) => !isMeant(calf))),
        getMessage: () => bus,
        getSettings: () => ({ message_categories_parsed: { 3: true } }),
        // Keeps the name of the message and ignores the other arguments.
        sendMessageCallback: (...[name]) => void posted.push(name),
      },
      converters: { copy, getLabel: (key) => `<${key}>` },
      wsHandler: { askForStores: (message) => void sent.push(message) },
      storage: { saveDelayed: (key, value) => void cached.push({ [key]: copy(value) }) },
      login: {
        getOnlineState: () => state.online,
        // Derived from the same state, so the two answers cannot contradict each other:
        // LOGGED_OUT_OFFLINE gives false, both LOGGED_IN states give true.
        getUserLoggedIn: () => state.online.startsWith('LOGGED_IN'),
      },
    }),
  );
  return { bus, sent, posted, cached, dialogs, calves, state, devices };
}

/**
 * Not a constant: tests that play a restart put a second service here halfway through. Helpers
 * that read `app` then follow to the new one, while parts taken out of it earlier still belong to
 * the old one.
 */
let app: ReturnType<typeof setUp>;
beforeEach(() => {
  // Comes before the set-up, so that whatever the service does with timers or the clock while it
  // is built already uses the fake ones.
  vi.useFakeTimers();
  app = setUp();
});

/** The commands that a list makes the app send. */
function commandsAfter(list: unknown, verify = true): string[] {
  // Drops what earlier lists caused. Afterwards `app.sent` holds the commands of this list alone,
  // so a test can go on to check their fields there.
  app.sent.length = 0;
  app.devices.setDevices(list, verify);
  return app.sent.map(({ cmd }) => cmd);
}

/**
 * The controller has the MAC C. `more` is spread last and so can also replace the type or the
 * feeders.
 */
const controller = (feeder: object, more: object = {}) => ({ C: { type: 'API', feeder, ...more } });
/**
 * One online feeder F with number 1. The version 001006000 reads as 1.6.0, the first that takes
 * changes; tests for other versions override it through `more`.
 */
const drovik = (more: object = {}) =>
  controller({ F: { KRV_number: 1, state: 'ONLINE' } }, { packet_version: '001006000', ...more });
/**
 * In the cases below, a cloud value of 1 means that the scale works through the cloud, 0 that it
 * stands on the farm.
 */
const scale = (state: string, cloud: number) => ({
  S: { type: 'PJ', state, settings: { v_internet_cloud: { value: cloud } } },
});
/**
 * MAC and `velmora` are both V, so the server is found in the tree under the same name that
 * addresses carry.
 */
const server = (state: string, devices: object = {}) => ({
  V: { type: 'VL', velmora: 'V', state, devices },
});

describe('first requests', () => {
  const always = ['GET_ALL_CALVES', 'GET_LIST', 'GET_SYSTEM_STATUS', 'GET_MILK_USAGE'];
  // The versions sit on both sides of two limits: 1.4.999 is the last before 1.5.0, where the
  // equipment request replaces the options, and 1.6.0 doubles the stations and adds the alarm. The
  // last one is a number, as both spellings must count alike.
  it.each([
    { version: '001004999', stations: 8, more: ['GET_OPTIONS'] },
    { version: '001005000', stations: 8, more: ['GET_SETTINGS_EQUIPMENT'] },
    { version: 1006000, stations: 16, more: ['GET_SETTINGS_EQUIPMENT', 'GET_CONSUM_ALARM'] },
  ])('suit a Drovik feeder of version $version', ({ version, stations, more }) => {
    const commands = commandsAfter(drovik({ packet_version: version, velmora: 'V' }));
    // Sets ignore order and repetition, so the 8 or 16 requests for stations count as one name
    // here; how many there are is checked next.
    expect(new Set(commands)).toEqual(
      new Set([...always, ...more, 'GET_SETTINGS_STATION', 'GET_FEEDER_STATISTICS']),
    );
    const asked = app.sent.filter(({ cmd }) => cmd === 'GET_SETTINGS_STATION');
    expect(asked.map(({ STATION }) => STATION)).toEqual(
      Array.from({ length: stations }, (_, index) => index + 1),
    );
    // The `velmora` was given to the controller only. It gets into the address because the merge
    // copies it to each feeder of that controller.
    expect(app.sent[0]).toEqual({ cmd: 'GET_ALL_CALVES', velmora: 'V', api: 'C', feeder: 'F' });
  });

  // GET_SYSTEM_STATUS is not among the four. That is why the registry drops the status of such a
  // feeder once it is back online: no answer would replace an outdated one.
  it('of a Vorda feeder name it in the fields of its family', () => {
    commandsAfter({ C: { type: 'VORDA', feeder: { F: { state: 'ONLINE' } } } });
    expect(app.sent).toEqual(
      ['GET_ALL_CALVES', 'GET_LIST', 'GET_OPTIONS', 'GET_FEEDER_STATISTICS'].map((cmd) => ({
        cmd,
        vorda_api: 'C',
        vorda_feeder: 'F',
      })),
    );
  });

  // Feeders differ from servers and scales here: the second list changes nothing, yet the same
  // requests go out again.
  it('go to an online feeder after every list of the server, and to none after the cached one', () => {
    expect(commandsAfter(drovik(), false)).toEqual([]);
    const first = commandsAfter(drovik());
    expect(first).not.toEqual([]);
    expect(commandsAfter(drovik())).toEqual(first);
    expect(commandsAfter(controller({ F: { state: 'OFFLINE' } }))).toEqual([]);
  });

  it('go to a server each time it comes online', () => {
    expect(commandsAfter(server('OFFLINE'))).toEqual([]);
    expect(commandsAfter(server('ONLINE'))).toHaveLength(6);
    expect(app.sent[0]).toEqual({
      cmd: 'GET_NOTIFICATIONS',
      velmora: 'V',
      data: { message_categories_parsed: { 3: true } },
    });
    expect(commandsAfter(server('ONLINE'))).toEqual([]);
    // Sets the known state to OFFLINE, so the next list, though equal to the last, counts as
    // coming online again.
    app.devices.setDevicesAndFeederOffline();
    expect(commandsAfter(server('ONLINE'))).toHaveLength(6);
  });

  it('go to the server of a taxi when the taxi comes online, once for all that do', () => {
    const taxis = (state: string) => {
      const taxi = { type: 'PVN4', velmora: 'V', state };
      return server('ONLINE', { T: taxi, U: taxi });
    };
    // These six belong to the server, which comes online with this list; the taxis are still
    // offline and add nothing.
    expect(commandsAfter(taxis('OFFLINE'))).toHaveLength(6);
    expect(commandsAfter(taxis('ONLINE'))).toContain('GET_pvn4_swget');
    // Both taxis come online at once but share a server. Equal counts of names and commands show
    // that nothing was asked twice.
    expect(new Set(app.sent.map(({ cmd }) => cmd)).size).toBe(app.sent.length);
    expect(app.sent.every(({ velmora }) => velmora === 'V')).toBe(true);
    expect(commandsAfter(taxis('ONLINE'))).toEqual([]);
  });

  // What counts is being online and on the farm together. A scale is asked when that becomes true:
  // one that was online in the cloud and moves to the farm is asked, although its state never
  // changed.
  it.each([
    { name: 'comes online', before: scale('OFFLINE', 0), after: scale('ONLINE', 0), asked: 5 },
    { name: 'stays online', before: scale('ONLINE', 0), after: scale('ONLINE', 0), asked: 0 },
    { name: 'moves to the farm', before: scale('ONLINE', 1), after: scale('ONLINE', 0), asked: 5 },
    { name: 'moves to the cloud', before: scale('ONLINE', 0), after: scale('ONLINE', 1), asked: 0 },
    { name: 'is new in the cloud', before: {}, after: scale('ONLINE', 1), asked: 0 },
  ])('go $asked times to a scale that $name', ({ before, after, asked }) => {
    // Only sets the former state. The server comes online here, so its own requests fall into this
    // call and are thrown away by the next.
    commandsAfter(server('ONLINE', before));
    commandsAfter(server('ONLINE', after));
    expect(app.sent.map(({ pj }) => pj)).toEqual(Array(asked).fill('S'));
  });

  it('ask the cloud for its weighings once after each time offline', () => {
    expect(commandsAfter({}, false)).toEqual([]);
    app.state.online = 'LOGGED_IN_ONLINE';
    expect(commandsAfter({})).toHaveLength(5);
    expect(app.sent[0]).toEqual({ cmd: 'pj_analyse:weighing_analyse', pj: 'CLOUD' });
    expect(commandsAfter({})).toEqual([]);
    // The online state stays LOGGED_IN_ONLINE; it is the event that makes the next list ask again.
    app.bus.next({ state: 'EVENT_OFFLINE', data: null });
    expect(commandsAfter({})).toHaveLength(5);
  });
});

describe('the registry', () => {
  it('lists online feeders first, each part by number', () => {
    app.devices.setDevices(
      controller({
        A: { KRV_number: 10, state: 'ONLINE' },
        B: { KRV_number: 1, state: 'OFFLINE' },
        C: { KRV_number: '2', state: 'ONLINE' },
        D: { state: 'ONLINE' },
      }),
      true,
    );
    const { feeders, active_tab } = app.devices.setActiveTabByFeedersArray();
    // D has no number and counts as -1, then 2 comes before 10 because the text '2' is read as a
    // number. B has number 1 but is offline, so it comes last.
    expect(feeders.map(({ feeder_mac }) => feeder_mac)).toEqual(['D', 'C', 'A', 'B']);
    expect(active_tab).toBe('D');
    expect(app.devices.isEveryFeederOnline()).toBe(false);
  });

  it('updates the records that screens hold, and drops what a list no longer names', () => {
    const { devices } = app;
    devices.setDevices({ ...drovik(), T: { type: 'PVN4' } }, true);
    // Taken before the second list, so that the checks below can tell an updated record from a new
    // one that merely looks the same.
    const [device, feeder] = [devices.getDevice('C'), devices.getFeeder('F')];
    devices.setOptions({ api: 'C', feeder: 'F' }, { a: '1' });
    // This list carries no options and no taxi. The options must survive the merge, while the taxi
    // must vanish from the tree, the list by type and the types.
    devices.setDevices(drovik({ device_name: 'Barn', version: 7 }), true);
    devices.setMilkUsage({ api: 'C', feeder: 'F' }, 1);

    expect(devices.getFeeder('F')).toBe(feeder);
    expect(feeder).toMatchObject({ options: { a: 1 }, milk_usage: 1, api_version: 7 });
    expect(devices.getDevices()).toEqual({ C: device });
    expect(device).toMatchObject({ device_name: 'Barn', feeder_as_array: [feeder] });
    expect(devices.getPvn4Devices()).toEqual([]);
    expect(devices.getDeviceTypes()).toEqual({ API: 'API' });

    devices.setDevices(controller({ G: { state: 'ONLINE' } }), true);
    expect(devices.getFeeder('F')).toBeUndefined();
    // `device` is still the record from the first list: its feeders were exchanged inside it.
    expect(device?.feeder_as_array).toEqual([devices.getFeeder('G')]);
  });

  it('has its machines in the order of the last list', () => {
    const order = (...names: string[]) => {
      app.devices.setDevices(Object.fromEntries(names.map((name) => [name, taxi])), true);
      return app.devices.getPvn4Devices().map(({ device_mac }) => device_mac);
    };
    // Declared after `order`, which reads it only when called, further down.
    const taxi = { type: 'PVN4' };
    expect(order('B', 'C')).toEqual(['B', 'C']);
    // B and C are known already, and a Map leaves a known key at its old place. The merge
    // therefore deletes each machine before setting it; otherwise this would give B, C, A.
    expect(order('A', 'C', 'B')).toEqual(['A', 'C', 'B']);
  });

  it('keeps records without type in the tree only, and survives any other', () => {
    const { devices } = app;
    const note = { text: 'no machine' };
    // X and Y are no records and are skipped. Z has a type that nobody knows and still becomes a
    // device.
    devices.setDevices({ N: note, X: null, Y: 3, Z: { type: 'NEW' }, C: { type: 'API' } }, true);
    expect(devices.getDevices()['N']).toEqual(note);
    expect(devices.getDevice('N')).toBeUndefined();
    expect(devices.getDevice('Z')).toBeDefined();
    // On an ordinary object these names would find `Object` and its prototype, and the options
    // would be written there. In `findFeeder` the second call gets as far as the feeders of C,
    // where the missing prototype of the table is what stops it.
    for (const name of ['constructor', '__proto__']) {
      devices.setOptions({ api: name, feeder: name }, { polluted: 1 });
      devices.setOptions({ api: 'C', feeder: name }, { polluted: 1 });
    }
    expect(Object).not.toHaveProperty('options');
    expect({}).not.toHaveProperty('options');
  });

  it('finds a feeder where its address says', () => {
    const { devices } = app;
    const list = server('ONLINE', drovik());
    devices.setDevices({ ...list, W: { type: 'VORDA', feeder: { F2: {} } } }, true);
    // Without `velmora` the search looks for C at the top of the tree, but C stands under V, so
    // nothing is found. In the third address the Vorda fields win over the others, and W is found
    // at the top since V has no such machine. F2 exists, but not under C.
    const cases = [
      [{ velmora: 'V', api: 'C', feeder: 'F' }, 'F'],
      [{ api: 'C', feeder: 'F' }, undefined],
      [{ velmora: 'V', vorda_api: 'W', vorda_feeder: 'F2', api: 'C', feeder: 'F' }, 'F2'],
      [{ velmora: 'V', api: 'C', feeder: 'F2' }, undefined],
    ] as const;
    for (const [address, mac] of cases) {
      expect(devices.apiHasFeeder(address)?.feeder_mac, JSON.stringify(address)).toBe(mac);
    }
  });

  // The order matters: the new list comes before the event, so an event that cleared the registry
  // would throw away the new farm's machines.
  it('keeps the list of a new farm that is here before the choice of the farm is told', () => {
    const { devices } = app;
    devices.clearDevices();
    devices.setDevices(drovik(), true);
    app.bus.next({ state: 'SELECT_FARM', data: null });
    expect(Object.keys(devices.getDevices())).toEqual(['C']);
    expect(devices.apiHasFeeder({ api: 'C', feeder: 'F' })).toBe(devices.getFeeder('F'));
  });

  it('takes the last contact of a Vorda controller from the list and from its event', () => {
    const { devices } = app;
    const vorda = { type: 'VORDA', vorda_last_online_timestamp: 5 };
    devices.setDevices({ W: vorda }, true);
    devices.setDevices({ W: { type: 'VORDA' } }, true);
    expect(devices.getDevice('W')?.vorda_last_online_timestamp).toBe(5);
    const data = { vorda_api: 'W', data: { vorda_last_online_timestamp: 9 } };
    app.bus.next({ state: 'VORDA_FEEDER_LAST_ONLINE_TIMESTAMP', data });
    expect(devices.getDevice('W')?.vorda_last_online_timestamp).toBe(9);
  });
});

describe('the calves of a feeder that left the farm', () => {
  const left = { api: 'C', feeder: 'gone', velmora: 'V' };
  const feeder = drovik();
  // For the list with only a scale, `hasLeft` would count the feeder as gone, since V has named a
  // machine; keeping its calves takes a further condition. In the last case W is empty, but the
  // calves name V, so W does not hold them back.
  it.each([
    { say: 'go with the next list', list: server('ONLINE', feeder), stay: false },
    { say: 'stay with a list that was stored', list: feeder, verify: false, stay: true },
    { say: 'stay when it names no feeder', list: server('ONLINE', scale('ONLINE', 0)), stay: true },
    {
      say: 'stay when their server has not named its machines',
      list: { ...server('ONLINE'), ...feeder },
      stay: true,
    },
    {
      say: 'go when another server has not',
      list: { W: { type: 'VL', velmora: 'W' }, ...server('ONLINE', feeder) },
      stay: false,
    },
  ])('$say', ({ list, verify = true, stay }) => {
    const known = { api: 'C', feeder: 'F', velmora: 'V' };
    // Both departed feeders, one of each family, must go together, which leaves 1 of 3.
    app.calves.list = [known, left, { vorda_api: 'X', vorda_feeder: 'gone', velmora: 'V' }];
    app.devices.setDevices(list, verify);
    expect(app.calves.list).toHaveLength(stay ? 3 : 1);
    expect(app.calves.list[0]).toBe(known);
  });
});

describe('the cache', () => {
  const address = { api: 'C', feeder: 'F' };

  it('is written once for a burst and brings the reports back after a restart', () => {
    app.devices.setDevices(drovik(), true);
    // Leaves out what the list itself may have written, so that only the burst of 17 reports is
    // counted.
    app.cached.length = 0;
    for (let station = 1; station <= 16; station++) {
      const data = { STATION_MODE_scale_enabled: '1', STATION_OPERATION_MODE: 0 };
      app.devices.setSettingsStation({ ...address, STATION: station, data });
    }
    app.devices.setSystemStatus({ ...address, data: { status: 2 } });
    vi.advanceTimersByTime(1000);
    expect(app.cached).toHaveLength(1);

    const { GET_DEVICES } = app.cached[0] as { GET_DEVICES: unknown };
    app = setUp();
    // Passed as a stored list, so the scale and the status below come from the cache and not from
    // new answers.
    app.devices.setDevices(GET_DEVICES, false);
    expect(app.devices.getOneStationHasScale()).toBe(true);
    expect(app.devices.getSystemStatus().maximum_system_status).toBe(2);
  });

  it.each([
    ['LOGGED_IN_OFFLINE', 1],
    ['LOGGED_OUT_OFFLINE', 0],
  ] as const)('is written at once when the state becomes %s: %i times', (online, times) => {
    app.devices.setDevices(drovik(), true);
    app.devices.setOptions(address, { a: 1 });
    app.cached.length = 0;
    app.state.online = online;
    // The options above are still waiting to be written. Logged in, the event writes them
    // immediately; logged out, it writes nothing.
    app.bus.next({ state: 'EVENT_OFFLINE', data: null });
    expect(app.cached).toHaveLength(times);
    app.devices.setOptions(address, { a: 2 });
    // Clearing also cancels the write that the options before it had started: the count stays the
    // same after five more seconds.
    app.devices.clearDevices();
    vi.advanceTimersByTime(5000);
    expect(app.cached).toHaveLength(times);
    expect(app.devices.getFeedersAsArray()).toEqual([]);
  });
});

describe('names', () => {
  // A name of its own wins, and an empty one counts as none. A controller then takes the number of
  // its first feeder, and without a feeder its name is empty.
  it.each([
    [{ T: { type: 'PVN4', device_name: 'Taxi 1' } }, 'Taxi 1'],
    [{ T: { type: 'PVN4', device_name: '' } }, '<Pelvano> T'],
    [{ T: { type: 'API', feeder: { F: { KRV_number: 7 } } } }, '<dv_> 7'],
    [{ T: { type: 'API' } }, ''],
    [{ T: { type: 'PJ' } }, '<scalora>'],
    [{ T: { type: 'LM' } }, ''],
  ])('of the device in %j', (list, name) => {
    app.devices.setDevices(list, true);
    const device = app.devices.getDevice('T');
    expect(device && app.devices.getDeviceName(device)).toBe(name);
  });

  it('are given to the feeders themselves', () => {
    const { devices } = app;
    const list = { ...drovik({ device_name: 'Barn' }), W: { type: 'VORDA', feeder: { G: {} } } };
    devices.setDevices(list, true);
    const feeders = devices.getFeedersAsArray();
    // The same array comes back: the names are written onto the feeder records, where screens that
    // hold them see them.
    expect(devices.getFeedersNamesAndIDs(feeders)).toBe(feeders);
    expect(devices.getFeeder('F')).toMatchObject({ id: 'F', key: 'F', value: '1 - Barn' });
    expect(devices.getFeeder('G')).toMatchObject({ id: 'G', value: undefined });
  });
});

describe('the choice of a taxi server', () => {
  const settings = { hostadapter_available: 1 };
  const taxiServer = (velmora: string) => ({ [velmora]: { type: 'VL', velmora, settings } });

  // The plain server lacks the setting and is not counted. So the first list has no taxi server
  // and calls back with undefined, the second has one and calls back with W.
  it.each([
    { list: server('ONLINE'), call: [undefined] },
    { list: { ...server('ONLINE'), ...taxiServer('W') }, call: ['W'] },
  ])('needs no dialog for one server or none: $call', ({ list, call }) => {
    app.devices.setDevices(list, true);
    const callback = vi.fn();
    app.devices.selectVelmora(callback);
    expect(callback.mock.calls).toEqual([call]);
    expect(app.dialogs).toEqual([]);
  });

  it('does nothing when its dialog is closed without a pick', () => {
    app.devices.setDevices({ ...taxiServer('W'), ...taxiServer('X') }, true);
    const callback = vi.fn();
    app.devices.selectVelmora(callback);
    const [dialog] = app.dialogs;
    dialog?.callback?.(undefined);
    expect(callback).not.toHaveBeenCalled();
    const { obj_array } = dialog?.content as { obj_array: unknown[] };
    // One that nobody has named is known by its id.
    expect(obj_array).toMatchObject([{ value: 'W' }, { value: 'X' }]);
    dialog?.callback?.(obj_array[1]);
    // A pick from the dialog passes true as a second argument, which the calls without a dialog
    // leave out.
    expect(callback.mock.calls).toEqual([['X', true]]);
  });
});

// Text that is no number counts as 0, so 'unknown' lies between 0 and 5.
it.each([
  ['001006000', '001005000', '100000000', true],
  ['001006000', '001006001', '100000000', false],
  ['unknown', 0, 5, true],
])('isVersion(%j, %j, %j) is %j', (value, min, max, result) => {
  expect(app.devices.isVersion(value, min, max)).toBe(result);
});

describe('station settings', () => {
  function postsAfter(packet_version: number, ...stations: object[]): string[] {
    app.devices.setDevices(drovik({ packet_version }), true);
    app.posted.length = 0;
    // Stations are numbered from 1. Without a STATION field the report holds all of them by
    // number, unlike the reports for a single station elsewhere.
    const data = Object.fromEntries(stations.map((station, index) => [index + 1, station]));
    app.devices.setSettingsStation({ api: 'C', feeder: 'F', data });
    return app.posted;
  }
  const scaleIn = (STATION_OPERATION_MODE: unknown) => ({
    STATION_EQUIPMENT_scale: '1',
    STATION_OPERATION_MODE,
  });

  // At 1.4.999 the equipment field does not count. At 1.5.2 mode 3 still weighs; from 1.6.0 it
  // means concentrate. Weighing posts once per station, so modes 0 and 2 give two, while two
  // concentrate stations give a single post.
  it.each([
    { version: 1004999, stations: [scaleIn(0)], weighing: 0, concentrate: 0 },
    { version: 1005002, stations: [scaleIn(3)], weighing: 1, concentrate: 0 },
    { version: 1006000, stations: [scaleIn('3'), scaleIn(3)], weighing: 0, concentrate: 1 },
    { version: 1006000, stations: [scaleIn('0'), scaleIn(2), {}], weighing: 2, concentrate: 0 },
  ])('of $version: $weighing weigh, $concentrate post for concentrate', (example) => {
    const posts = postsAfter(example.version, ...example.stations);
    expect(posts.filter((state) => state === 'STATION_MODE_SCALE')).toHaveLength(example.weighing);
    expect(posts).toHaveLength(example.weighing + example.concentrate);
    expect(app.devices.getOneStationHasScale()).toBe(example.weighing > 0);
    expect(app.devices.getOneStationHasConcentrate()).toBe(example.concentrate > 0);
  });

  // The question for one feeder ignores the mode: at 1.6.0 a scale in a concentrate station counts
  // here, though `getOneStationHasScale` says false for it. Before 1.5.0 the enabled field decides
  // instead of the equipment.
  it.each([
    { version: 1004000, station: { STATION_MODE_scale_enabled: 1 }, has: true },
    { version: 1004000, station: { STATION_EQUIPMENT_scale: 1 }, has: false },
    { version: 1006000, station: scaleIn(3), has: true },
    { version: 1006000, station: { STATION_MODE_scale_enabled: 1 }, has: false },
  ])(
    'tell whether one feeder of $version with $station has a scale',
    ({ version, station, has }) => {
      postsAfter(version, station);
      const [feeder] = app.devices.getFeedersAsArray();
      expect(feeder && app.devices.getHasScaleByFeeder(feeder)).toBe(has);
    },
  );
});

describe('the status summary', () => {
  const report = (data: object) => app.devices.setSystemStatus({ api: 'C', feeder: 'F', data });

  it('is 1 without rows while no feeder has reported', () => {
    app.devices.setDevices(drovik(), true);
    expect(app.devices.getSystemStatus()).toEqual({ maximum_system_status: 1, by_device: [] });
  });

  // Both lead to the same rows by different ways: the older feeder's problems are ignored because
  // of its version, the newer one has none to list.
  it.each([
    ['an older feeder', 1005000, { 5: [{ source: 'MIXER', identifier: 1 }] }],
    ['one that names no problem', 1006000, {}],
  ])('lists the parts of %s by number', (_, packet_version, problems) => {
    app.devices.setDevices(drovik({ packet_version }), true);
    const MIXER = { '10': '3', '2': '1' };
    // The 4 is the feeder's overall status and also the maximum, the 2 is its own without parts.
    // The 0 for the milk jug gives no entry, and text comes out as numbers.
    report({ status: '4', status_by_source: { FEEDER: '2', MILKJUG: 0, MIXER }, problems });
    expect(app.devices.getSystemStatus()).toEqual({
      maximum_system_status: 4,
      by_device: [
        {
          type: 'DVX',
          device_mac: 'C',
          feeder_mac: 'F',
          feeder_status: { id: 1, status: 4 },
          own_status: { id: 1, status: 2 },
          mixer_status: [
            { id: 2, status: 1 },
            { id: 10, status: 3 },
          ],
          station_status: [],
        },
      ],
    });
  });

  it('forgets what a feeder told before an interruption, unless it is asked again', () => {
    const vorda = { W: { type: 'VORDA', feeder: { G: { KRV_number: 2, state: 'ONLINE' } } } };
    const list = { ...drovik(), ...vorda };
    const reporting = () =>
      app.devices.getSystemStatus().by_device.map(({ feeder_mac }) => feeder_mac);
    app.devices.setDevices(list, true);
    app.devices.setSystemStatus({ api: 'C', feeder: 'F', data: { status: 4 } });
    app.devices.setSystemStatus({ vorda_api: 'W', vorda_feeder: 'G', data: { status: 4 } });
    app.devices.setDevices(copy(list), true);
    app.devices.setDevicesAndFeederOffline();
    expect(reporting()).toEqual(['F', 'G']);
    // Both were offline and come back. G loses its status in the merge, while F keeps the old one
    // until the answer to its new request replaces it.
    app.devices.setDevices(copy(list), true);
    expect(reporting()).toEqual(['F']);
  });

  it('names a feeder that tells no more than its level', () => {
    app.devices.setDevices(drovik(), true);
    report({ status: 5 });
    expect(app.devices.getSystemStatus()).toMatchObject({
      maximum_system_status: 5,
      by_device: [{ feeder_mac: 'F', feeder_status: { id: 1, status: 5 } }],
    });
  });

  it('lists the problems of a newer feeder, worst first, by what the stations feed now', () => {
    const { devices } = app;
    devices.setDevices(drovik(), true);
    const problems = {
      2: [{ source: 'FEEDER', label: 'lid_open' }],
      5: [
        { source: 'STATION', identifier: 2 },
        { source: 'MIXER', identifier: 1 },
      ],
    };
    report({ status: 5, status_by_source: { FEEDER: 5 }, problems });
    const sources = () =>
      devices
        .getSystemStatus()
        .by_device[0]?.problems?.map(({ source, status }) => [source, status]);
    // The address names no controller, so `findFeeder` would not find F; the settings must reach
    // it by its MAC alone.
    const feeds = (mode: number) =>
      devices.setSettingsStation({
        feeder: 'F',
        STATION: 2,
        data: { STATION_OPERATION_MODE: mode },
      });
    // The report is not sent again. Each change of mode shows at once, so the name of the station
    // is worked out when the summary is read: 4 gives water, 3 concentrate, 0 the plain name.
    feeds(4);
    expect(sources()).toEqual([
      ['WATER_STATION', 5],
      ['MIXER', 5],
      ['FEEDER', 2],
    ]);
    feeds(3);
    expect(sources()?.[0]).toEqual(['CONCENTRATE_STATION', 5]);
    feeds(0);
    expect(sources()?.[0]).toEqual(['STATION', 5]);
  });
});

it('an offline feeder knows when it was last heard, also after a restart', () => {
  const { devices, cached } = app;
  const lastSeen = () => app.devices.getFeeder('F')?.last_seen;
  // Minutes to milliseconds; `last_seen` is in seconds, so minute 20 becomes 1200.
  const minute = (at: number) => vi.setSystemTime(at * 60_000);
  minute(10);
  devices.setDevices(drovik(), true);
  minute(20);
  devices.setDevicesAndFeederOffline();
  expect(lastSeen()).toBe(1200);
  minute(30);
  devices.setDevices(drovik(), true);
  const [stored] = cached.slice(-1) as { GET_DEVICES: unknown }[];
  minute(40);
  devices.setDevices(controller({ F: { state: 'OFFLINE' } }), true);
  // The feeder was online until this list, so the moment the list arrives counts as the last
  // contact: 40 times 60.
  expect(lastSeen()).toBe(2400);

  app = setUp();
  // In seconds, this is minute 30, when the list was stored. The clock still stands at minute 40,
  // so without it the feeder would seem to have been heard at 2400, although this service never
  // heard it.
  app.devices.setStatesAsOf(1800);
  app.devices.setDevices(stored?.GET_DEVICES, false);
  app.devices.setDevicesAndFeederOffline();
  expect(lastSeen()).toBe(1800);
});
