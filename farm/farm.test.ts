import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { Farm } from './farm.ts';
import type { FarmOptions } from './farm.ts';
import { boxesOf } from './areas/taxis/taxis.ts';
import { gather } from './commands.ts';
import type { Mishap } from './mishaps.ts';
import { connect, credentials, logIn, quiet } from './test-app.ts';
import { recordOf } from './wire.ts';
import type { Message } from './wire.ts';

const noon = Date.UTC(2026, 5, 10, 10);
const farms: Farm[] = [];

function newFarm(options?: FarmOptions): Farm {
  const farm = new Farm({ now: () => noon, timezone: 'Europe/Berlin', ...options });
  farms.push(farm);
  return farm;
}

afterEach(() => farms.splice(0).forEach((farm) => farm.stop()));

describe('login', () => {
  test.each([
    [
      'the farm name does not matter on the farm network',
      'local',
      { farm_name: 'local' },
      'SUCCESS',
    ],
    ['through the cloud', 'cloud', {}, 'SUCCESS'],
    ['a farm that the cloud does not know', 'cloud', { farm_name: 'Nowhere' }, 'DENIED'],
    ['a wrong password', 'local', { password: 'Farmer' }, 'DENIED'],
    ['nobody, without a password', 'local', { user_name: 'x', password: undefined }, 'DENIED'],
    ['an old app', 'local', { version: '1.4.99' }, 'WRONG_VERSION'],
    ['a forged token', 'local', { login_token: '1-1-1-0' }, 'DENIED'],
  ] as const)('%s', async (_, side, changes, message) => {
    const reply = await connect(newFarm(), side)?.ask({ ...credentials, ...changes });
    expect(reply).toMatchObject({ cmd: 'LOGIN', message });
    expect(Boolean(reply?.['data'])).toBe(message === 'SUCCESS');
  });

  test('a login token outlives a restart of the server, a session does not', async () => {
    const first = recordOf((await connect(newFarm())?.ask(credentials))?.['data']);
    const { login_token, session_token } = first;
    const app = connect(newFarm());
    expect(await app?.ask({ cmd: 'RECONNECT', session_token })).toMatchObject({
      message: 'DENIED',
    });
    const again = await app?.ask({ cmd: 'LOGIN', login_token, version: '1.5.17' });
    expect(again).toMatchObject({ message: 'SUCCESS', data: { user_name: 'farmer' } });
    const session = recordOf(again?.['data'])['session_token'];
    const reconnect = await app?.ask({ cmd: 'RECONNECT', session_token: session });
    expect(reconnect).toMatchObject({ message: 'SUCCESS' });
  });

  test('each login gives a new token; the old one holds until the app withdraws it', async () => {
    const farm = newFarm();
    const app = await logIn(farm);
    const enter = (login_token: unknown) =>
      connect(farm)?.ask({ cmd: 'LOGIN', login_token, version: '1.5.17' });
    const tokenOf = (reply: Message | undefined) => recordOf(reply?.['data'])['login_token'];
    const first = tokenOf(app.said[0]);
    const second = tokenOf(await enter(first));
    expect(second).not.toBe(first);
    expect(await enter(first)).toMatchObject({ message: 'SUCCESS' });
    await app.ask({ cmd: 'REMOVE_OLD_LOGIN_TOKEN', login_token: first });
    expect(await enter(first)).toMatchObject({ message: 'DENIED' });
    expect(await enter(second)).toMatchObject({ message: 'SUCCESS' });
    await app.ask({ cmd: 'LOGOUT', login_token: second });
    expect(await enter(second)).toMatchObject({ message: 'DENIED' });
  });

  test('a technician looks at one farm at a time', async () => {
    const app = connect(newFarm(), 'cloud');
    const user = { user_name: 'technician', password: 'technician' };
    const login = recordOf((await app?.ask({ ...credentials, ...user }))?.['data']);
    expect(login).toMatchObject({ technician: true, farm_ids: { 2: { farm_name: 'Lindenhof' } } });
    expect(login).not.toHaveProperty('farm_id');
    expect(await app?.ask({ cmd: 'GET_DEVICES' })).toMatchObject({ data: { devices: {} } });
    await app?.ask({ cmd: 'SELECT_FARM', data: 2 });
    expect(await app?.ask({ cmd: 'GET_DEVICES' })).toMatchObject({ data: { farm_id: 2 } });
  });

  test('a command that comes too early, or that nobody knows, is heard and not answered', async () => {
    const farm = newFarm();
    expect(await connect(farm)?.ask({ cmd: 'GET_DEVICES' })).toBeUndefined();
    const app = await logIn(farm);
    expect(await app.ask({ cmd: 'MILK_THE_COW' })).toBeUndefined();
    const heard = farm.heard().map(({ cmd }) => cmd);
    expect(heard).toEqual(['GET_DEVICES', 'LOGIN', 'MILK_THE_COW']);
  });

  test('a command that nobody answers is named once', async () => {
    const unanswered = vi.fn();
    const app = await logIn(newFarm({ unanswered }));
    app.send({ cmd: 'PING' });
    for (const cmd of ['MILK_THE_COW', 'MILK_THE_COW', 'GET_INTERNET']) await app.ask({ cmd });
    expect(unanswered.mock.calls).toEqual([['MILK_THE_COW']]);
  });

  test('who may not manage an area changes nothing in it, but may look and write notes', async () => {
    const app = connect(newFarm());
    await app?.ask({ ...credentials, user_name: 'helper', password: 'helper' });
    if (!app) throw new Error('Refused');
    const feeder = await feederOf(app, '001006000');
    const [CALF_iso = ''] = await calvesOf(app, feeder);
    const calf = { CALF_iso, ...feeder };
    const change = await app.ask({ cmd: 'SET_CALF_values', ...calf, data: { CALF_number: 901 } });
    expect(change).toMatchObject({ cmd: 'ACKNOWLEDGE', answer: 'ERROR' });
    expect(JSON.stringify(await app.ask({ cmd: 'GET_ALL_CALVES', ...feeder }))).not.toContain(
      '"CALF_number":901',
    );
    const note = { cmd: 'SET_NOTE', ...calf, data: { text: 'Coughs' } };
    expect(await app.ask(note)).toMatchObject({ message: 'SUCCESS' });
  });
});

