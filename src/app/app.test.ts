/** The whole app without its screens, against the simulated farm. */
import { expect, test, vi } from 'vitest';
import { Farm } from '../../farm/farm';
import type { Environment } from './platform/build-settings';
import { type App, copyOf, World } from './testing/world';

const world = new World();
const { start, logIn, sent } = world;

const machines = ({ devicesService }: App) =>
  devicesService.getFeedersAsArray().map(({ state }) => state);

test('a login brings the farm, and the next start shows it before the server has answered', async () => {
  const first = await start();
  expect(await logIn(first)).toBe('SUCCESS');
  const calves = Object.keys(first.dataHandler.getCalvesListIso()).length;
  expect(calves).toBeGreaterThan(50);
  expect(machines(first)).toContain('ONLINE');
  await vi.advanceTimersByTimeAsync(5000);

  world.farm.disturbance.silent = true;
  const second = await start({ store: first.store, address: '/app-home' });
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_OFFLINE_TRY_TO_LOGIN');
  expect(Object.keys(second.dataHandler.getCalvesListIso())).toHaveLength(calves);
  expect(second.config.getActivePage()).toBe('/app-home');
  expect(new Set(machines(second))).toEqual(new Set(['OFFLINE']));

  world.farm.disturbance.silent = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(machines(second)).toContain('ONLINE');
});

test('after an update a device without its farm shows the last one with the new texts', async () => {
  const first = await start();
  await logIn(first);
  await vi.advanceTimersByTimeAsync(5000);
  // Older versions kept the texts too.
  const { store } = first;
  const settings = JSON.parse(store.texts.get('GET_SETTINGS') ?? '') as object;
  store.texts.set('GET_SETTINGS', JSON.stringify({ ...settings, translations: { ok: 'Old' } }));

  world.farm.disturbance.refuse = true;
  const shipped = { './assets/label/en.json': { ok: 'New', ur_start_page: 'Home page' } };
  const updated = await start({ store, shipped });
  const texts = (['ok', 'ur_start_page'] as const).map((key) => updated.converters.getLabel(key));
  expect(texts).toEqual(['New', 'Home page']);
  expect(updated.dataHandler.getSettings()).toMatchObject({ lom: { lom_length: 12 } });
});

test('after a night of events the app knows of each calf what a new login would tell', async () => {
  /** What the app notes beside the records. */
  const notes = {
    history: undefined,
    has_history: undefined,
    time: undefined,
    time_diff: undefined,
  };
  const records = ({ dataHandler }: App) =>
    Object.entries(dataHandler.getCalvesListIso())
      .map(([iso, calf]) => ({ iso, ...calf, ...notes }))
      .sort((a, b) => a.iso.localeCompare(b.iso));
  // Most changes at midnight, where the farm is.
  vi.setSystemTime(new Date(2027, 2, 5, 21));
  const first = await start();
  await logIn(first);
  for (let minutes = 0; minutes < 6 * 60; minutes += 5) {
    vi.setSystemTime(Date.now() + 300_000);
    world.farm.live();
    await vi.advanceTimersByTimeAsync(1);
  }
  const second = await start();
  await logIn(second);
  expect(records(first)).toEqual(records(second));
});

test('a farm server that goes away and comes back is live again within 6 seconds', async () => {
  const app = await start();
  await logIn(app);
  world.farm.disturbance.refuse = true;
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_OFFLINE');
  expect(new Set(machines(app))).toEqual(new Set(['OFFLINE']));

  const outcome = vi.fn();
  app.wsHandler.sendWithResponse({ cmd: 'GET_SETTINGS' }, (_reply, state) => void outcome(state));
  world.farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(machines(app)).toContain('ONLINE');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent('GET_SETTINGS')).toBe(1);
  expect(outcome.mock.calls).toEqual([['SUCCESS']]);

  world.farm.disturbance.refuse = true;
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(100);
  app.wsHandler.sendWithResponse({ cmd: 'GET_SETTINGS' }, (_reply, state) => void outcome(state));
  await vi.advanceTimersByTimeAsync(30_000);
  world.farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(sent('GET_SETTINGS')).toBe(1);
  expect(outcome.mock.calls).toEqual([['SUCCESS'], ['OFFLINE']]);
});

