import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { Farm } from './farm.ts';
import type { FarmOptions } from './farm.ts';
import { connect, credentials, logIn } from './test-app.ts';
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
    expect(again).toMatchObject({ message: 'SUCCESS', data: { login_token, user_name: 'farmer' } });
    const session = recordOf(again?.['data'])['session_token'];
    await app?.ask({ cmd: 'LOGOUT', login_token });
    const late = await app?.ask({ cmd: 'LOGIN', login_token, version: '1.5.17' });
    expect(late).toMatchObject({ message: 'DENIED' });
    const reconnect = await app?.ask({ cmd: 'RECONNECT', session_token: session });
    expect(reconnect).toMatchObject({ message: 'SUCCESS' });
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
});

describe('messages', () => {
  test('frames may lack the line break; what is no JSON does no harm', async () => {
    const app = await logIn(newFarm());
    app.said = [];
    for (const frame of ['{"cmd":"GET_INTERNET"}', '{"cmd":', 'null', '{"cmd":"GET_INTERNET"}\n']) {
      app.send(frame);
    }
    await Promise.resolve();
    expect(app.said.map(({ cmd }) => cmd)).toEqual(['GET_INTERNET', 'GET_INTERNET']);
  });

  test('a change is answered first, and then told to every app of the farm', async () => {
    const farm = newFarm();
    const [phone, laptop] = [await logIn(farm, 'cloud'), await logIn(farm)];
    phone.said = laptop.said = [];
    phone.said = [];
    await phone.ask({ cmd: 'SET_SETTINGS', data: { volume: 7 } });
    await Promise.resolve();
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
    expect(notes?.['data']).toMatchObject([{ text: 'Coughs' }]);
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
    await Promise.resolve();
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
      await Promise.resolve();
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
    await Promise.resolve();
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
    await Promise.resolve();
    const record = { CALF_age: 70, CALF_number: 901, CALF_day_amount: 2000 };
    expect(app.said[1]).toMatchObject({ event_type: 'EVENT_CALF_data', CALF_iso, data: record });
  });

  test('a large farm has 2,000 calves on 12 feeders', () => {
    const { home } = newFarm({ size: 'large' });
    expect([home.calves.size, home.feeders.length]).toEqual([2000, 12]);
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

  test('refuse, drop, hang up, say', async () => {
    const farm = newFarm();
    const [local, cloud] = [await logIn(farm), await logIn(farm, 'cloud')];
    farm.disturbance.refuse = true;
    expect(connect(farm)).toBeUndefined();
    farm.disturbance.drop = ['GET_DEVICES'];
    expect(await local.ask({ cmd: 'GET_DEVICES' })).toBeUndefined();
    farm.say('{"cmd":"HELLO"}');
    await Promise.resolve();
    expect([local, cloud].map(({ said }) => said.at(-1))).toEqual([
      { cmd: 'HELLO' },
      { cmd: 'HELLO' },
    ]);
    farm.hangUp('cloud');
    expect([local.closed, cloud.closed]).toEqual([false, true]);
  });
});