describe('messages', () => {
  test('frames may lack the line break; what is no JSON does no harm', async () => {
    const app = await logIn(newFarm());
    app.said = [];
    for (const frame of ['{"cmd":"GET_INTERNET"}', '{"cmd":', 'null', '{"cmd":"GET_INTERNET"}\n']) {
      app.send(frame);
    }
    await quiet();
    expect(app.said.map(({ cmd }) => cmd)).toEqual(['GET_INTERNET', 'GET_INTERNET']);
  });

  test('a change is answered first, and then told to every app of the farm', async () => {
    const farm = newFarm();
    const [phone, laptop] = [await logIn(farm, 'cloud'), await logIn(farm)];
    phone.said = laptop.said = [];
    phone.said = [];
    await phone.ask({ cmd: 'SET_SETTINGS', data: { volume: 7 } });
    await quiet();
    expect(phone.said.map(({ cmd }) => cmd)).toEqual(['SET_SETTINGS', 'GET_SETTINGS']);
    expect(laptop.said).toMatchObject([{ cmd: 'GET_SETTINGS', data: { volume: 7, temp: 13 } }]);
  });

  test('a command of the offline buffer is done once, however often it comes', async () => {
    const app = await logIn(newFarm());
    const note = { cmd: 'SET_NOTE', token: 'O1', data: { text: 'Coughs' } };
    const [CALF_iso = ''] = await calvesOf(app, await feederOf(app, 'VORDA'));
    await app.ask({ ...note, CALF_iso });
    expect(await app.ask({ ...note, CALF_iso })).toMatchObject({ message: 'SUCCESS' });
    const notes = await app.ask({ cmd: 'GET_NOTES', CALF_iso, ...(await feederOf(app, 'VORDA')) });
    const texts = (notes?.['data'] as Message[]).map(({ text }) => text);
    expect(texts.filter((text) => text === 'Coughs')).toHaveLength(1);
  });

  test('a payload in pieces is put together, though a piece comes twice', async () => {
    const farm = newFarm();
    const app = await logIn(farm);
    const send = (packet_nr: number, data: string) =>
      app.ask({ cmd: 'SAVE_IMAGE', data: { data, chunk_token: 7, packet_nr, packet_max: 3 } });
    await send(0, '{"image":');
    await send(0, '{"image":');
    expect(farm.heard().at(-1)).not.toHaveProperty('data.image');
    await send(1, '"cow"}');
    expect(await send(2, '')).toMatchObject({ message: 'SUCCESS', data: { packet_nr: 2 } });
    expect(farm.heard().at(-1)).toMatchObject({ cmd: 'SAVE_IMAGE', data: { image: 'cow' } });
  });
});

