/** The whole app without its screens, against the simulated farm. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Farm } from '../../farm/farm';
import type { Environment } from './platform/build-settings';
import { readBuildSettings } from './platform/build-settings';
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
}

async function start({ environment = 'VELMORA.LOCAL', store, address }: Start = {}) {
  const shipped = {
    './assets/label/en.json': { ok: 'Ok' },
    './assets/label/languages.json': ['de', 'en'],
  };
  const platform = testPlatform({ farm, store, shipped });
  const services = buildServices(
    platform,
    readBuildSettings({ environment }),
    new TestRouter(address),
  );
  running.push(services);
  services.config.start();
  await vi.advanceTimersByTimeAsync(500);
  return { ...services, store: platform.store };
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

test('a service login by address has a storage of its own and leaves no token in the address', async () => {
  const farmers = await start({ environment: 'VELMORA.NET' });
  await logIn(farmers);
  const address = '/?service_connection_token=service';
  const visit = await start({ environment: 'VELMORA.NET', store: farmers.store, address });
  await vi.advanceTimersByTimeAsync(3000);
  expect(visit.login.getUserName()).toBe('service');
  expect(visit.config.getActivePage()).toBe('/app-home');

  const next = await start({ environment: 'VELMORA.NET', store: farmers.store });
  expect(next.login.getUserName()).toBe('farmer');
});