test('after an interruption machines are old, not offline, until the farm has listed them again', async () => {
  const app = await start();
  await logIn(app);
  expect(app.devicesService.getStatesAsOf()).toBeUndefined();
  const lost = Math.floor(Date.now() / 1000);
  world.farm.disturbance.drop.push('GET_DEVICES');
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(6000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(app.devicesService.getStatesAsOf()).toBe(lost);

  // The answer was lost: the app asks again.
  world.farm.disturbance.drop.length = 0;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(app.devicesService.getStatesAsOf()).toBeUndefined();
  expect(machines(app)).toContain('ONLINE');
  const asked = sent('GET_DEVICES');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent('GET_DEVICES')).toBe(asked);

  const closed = Math.floor(Date.now() / 1000);
  app.report('pause');
  await vi.advanceTimersByTimeAsync(3600_000);
  world.farm.disturbance.refuse = true;
  const next = await start({ store: app.store });
  expect(next.devicesService.getStatesAsOf()).toBe(closed);
  // Screens go on showing what the farm said last.
  const lastStates = next.devicesService.getFeedersAsArray().map(({ last_state }) => last_state);
  expect(lastStates).toContain('ONLINE');
  expect(machines(next)).not.toContain('ONLINE');
});

test('a lost network is noticed at once, and the server that is away has a name', async () => {
  const app = await start();
  await logIn(app);
  expect(app.wsHandler.getMissingServer()).toBeUndefined();
  world.farm.disturbance.refuse = true;
  app.report('offline');
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_OFFLINE');
  expect(app.wsHandler.getMissingServer()).toBe('NETWORK');
  app.report('online');
  expect(app.wsHandler.getMissingServer()).toBe('LOCAL');
  world.farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(2000);
  expect(app.wsHandler.getMissingServer()).toBeUndefined();
});

test('a farm server that was restarted, and knows no session any more, is too', async () => {
  const app = await start();
  await logIn(app);
  // Wherever in the app's own rhythm that happens.
  for (let pause = 0; pause < 3000; pause += 500) {
    world.farm.disturbance.refuse = true;
    world.farm.stop();
    await vi.advanceTimersByTimeAsync(60_000 + pause);
    world.farm = new Farm();
    await vi.advanceTimersByTimeAsync(6000);
    expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
    expect(machines(app)).toContain('ONLINE');
  }
});

test('a slow farm server is asked again and again, but loaded once', async () => {
  const app = await start();
  await logIn(app);
  world.farm.disturbance.delay = 8000;
  world.farm.hangUp();
  const before = [sent('RECONNECT'), sent('GET_DEVICES')] as const;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(sent('RECONNECT') - before[0]).toBeGreaterThan(1);
  expect(sent('GET_DEVICES') - before[1]).toBe(1);
});

test('a farm server that cannot be reached at start costs neither the login nor the farm', async () => {
  const first = await start();
  await logIn(first);
  await vi.advanceTimersByTimeAsync(5000);
  world.farm.disturbance.refuse = true;
  const second = await start({ store: first.store });
  await vi.advanceTimersByTimeAsync(120_000);
  expect(second.login.getUserLoggedIn()).toBe(true);
  expect(Object.keys(second.dataHandler.getCalvesListIso()).length).toBeGreaterThan(50);

  world.farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
});

