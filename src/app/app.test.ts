/** The whole app without its screens, against the simulated farm. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Farm } from '../../farm/farm';
import type { Environment } from './platform/build-settings';
import { readBuildSettings } from './platform/build-settings';
import type { PlatformKind } from './platform/platform';
import type { Services } from './services';
import { buildServices } from './services';
import { type MemoryStore, testPlatform } from './testing/test-platform';
import { TestRouter } from './testing/test-router';

let farm: Farm;
const running: Services[] = [];

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-03-05T07:00:00Z') });
  farm = new Farm();
});

afterEach(() => {
  farm.stop();
  running.splice(0).forEach(({ config }) => config.stop());
  vi.useRealTimers();
});

interface Start {
  environment?: Environment;
  store?: MemoryStore;
  address?: string;
  app_version?: string;
  kind?: PlatformKind;
  connectionType?: string;
}

async function start(options: Start = {}) {
  const { environment = 'VELMORA.LOCAL', address, app_version, ...device } = options;
  const shipped = {
    './assets/label/en.json': { ok: 'Ok' },
    './assets/label/languages.json': ['de', 'en'],
  };
  const platform = testPlatform({
    get farm() {
      return farm;
    },
    shipped,
    ...device,
  });
  const services = buildServices(
    platform,
    readBuildSettings({ environment, app_version }),
    new TestRouter(address),
  );
  running.push(services);
  services.config.start();
  await vi.advanceTimersByTimeAsync(500);
  return { ...services, store: platform.store, report: (event: string) => platform.report(event) };
}
type App = Awaited<ReturnType<typeof start>>;

async function logIn({ wsHandler }: App, user_name = 'farmer', password = user_name) {
  const farm_name = wsHandler.getVelmoraConnectionType() === 'CLOUD' ? 'Sonnenhof' : 'local';
  const message = { cmd: 'LOGIN', farm_name, user_name, password, version: '1.5.17' };
  const replied = vi.fn();
  wsHandler.sendWithResponse(message, (reply, state) => void replied(reply?.message ?? state));
  await vi.advanceTimersByTimeAsync(1000);
  return replied.mock.lastCall?.[0] as string;
}

const machines = ({ devicesService }: App) =>
  devicesService.getFeedersAsArray().map(({ state }) => state);
const sent = (cmd: string) => farm.heard().filter((message) => message['cmd'] === cmd).length;

test('a login brings the farm, and the next start shows it before the server has answered', async () => {
  const first = await start();
  expect(await logIn(first)).toBe('SUCCESS');
  const calves = Object.keys(first.dataHandler.getCalvesListIso()).length;
  expect(calves).toBeGreaterThan(50);
  expect(machines(first)).toContain('ONLINE');
  await vi.advanceTimersByTimeAsync(5000);

  farm.disturbance.silent = true;
  const second = await start({ store: first.store, address: '/app-home' });
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
  expect(Object.keys(second.dataHandler.getCalvesListIso())).toHaveLength(calves);
  expect(second.config.getActivePage()).toBe('/app-home');
  expect(new Set(machines(second))).toEqual(new Set(['OFFLINE']));

  farm.disturbance.silent = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(machines(second)).toContain('ONLINE');
});

test('after a day of events the app knows of each calf what a new login would tell', async () => {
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
  const first = await start();
  await logIn(first);
  for (let minutes = 0; minutes < 25 * 60; minutes += 5) {
    vi.setSystemTime(Date.now() + 300_000);
    farm.live();
    await vi.advanceTimersByTimeAsync(1);
  }
  const second = await start();
  await logIn(second);
  expect(records(first)).toEqual(records(second));
});

test('a farm server that goes away and comes back is live again within 6 seconds', async () => {
  const app = await start();
  await logIn(app);
  farm.disturbance.refuse = true;
  farm.hangUp();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_OFFLINE');
  expect(new Set(machines(app))).toEqual(new Set(['OFFLINE']));

  const outcome = vi.fn();
  app.wsHandler.sendWithResponse({ cmd: 'GET_SETTINGS' }, (_reply, state) => void outcome(state));
  farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(machines(app)).toContain('ONLINE');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent('GET_SETTINGS')).toBe(1);
  expect(outcome.mock.calls).toEqual([['SUCCESS']]);

  farm.disturbance.refuse = true;
  farm.hangUp();
  await vi.advanceTimersByTimeAsync(100);
  app.wsHandler.sendWithResponse({ cmd: 'GET_SETTINGS' }, (_reply, state) => void outcome(state));
  await vi.advanceTimersByTimeAsync(30_000);
  farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(sent('GET_SETTINGS')).toBe(1);
  expect(outcome.mock.calls).toEqual([['SUCCESS'], ['OFFLINE']]);
});

test('after an interruption machines are old, not offline, until the farm has listed them again', async () => {
  const app = await start();
  await logIn(app);
  expect(app.devicesService.getStatesAsOf()).toBeUndefined();
  const lost = Math.floor(Date.now() / 1000);
  farm.disturbance.drop.push('GET_DEVICES');
  farm.hangUp();
  await vi.advanceTimersByTimeAsync(6000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(app.devicesService.getStatesAsOf()).toBe(lost);

  // The answer was lost: the app asks again.
  farm.disturbance.drop.length = 0;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(app.devicesService.getStatesAsOf()).toBeUndefined();
  expect(machines(app)).toContain('ONLINE');
  const asked = sent('GET_DEVICES');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent('GET_DEVICES')).toBe(asked);

  const closed = Math.floor(Date.now() / 1000);
  app.report('pause');
  await vi.advanceTimersByTimeAsync(3600_000);
  farm.disturbance.refuse = true;
  const next = await start({ store: app.store });
  expect(next.devicesService.getStatesAsOf()).toBe(closed);
});

test('a lost network is noticed at once, and the server that is away has a name', async () => {
  const app = await start();
  await logIn(app);
  expect(app.wsHandler.getMissingServer()).toBeUndefined();
  farm.disturbance.refuse = true;
  app.report('offline');
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_OFFLINE');
  expect(app.wsHandler.getMissingServer()).toBe('NETWORK');
  app.report('online');
  expect(app.wsHandler.getMissingServer()).toBe('LOCAL');
  farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(2000);
  expect(app.wsHandler.getMissingServer()).toBeUndefined();
});

test('a farm server that was restarted, and knows no session any more, is too', async () => {
  const app = await start();
  await logIn(app);
  // Wherever in the app's own rhythm that happens.
  for (let pause = 0; pause < 3000; pause += 500) {
    farm.disturbance.refuse = true;
    farm.stop();
    await vi.advanceTimersByTimeAsync(60_000 + pause);
    farm = new Farm();
    await vi.advanceTimersByTimeAsync(6000);
    expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
    expect(machines(app)).toContain('ONLINE');
  }
});

test('a slow farm server is asked again and again, but loaded once', async () => {
  const app = await start();
  await logIn(app);
  farm.disturbance.delay = 8000;
  farm.hangUp();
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
  farm.disturbance.refuse = true;
  const second = await start({ store: first.store });
  await vi.advanceTimersByTimeAsync(120_000);
  expect(second.login.getUserLoggedIn()).toBe(true);
  expect(Object.keys(second.dataHandler.getCalvesListIso()).length).toBeGreaterThan(50);

  farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
});

test('logging out forgets the farm, and no late answer brings the user back', async () => {
  const app = await start();
  await logIn(app);
  farm.hangUp();
  farm.disturbance.delay = 2000;
  // Until the app has sent RECONNECT, whose answer is on its way when the user logs out.
  await vi.waitUntil(() => sent('RECONNECT') > 0, { interval: 100, timeout: 10_000 });
  const [request] = farm.heard().filter((message) => message['cmd'] === 'RECONNECT');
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

  farm.disturbance.delay = 0;
  expect(await logIn(app, 'helper')).toBe('SUCCESS');
  expect(app.login.getUserName()).toBe('helper');
  expect(machines(app)).toContain('ONLINE');
});

test('what is under way at a logout reaches neither the emptied stores nor the next farm', async () => {
  const app = await start();
  await logIn(app);
  const { keys } = app.store;
  // A database that takes its time, while the farm goes on talking.
  app.store.keys = () => new Promise((resolve) => setTimeout(() => resolve(keys()), 500));
  farm.disturbance.delay = 100;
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
  const token = farm.heard().find(({ cmd }) => cmd === 'LOGIN')?.['token'];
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
  farm.hangUp('local');
  await vi.advanceTimersByTimeAsync(100);
  app.wsHandler.setVelmoraConnectionType('CLOUD');
  expect(await logIn(app)).toBe('SUCCESS');
});

test('a newer version is told once, not after every interruption', async () => {
  const app = await start({ app_version: '1.5.1' });
  await logIn(app);
  for (let i = 0; i < 5; i++) {
    farm.hangUp();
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
  farm.hangUp();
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
  for (const { settings } of farm.accounts.users) settings['mobile_usage'] = false;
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

test('a service login by address has a storage of its own and leaves no token in the address', async () => {
  const farmers = await start({ environment: 'VELMORA.NET' });
  await logIn(farmers);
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
});