/** The address of the first feeder of a family, or with an interface version. */
async function feederOf(app: Awaited<ReturnType<typeof logIn>>, kind: string): Promise<Message> {
  const { devices } = recordOf((await app.ask({ cmd: 'GET_DEVICES' }))?.['data']);
  for (const [velmora, server] of Object.entries(recordOf(devices))) {
    for (const [mac, device] of Object.entries(recordOf(recordOf(server)['devices']))) {
      const { type, packet_version, feeder } = recordOf(device);
      const [own] = Object.keys(recordOf(feeder));
      if (type !== kind && packet_version !== kind) continue;
      return type === 'VORDA'
        ? { velmora, vorda_api: mac, vorda_feeder: own }
        : { velmora, api: mac, feeder: own };
    }
  }
  throw new Error(`No feeder ${kind}`);
}

async function calvesOf(app: Awaited<ReturnType<typeof logIn>>, feeder: Message) {
  const list = await app.ask({ cmd: 'GET_LIST', ...feeder });
  return Object.keys(recordOf(recordOf(list?.['data'])['calves']));
}

describe('life on the farm', () => {
  /** Everything that an app hears in a morning. */
  async function morning(seed: number): Promise<string> {
    const farm = newFarm({ seed });
    const app = await logIn(farm);
    for (const cmd of ['GET_DEVICES', 'GET_NOTIFICATIONS', 'GET_pvn4_boxes'])
      await app.ask({ cmd });
    const feeder = await feederOf(app, '001006000');
    for (const cmd of ['GET_ALL_CALVES', 'GET_FEEDER_STATISTICS'])
      await app.ask({ cmd, ...feeder });
    farm.advance(3600);
    await quiet();
    return JSON.stringify(app.said);
  }

  test('equal seeds give equal farms', async () => {
    const [first, second, other] = [await morning(1), await morning(1), await morning(2)];
    expect(second).toBe(first);
    expect(other).not.toBe(first);
  });

  test.each(['001006000', '001005000', '001004999', 'VORDA'])(
    'the visits told by %s add up to the history asked for later',
    async (kind) => {
      const farm = newFarm();
      const app = await logIn(farm);
      const feeder = await feederOf(app, kind);
      const today = async (CALF_iso: string) => {
        const reply = await app.ask({ cmd: 'GET_CALF_history', CALF_iso, ...feeder });
        const { history } = recordOf(reply?.['data']);
        return recordOf(recordOf(recordOf(history)['0'])['visits']);
      };
      const calves = await calvesOf(app, feeder);
      const before = new Map<unknown, Message>();
      for (const calf of calves) before.set(calf, await today(calf));

      app.said = [];
      for (let hour = 0; hour < 6; hour++) farm.advance(3600);
      await quiet();
      const events = app.said.filter(({ event_type }) => event_type === 'EVENT_CALF_history');
      expect(events.length).toBeGreaterThan(20);
      for (const { CALF_iso, data } of events) {
        const { new_visit_nr, new_visit_data } = recordOf(data);
        Object.assign(before.get(CALF_iso) ?? {}, { [Number(new_visit_nr)]: new_visit_data });
      }
      for (const calf of calves) expect(before.get(calf)).toEqual(await today(calf));
    },
  );

  test('a feeder tells by itself whatever it would answer about its calves', async () => {
    const farm = newFarm();
    const app = await logIn(farm);
    const feeder = await feederOf(app, '001006000');
    for (let hour = 0; hour < 14; hour++) farm.advance(3600);
    await quiet();
    const state = (record: unknown) => {
      const { CALF_age, CALF_day_consumed, CALF_STATUS_HAS_RIGHT } = recordOf(record);
      return { CALF_age, CALF_day_consumed, CALF_STATUS_HAS_RIGHT };
    };
    const events = app.said.filter(({ event_type }) => event_type === 'EVENT_CALF_data');
    const told = new Map(events.map(({ CALF_iso, data }) => [CALF_iso, state(data)]));
    const asked = recordOf((await app.ask({ cmd: 'GET_ALL_CALVES', ...feeder }))?.['data']);
    const calves = Object.entries(asked);
    expect(calves.length).toBeGreaterThan(10);
    for (const [calf, record] of calves) expect(told.get(calf)).toEqual(state(record));
  });

  test('a calf that is given another age is told to the apps with its new milk', async () => {
    const app = await logIn(newFarm());
    const feeder = await feederOf(app, '001006000');
    const [CALF_iso = ''] = await calvesOf(app, feeder);
    app.said = [];
    const change = { cmd: 'SET_CALF_values', CALF_iso, ...feeder };
    expect(await app.ask({ ...change, data: { CALF_age: 70, CALF_number: 901 } })).toMatchObject({
      cmd: 'ACKNOWLEDGE',
      answer: 'OK',
    });
    await quiet();
    const record = { CALF_age: 70, CALF_number: 901, CALF_day_amount: 2000 };
    expect(app.said[1]).toMatchObject({ event_type: 'EVENT_CALF_data', CALF_iso, data: record });
  });

  test('second by second the farm tells all that it would tell in real time', async () => {
    const period = 300;
    const count = async (step: number) => {
      const farm = newFarm({ seed: 3 });
      const app = await logIn(farm);
      app.said = [];
      for (let seconds = 0; seconds < period; seconds += step) farm.advance(step);
      await quiet();
      return (name: string) =>
        app.said.filter(({ cmd, event_type }) => (event_type ?? cmd) === name).length;
    };
    const [steps, jump] = [await count(1), await count(period)];
    expect(steps('PING')).toBe(period / 5);
    expect(steps('EVENT_CALF_history')).toBeGreaterThan(0);
    expect(steps('EVENT_CALF_history')).toBe(jump('EVENT_CALF_history'));
    expect(steps('EVENT_LIST')).toBeGreaterThan(jump('EVENT_LIST'));
  });

  test('a calf that moves is on the list of its new feeder only', async () => {
    const farm = newFarm();
    const app = await logIn(farm);
    const before = [...farm.home.calves.values()];
    for (let hour = 0; hour < 24; hour++) farm.advance(3600);
    await quiet();
    const listedBy = new Map<string, Set<unknown>>();
    for (const { event_type, feeder, data } of app.said) {
      if (event_type !== 'EVENT_LIST') continue;
      for (const [calf, entry] of Object.entries(recordOf(recordOf(data)['calves']))) {
        const feeders = listedBy.get(calf) ?? new Set();
        listedBy.set(calf, feeders);
        if (recordOf(entry)['active'] === 1) feeders.add(feeder);
        else feeders.delete(feeder);
      }
    }
    const moved = before.flatMap(({ CALF_iso, feeder }) => {
      const now = farm.home.calves.get(CALF_iso)?.feeder;
      return now && now !== feeder ? [{ CALF_iso, now }] : [];
    });
    expect(moved.length).toBeGreaterThan(0);
    for (const { CALF_iso, now } of moved) {
      expect(listedBy.get(CALF_iso)).toEqual(new Set([now.mac]));
    }
  });

  test('a large farm has 2,000 calves on 12 feeders, and 600 boxes', () => {
    const { home } = newFarm({ size: 'large' });
    const sizes = [home.calves.size, home.feeders.length, boxesOf(home).length];
    expect(sizes).toEqual([2000, 12, 600]);
  });
});