test('logging out forgets the farm, and no late answer brings the user back', async () => {
  const app = await start();
  await logIn(app);
  world.farm.hangUp();
  world.farm.disturbance.delay = 2000;
  // Until the app has sent RECONNECT, whose answer is on its way when the user logs out.
  await vi.waitUntil(() => sent('RECONNECT') > 0, { interval: 100, timeout: 10_000 });
  const [request] = world.farm.heard().filter((message) => message['cmd'] === 'RECONNECT');
  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(3000);
  app.wsHandler.receiveWebsocketMessage(
    JSON.stringify({ cmd: 'RECONNECT', token: request?.['token'], message: 'SUCCESS' }),
  );
  await vi.advanceTimersByTimeAsync(10_000);
  expect(app.login.getUserLoggedIn()).toBe(false);
  expect([...app.store.texts.keys()]).toEqual(['APP_IS_DEMO']);
  expect(Object.keys(app.dataHandler.getCalvesListIso())).toHaveLength(0);
  expect(app.config.getActivePage()).toBe('/app-login-dialog');

  world.farm.disturbance.delay = 0;
  expect(await logIn(app, 'helper')).toBe('SUCCESS');
  expect(app.login.getUserName()).toBe('helper');
  expect(machines(app)).toContain('ONLINE');
});

test.each<Environment>(['VELMORA.LOCAL', 'VELMORA.NET'])(
  'a storage that hangs keeps nobody from the login page of %s',
  async (environment) => {
    const app = await start({ environment });
    await logIn(app);
    const hang = () => new Promise<never>(() => undefined);
    Object.assign(app.store, { get: hang, set: hang, change: hang, remove: hang, keys: hang });
    app.login.sendLogout();
    await vi.advanceTimersByTimeAsync(5000);
    expect(app.config.getActivePage()).toBe('/app-login-dialog');
    expect(await logIn(app)).toBe('SUCCESS');
  },
);

test('what is under way at a logout reaches neither the emptied stores nor the next farm', async () => {
  const app = await start();
  await logIn(app);
  const { keys } = app.store;
  // A database that takes its time, while the farm goes on talking.
  app.store.keys = () => new Promise((resolve) => setTimeout(() => resolve(keys()), 500));
  world.farm.disturbance.delay = 100;
  app.wsHandler.requestFarmData();
  app.wsHandler.sendPackets({ cmd: 'SAVE_IMAGE', data: 'x'.repeat(5000) }, 100, () => undefined);
  await app.wsHandler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  await vi.advanceTimersByTimeAsync(500);
  const before = [sent('SAVE_IMAGE'), sent('SET_HEALTHSCORE')];
  expect(before).toEqual([expect.toSatisfy((count) => count > 0), 1]);

  app.wsHandler.requestFarmData();
  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(600_000);
  expect([...app.store.texts.keys()]).toEqual(['APP_IS_DEMO']);
  expect(Object.keys(app.dataHandler.getCalvesListIso())).toHaveLength(0);
  expect(machines(app)).toHaveLength(0);

  expect(await logIn(app, 'helper')).toBe('SUCCESS');
  await vi.advanceTimersByTimeAsync(60_000);
  expect([sent('SAVE_IMAGE'), sent('SET_HEALTHSCORE')]).toEqual(before);
});

test('an answer that comes late or again lets nobody in, and nobody out', async () => {
  const app = await start();
  await logIn(app);
  const token = world.farm.heard().find(({ cmd }) => cmd === 'LOGIN')?.['token'];
  const repeat = (message: string) => {
    const data = { login_token: 'old', user_name: 'farmer' };
    app.wsHandler.receiveWebsocketMessage(JSON.stringify({ cmd: 'LOGIN', token, message, data }));
  };
  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(3000);
  repeat('SUCCESS');
  expect(app.login.getUserLoggedIn()).toBe(false);
  await logIn(app, 'helper');
  repeat('SUCCESS');
  repeat('DENIED');
  await vi.advanceTimersByTimeAsync(3000);
  expect(app.login.getUserName()).toBe('helper');
});

test('when the farm server is lost during the login, the cloud takes the next one at once', async () => {
  const app = await start({ environment: 'VELMORA.APP' });
  app.wsHandler.setVelmoraConnectionType('LOCAL');
  world.farm.hangUp('local');
  await vi.advanceTimersByTimeAsync(100);
  app.wsHandler.setVelmoraConnectionType('CLOUD');
  expect(await logIn(app)).toBe('SUCCESS');
});

test('a newer version is told once, not after every interruption', async () => {
  const app = await start({ app_version: '1.5.1' });
  await logIn(app);
  for (let i = 0; i < 5; i++) {
    world.farm.hangUp();
    await vi.advanceTimersByTimeAsync(6000);
  }
  expect(app.login.hasNewerVersion()).toBe('1.5.17');
  expect(app.config.open_modals()).toMatchObject([{ type: 'update_browser' }]);
});

test.each([
  ['redirect_page=app-calf&redirect_param=%7B%22calf%22%3A7%7D', '/app-calf?calf=7'],
  ['redirect_page=app-calf&redirect_param=calf', '/app-home'],
  ['redirect_page=https%3A%2F%2Felsewhere', '/app-home'],
])('the address with %s opens %s, once', async (query, page) => {
  const first = await start();
  await logIn(first);
  const app = await start({ store: first.store, address: `/app-home?${query}` });
  expect(app.config.getActivePage().replace(`?${query}`, '')).toBe(page);

  await app.config.navigate('app-settings');
  await vi.advanceTimersByTimeAsync(6000);
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(6000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(app.config.getActivePage()).toBe('/app-settings');
  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.config.getActivePage()).toBe('/app-login-dialog');
});

test('another farm leaves nothing of the last one, in the store or in the storage', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  expect(await logIn(app, 'technician')).toBe('SUCCESS');
  // What the farm choice does with an agreed change.
  const turnTo = async (farm_id: number) => {
    app.wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: farm_id }, () => {
      app.login.clearFarm();
      void app.config.setTechnicianFarm({ farm_id, farm_name: '' });
      app.dataHandler.sendMessageCallback('SELECT_FARM');
    });
    await vi.advanceTimersByTimeAsync(5000);
    return new Set([
      ...app.devicesService.getFeedersAsArray().map(({ feeder_mac }) => feeder_mac),
      ...Object.keys(app.dataHandler.getCalvesListIso()),
    ]);
  };
  const first = await turnTo(1);
  const second = await turnTo(2);
  expect(second.size).toBeGreaterThan(50);
  expect([...second].filter((name) => first.has(name))).toEqual([]);
  const stored = [...app.store.texts.values()].join();
  expect([...first].filter((name) => stored.includes(name))).toEqual([]);
  expect([...second].filter((name) => !stored.includes(name))).toEqual([]);
});

/** A technician in the cloud, on farm 1. */
async function technician() {
  const app = await start({ environment: 'VELMORA.NET' });
  await logIn(app, 'technician');
  const choose = (farm_id: number, timeout?: number) =>
    app.wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: farm_id }, () => undefined, timeout);
  choose(1);
  await vi.advanceTimersByTimeAsync(5000);
  const farm = () => ({
    name: app.config.getSelectedTechnicianFarmName(),
    machines: app.devicesService.getVelmoraDevices().map(({ device_mac }) => device_mac),
    calves: Object.keys(app.dataHandler.getCalvesListIso()).sort(),
  });
  return { app, choose, farm };
}

test.each([
  ['given up by the user', (app: App, token: string) => app.wsHandler.clearResponseQueue(token)],
  ['answered too late', () => undefined],
])('a farm whose choice was %s never comes under the name of the one on screen', async (_, act) => {
  const { app, choose, farm } = await technician();
  const before = farm();
  expect(before.machines.length && before.calves.length).toBeGreaterThan(0);
  world.farm.disturbance.mishaps = [{ cmd: 'SELECT_FARM', nth: 1, delay: 25_000 }];
  const token = choose(2, 20_000);
  await vi.advanceTimersByTimeAsync(1000);
  act(app, token);
  await vi.advanceTimersByTimeAsync(24_000);
  // The other farm has much to tell while the server is there.
  world.farm.advance(3600);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(farm()).toEqual(before);
  const choices = world.farm.heard().filter(({ cmd }) => cmd === 'SELECT_FARM');
  expect(choices.map(({ data }) => data)).toEqual([1, 2, 1]);
  // And the farm on screen goes on.
  const time = () => app.dataHandler.getLastListTimestamp() ?? 0;
  const last = time();
  world.farm.advance(3600);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(time()).toBeGreaterThan(last);
});