describe('disturbance', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  test('the farm pings often enough for an app that waits 15 seconds', async () => {
    const app = await logIn(newFarm());
    app.said = [];
    await vi.advanceTimersByTimeAsync(30_000);
    expect(app.said.filter(({ cmd }) => cmd === 'PING').length).toBeGreaterThanOrEqual(3);
  });

  test('a silent farm keeps its connections and says nothing', async () => {
    const farm = newFarm();
    const app = await logIn(farm);
    app.said = [];
    farm.disturbance.silent = true;
    app.send({ cmd: 'GET_DEVICES' });
    await vi.advanceTimersByTimeAsync(30_000);
    expect(app).toMatchObject({ said: [], closed: false });
  });

  test('delayed messages keep their order, also when the delay ends', async () => {
    const farm = newFarm();
    const app = await logIn(farm);
    app.said = [];
    farm.disturbance.delay = 1000;
    app.send({ cmd: 'GET_INTERNET' });
    farm.disturbance.delay = 0;
    app.send({ cmd: 'GET_DEVICES' });
    await vi.advanceTimersByTimeAsync(1000);
    expect(app.said.map(({ cmd }) => cmd)).toEqual(['GET_INTERNET', 'GET_DEVICES']);
  });

  test('machines answer out of order, but each one in the order in which it was asked', async () => {
    for (const options of [{}, { slowest: 50 }]) {
      const farm = newFarm(options);
      const app = await logIn(farm);
      const machines = farm.home.feeders.map(({ address }) => address);
      app.said = [];
      for (const cmd of ['GET_LIST', 'GET_OPTIONS']) {
        for (const machine of machines) app.send({ cmd, ...machine });
      }
      await vi.advanceTimersByTimeAsync(50);
      const order = app.said.map(({ api, vorda_api }) => api ?? vorda_api);
      const asked = machines.map(({ api, vorda_api }) => api ?? vorda_api);
      expect(order).toHaveLength(2 * machines.length);
      expect(order.slice(0, machines.length)).not.toEqual(asked);
      for (const machine of machines) {
        const own = app.said.filter(({ feeder }) => feeder === machine['feeder']);
        expect(own.map(({ cmd }) => cmd)).toEqual(['GET_LIST', 'GET_OPTIONS']);
      }
    }
  });

  test.each<[string, Omit<Mishap, 'cmd'>, string[]]>([
    ['the second is refused', { nth: 2, refuse: true }, ['1 OK', '2 ERROR', '3 OK']],
    ['one calf is refused', { only: { CALF_iso: '3' }, refuse: true }, ['1 OK', '2 OK', '3 ERROR']],
    ['with a word of its own', { nth: 1, refuse: { answer: 'BUSY' } }, ['1 BUSY', '2 OK', '3 OK']],
    ['the first is lost', { nth: 1, drop: true }, ['2 OK', '3 OK']],
    ['the first is slow', { nth: 1, delay: 50 }, ['2 OK', '3 OK', '1 OK']],
    ['the first waits', { nth: 1, after: 'SET_CALF_status' }, ['2 OK', '1 OK', '3 OK']],
  ])('%s', async (_, mishap, answers) => {
    const farm = newFarm();
    const app = await logIn(farm);
    const feeder = farm.home.feeders[0];
    const calves = [...farm.home.calves.values()].filter((calf) => calf.feeder === feeder);
    // Their numbers stand for the calves, so that the table above can be read.
    const named = calves.slice(0, 3).map((calf, at) => ({ ...calf, CALF_iso: `${at + 1}` }));
    for (const calf of named) farm.home.calves.set(calf.CALF_iso, calf);
    farm.disturbance.mishaps = [{ cmd: 'SET_CALF_status', ...mishap }];
    app.said = [];
    for (const { CALF_iso } of named) {
      app.send({ cmd: 'SET_CALF_status', token: 'L9', CALF_iso, ...feeder?.address });
    }
    await vi.advanceTimersByTimeAsync(50);
    const replies = app.said.filter(({ token }) => token === 'L9');
    expect(replies.map(({ CALF_iso, answer }) => `${String(CALF_iso)} ${String(answer)}`)).toEqual(
      answers,
    );
  });

  test('a machine that is switched off is told, says nothing, and comes back', async () => {
    const farm = newFarm();
    const app = await logIn(farm);
    const address = farm.home.feeders[0]?.address ?? {};
    const stateOf = (message: Message | undefined) =>
      new RegExp(`"feeder_mac":"${String(address['feeder'])}"[^}]*"state":"(\\w+)"`).exec(
        JSON.stringify(message),
      )?.[1];
    farm.disturbance.off = [String(address['feeder'])];
    farm.live();
    await quiet();
    expect(stateOf(app.said.at(-1))).toBe('OFFLINE');
    expect(await app.ask({ cmd: 'GET_LIST', ...address })).toBeUndefined();
    app.said = [];
    farm.advance(7200);
    await quiet();
    expect(app.said.length).toBeGreaterThan(10);
    expect(app.said.filter(({ feeder }) => feeder === address['feeder'])).toEqual([]);
    farm.disturbance.off = [];
    farm.live();
    await quiet();
    expect(stateOf(app.said.at(-1))).toBe('ONLINE');
    expect(await app.ask({ cmd: 'GET_LIST', ...address })).toMatchObject({ cmd: 'GET_LIST' });
  });

  test('a restless farm says everything again within eight turns, and nothing new', async () => {
    let now = noon;
    const farm = newFarm({ now: () => now });
    const app = await logIn(farm);
    const feeder = await feederOf(app, '001006000');
    const ask = async (cmd: string, more = {}) => (await app.ask({ cmd, ...more }))?.['data'];
    const known = {
      GET_DEVICES: await ask('GET_DEVICES'),
      GET_SETTINGS: await ask('GET_SETTINGS'),
      GET_USER_ACCESS: await ask('GET_USER_ACCESS'),
      EVENT_ASSIGNABLE_LIFE_IDS: await ask('GET_ASSIGNABLE_LIFE_IDS'),
      EVENT_LIST: await ask('GET_LIST', feeder),
      EVENT_SYSTEM_STATUS: await ask('GET_SYSTEM_STATUS', feeder),
      EVENT_FEEDER_STATISTICS: await ask('GET_FEEDER_STATISTICS', feeder),
    };
    const calves = recordOf(await ask('GET_ALL_CALVES', feeder));
    farm.disturbance.restless = true;
    farm.live();
    now += 3_600_000;
    farm.live();
    await quiet();
    app.said = [];
    for (let turn = 0; turn < 8; turn++) farm.repeat();
    await quiet();
    const told = (name: string) =>
      app.said.filter(({ event_type, cmd }) => (event_type ?? cmd) === name);
    for (const [name, data] of Object.entries(known)) {
      const own = told(name).filter(({ api }) => (api ?? feeder['api']) === feeder['api']);
      expect(own.map(({ data }) => data)).toContainEqual(data);
    }
    const records = told('EVENT_CALF_data').map(({ CALF_iso, data }) => [CALF_iso, data]);
    expect(Object.fromEntries(records)).toMatchObject(calves);

    app.said = [];
    farm.disturbance.restless = false;
    farm.live();
    await quiet();
    expect(told('EVENT_CALF_history').length).toBeGreaterThan(0);
  });

  test('refuse, drop, hang up, say', async () => {
    const farm = newFarm();
    const [local, cloud] = [await logIn(farm), await logIn(farm, 'cloud')];
    farm.disturbance.refuse = true;
    expect(connect(farm)).toBeUndefined();
    farm.disturbance.drop = ['GET_DEVICES'];
    expect(await local.ask({ cmd: 'GET_DEVICES' })).toBeUndefined();
    farm.say('{"cmd":"HELLO"}');
    await quiet();
    expect([local, cloud].map(({ said }) => said.at(-1))).toEqual([
      { cmd: 'HELLO' },
      { cmd: 'HELLO' },
    ]);
    farm.hangUp('cloud');
    expect([local.closed, cloud.closed]).toEqual([false, true]);
  });
});

test('a visit brings its half hour of the overview, as a later question finds it', async () => {
  const farm = new Farm();
  const app = await logIn(farm);
  const address = farm.home.feeders[0]?.address ?? {};
  const told = () =>
    app.said.findLast(
      ({ event_type, api }) =>
        event_type === 'EVENT_VISIT_OVERVIEW_current' && api === address['api'],
    );
  for (let minute = 0; minute < 720 && !told(); minute++) {
    farm.advance(60);
    await quiet();
  }
  const slot = recordOf(told()?.['data']);
  const reply = await app.ask({ cmd: 'GET_VISIT_OVERVIEW', ...address });
  const [today] = recordOf(reply?.['data'])['days'] as Message[];
  expect(today?.[String(slot['halfhour'])]).toEqual(slot);
});

test('two areas cannot answer one command', () => {
  const area = { commands: [{ GET_MILK: () => ({}) }] };
  expect(() => gather({ cows: area, goats: area })).toThrow('by cows and by goats');
});