test('who chooses another farm while the first answer is late gets the last one chosen', async () => {
  const { choose, farm, app } = await technician();
  world.farm.disturbance.mishaps = [
    { cmd: 'SELECT_FARM', nth: 1, delay: 3000 },
    { cmd: 'SELECT_FARM', nth: 2, delay: 3000 },
  ];
  app.wsHandler.clearResponseQueue(choose(2));
  await vi.advanceTimersByTimeAsync(1000);
  choose(3);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(farm().name).toBe('Talblick');
  expect(app.dataHandler.getFarmId()).toBe(3);
  expect(sent('SELECT_FARM')).toBe(3);
});

test('a first choice that got lost leaves a technician without a farm, and nothing old', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  await logIn(app, 'technician');
  world.farm.disturbance.mishaps = [{ cmd: 'SELECT_FARM', drop: true }];
  app.wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: 2 }, () => undefined);
  await vi.advanceTimersByTimeAsync(1000);
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(app.devicesService.getStatesAsOf()).toBeUndefined();
});

test('what the old farm had on its way does not reach the new one', async () => {
  const { app, choose, farm } = await technician();
  const old = farm();
  const feeder = app.devicesService.getFeedersAsArray()[0];
  const late = [
    { cmd: 'GET_DEVICES', data: { farm_id: 1, devices: app.devicesService.getDevices() } },
    {
      event_type: 'EVENT_LIST',
      ...{ velmora: feeder?.velmora, api: feeder?.api, feeder: feeder?.feeder },
      data: { calves: { 4711: { active: 1 } } },
    },
  ].map((message) => JSON.stringify(message));
  const arrive = () => late.forEach((text) => app.wsHandler.receiveWebsocketMessage(text));
  // At a start nothing is dropped.
  arrive();
  expect(farm().calves).toContain('4711');

  world.farm.disturbance.mishaps = [{ cmd: 'GET_DEVICES', delay: 2000 }];
  choose(2);
  await vi.advanceTimersByTimeAsync(1000);
  arrive();
  expect(farm()).toEqual({ name: 'Lindenhof', machines: [], calves: [] });
  await vi.advanceTimersByTimeAsync(5000);
  arrive();
  const { machines, calves } = farm();
  expect(machines.length && calves.length).toBeGreaterThan(0);
  expect(
    [...machines, ...calves].filter((name) =>
      [...old.machines, ...old.calves, '4711'].includes(name),
    ),
  ).toEqual([]);
});

test('a slow login after a reload costs neither the login nor the farm', async () => {
  const first = await start();
  await logIn(first);
  await vi.advanceTimersByTimeAsync(5000);
  first.config.stop();
  world.farm.disturbance.mishaps = [{ cmd: 'LOGIN', delay: 4000 }];
  const logins = sent('LOGIN');
  const next = await start({ store: copyOf(first.store) });
  await vi.advanceTimersByTimeAsync(30_000);
  expect(next.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(Object.keys(next.dataHandler.getCalvesListIso()).length).toBeGreaterThan(50);
  expect(sent('LOGIN') - logins).toBe(2);
});

test('a reload is live at once, and a short interruption when the server is there again', async () => {
  const first = await start();
  await logIn(first);
  await vi.advanceTimersByTimeAsync(5000);
  const next = await start({ store: copyOf(first.store) });
  expect(next.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(machines(next)).toContain('ONLINE');
  const outcome = vi.fn();
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(1);
  next.wsHandler.sendWithResponse({ cmd: 'GET_SETTINGS' }, (_, state) => void outcome(state));
  await vi.advanceTimersByTimeAsync(2100);
  expect(next.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(outcome).toHaveBeenCalledWith('SUCCESS');
});

test('only the answer to a login lets anybody in', async () => {
  const app = await start();
  const token = app.wsHandler.sendWithResponse({ cmd: 'GET_LANGUAGES' }, () => undefined);
  const data = { login_token: 'stranger', session_token: 's', user_name: 'stranger' };
  for (const cmd of ['LOGIN', 'LOGIN_TECHNICIAN', 'RECONNECT']) {
    app.wsHandler.receiveWebsocketMessage(JSON.stringify({ cmd, token, message: 'SUCCESS', data }));
    expect(app.login.getUserLoggedIn()).toBe(false);
  }
});

test('a login that was given up leaves the app, and the server, without a user', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  world.farm.disturbance.mishaps = [{ cmd: 'LOGIN', delay: 5000 }];
  const message = { cmd: 'LOGIN', farm_name: 'Sonnenhof', user_name: 'farmer', password: 'farmer' };
  const token = app.wsHandler.sendWithResponse({ ...message, version: '1.5.17' }, () => undefined);
  await vi.advanceTimersByTimeAsync(1000);
  app.wsHandler.clearResponseQueue(token);
  await vi.advanceTimersByTimeAsync(6000);
  world.farm.advance(3600);
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.login.getUserLoggedIn()).toBe(false);
  expect(machines(app)).toHaveLength(0);
  expect(sent('LOGOUT')).toBe(1);
});

test('a connection lost during the login is told at once', async () => {
  const app = await start();
  world.farm.disturbance.drop = ['LOGIN'];
  const word = logIn(app, 'farmer', 'farmer', 2000);
  await vi.advanceTimersByTimeAsync(500);
  world.farm.hangUp();
  expect(await word).toBe('OFFLINE');
});

test('the question for the privacy terms stays open until it is answered', async () => {
  const questions = ({ config }: App) =>
    config.open_modals().filter(({ type }) => type === 'privacy_dialog');
  const first = await start();
  await logIn(first, 'newcomer');
  expect(questions(first)).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(5000);

  const second = await start({ store: copyOf(first.store) });
  await vi.advanceTimersByTimeAsync(5000);
  expect(questions(second)).toHaveLength(1);
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(5000);
  const [question] = questions(second);
  expect(questions(second)).toEqual([question]);
  if (question) second.config.closeModal({ text_dialog: true }, question);
  await vi.advanceTimersByTimeAsync(5000);

  const third = await start({ store: copyOf(second.store) });
  await vi.advanceTimersByTimeAsync(5000);
  expect(third.login.getUserName()).toBe('newcomer');
  expect(questions(third)).toEqual([]);
});

test('only the cloud is asked for a new password', async () => {
  const app = await start({ environment: 'VELMORA.APP' });
  const words: unknown[] = [];
  const request = { cmd: 'PASSWORD_RECOVERY', farm: 'Lindenhof', username: 'farmer' };
  app.wsHandler.sendWithResponse(request, (reply) => words.push(reply?.message));
  await vi.advanceTimersByTimeAsync(1000);
  expect([sent('PASSWORD_RECOVERY'), words]).toEqual([1, ['SUCCESS']]);
});

test('texts that cannot be fetched leave those that are there, and are fetched later', async () => {
  const app = await start();
  await app.dataHandler.loadTranslations('en');
  app.shipped['./assets/label/de.json'] = undefined;
  await logIn(app, 'apprentice');
  expect(app.converters.getLabel('ok')).toBe('Ok');
  app.shipped['./assets/label/de.json'] = { ok: 'Gut' };
  await vi.advanceTimersByTimeAsync(10_000);
  expect(app.converters.getLabel('ok')).toBe('Gut');
});

test('a wrong password leaves the user at the login, where the right one works', async () => {
  const app = await start();
  expect(await logIn(app, 'farmer', 'wrong')).toBe('DENIED');
  expect(app.login.getUserLoggedIn()).toBe(false);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await logIn(app)).toBe('SUCCESS');
});

test.each<[Environment, 'CLOUD' | 'LOCAL', Environment]>([
  ['VELMORA.APP', 'CLOUD', 'VELMORA.APP'],
  ['VELMORA.APP', 'LOCAL', 'VELMORA.APP.LOCAL'],
  ['VELMORA.NET', 'CLOUD', 'VELMORA.NET'],
])('%s logs in by %s and comes back the same way', async (environment, type, resumed) => {
  const first = await start({ environment });
  first.wsHandler.setVelmoraConnectionType(type);
  expect(await logIn(first)).toBe('SUCCESS');
  expect(first.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');

  const second = await start({ environment, store: first.store });
  await vi.advanceTimersByTimeAsync(6000);
  expect(second.config.getEnvironment()).toBe(resumed);
  expect(second.wsHandler.getVelmoraConnectionType()).toBe(type);
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
});

test('a demo is not resumed, and the real farm never hears of it', async () => {
  const environment = 'VELMORA.NET';
  const app = await start({ environment });
  const started = app.wsHandler.initDemo('kavu');
  await vi.advanceTimersByTimeAsync(100);
  expect(await started).toBe(true);
  app.storage.saveData('APP_IS_DEMO', 'YES');
  expect(await logIn(app)).toBe('SUCCESS');
  expect(machines(app)).toContain('ONLINE');
  await vi.advanceTimersByTimeAsync(10_000);

  const next = await start({ environment, store: app.store });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(next.login.getUserLoggedIn()).toBe(false);
  expect(sent('LOGIN')).toBe(0);
  const left = ['APP_IS_DEMO', 'DEMO_DATA', 'DEMO_DATA_TIMESTAMP'];
  expect([...next.store.texts.keys()].sort()).toEqual(left);
});

test('on mobile data that the farm forbids, a start shows the last farm and loads nothing', async () => {
  for (const { settings } of world.farm.accounts.users) settings['mobile_usage'] = false;
  const phone = { environment: 'VELMORA.APP', kind: 'ios' } as const;
  const first = await start(phone);
  first.wsHandler.setVelmoraConnectionType('CLOUD');
  await logIn(first);
  await vi.advanceTimersByTimeAsync(5000);
  const loaded = sent('GET_DEVICES');
  const second = await start({ ...phone, connectionType: '4g', store: first.store });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_OFFLINE');
  expect(machines(second)).not.toHaveLength(0);
  expect(sent('GET_DEVICES')).toBe(loaded);
});

test('a service login by address leaves nothing in the address and in the storage of the farmer', async () => {
  const farmers = await start({ environment: 'VELMORA.NET' });
  await logIn(farmers);
  await vi.advanceTimersByTimeAsync(5000);
  const stored = [...farmers.store.texts.keys()];
  const visit = async (token: string) => {
    const address = `/app-home?service_connection_token=${token}`;
    const app = await start({ environment: 'VELMORA.NET', store: farmers.store, address });
    await vi.advanceTimersByTimeAsync(5000);
    return [app.login.getUserName(), app.config.getActivePage()];
  };
  expect(await visit('service')).toEqual(['service', '/app-home']);
  expect(await visit('service')).toEqual(['service', '/app-home']);
  // Neither an expired link nor one that is made to, harms the farmer's.
  expect(await visit('expired')).toEqual(['', '/app-login-dialog']);
  expect(await visit('U')).toEqual(['', '/app-login-dialog']);

  const next = await start({ environment: 'VELMORA.NET', store: farmers.store });
  expect(next.login.getUserName()).toBe('farmer');
  expect([...farmers.store.texts.keys()]).toEqual(stored);
});

test('a service window keeps its login when it is loaded again, until its user logs out', async () => {
  const environment = 'VELMORA.NET';
  const { store } = await start({ environment });
  const address = '/app-home?service_connection_token=service';
  const first = await start({ environment, store, address });
  await vi.advanceTimersByTimeAsync(5000);
  const { session } = first;
  const named = [...session.keys()].filter((key) => key.includes('USER_LOGIN'));
  expect(named).toEqual([expect.not.stringContaining('service')]);

  world.farm.disturbance.silent = true;
  const again = await start({ environment, store, session });
  expect(again.login.getUserName()).toBe('service');
  world.farm.disturbance.silent = false;
  await vi.advanceTimersByTimeAsync(5000);
  again.login.sendLogout();
  await vi.advanceTimersByTimeAsync(5000);
  expect((await start({ environment, store, session })).login.getUserName()).toBe('');
  expect(JSON.stringify([...session])).not.toContain('service');
});
