/** Several windows of one browser: they share the login and what was not sent, and nothing else. */
import { expect, test, vi } from 'vitest';
import { Farm } from '../../farm/farm';
import { keptWith } from './core/storage/kept-for-user';
import type { OfflineBuffer } from './core/transport/protocol';
import { type App, copyOf, World } from './testing/world';

const world = new World();
const { start, logIn } = world;
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000);

const users = (...apps: App[]) => apps.map(({ login }) => login.getUserName());
const states = (...apps: App[]) => apps.map(({ login }) => login.getOnlineState());

/** The farm server is switched off, and on again a minute later: it knows no sessions any more. */
async function restartServer() {
  world.farm.disturbance.refuse = true;
  world.farm.stop();
  await seconds(60);
  world.farm = new Farm();
  await seconds(10);
}

/** The calves of which the farm has got a health check, in the order received. */
const checked = () =>
  world.farm
    .heard()
    .filter(({ cmd }) => cmd === 'SET_HEALTHSCORE')
    .map(({ CALF_iso }) => CALF_iso);
const check = (app: App, CALF_iso: string) =>
  app.wsHandler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE', CALF_iso });

test('who logs out in one window is logged out in all, and the next user is in all of them', async () => {
  const first = await start();
  await logIn(first);
  const second = await start({ store: first.store });
  await seconds(5);
  expect(states(first, second)).toEqual(['LOGGED_IN_ONLINE', 'LOGGED_IN_ONLINE']);

  first.login.sendLogout();
  await seconds(0.5);
  expect(users(second)).toEqual(['']);
  expect(second.config.getActivePage()).toBe('/app-login-dialog');
  await seconds(60);
  expect([...first.store.texts.keys()]).toEqual(['APP_IS_DEMO']);

  expect(await logIn(first, 'helper')).toBe('SUCCESS');
  await seconds(5);
  expect(users(first, second)).toEqual(['helper', 'helper']);
  await restartServer();
  expect(users(first, second)).toEqual(['helper', 'helper']);
  expect(states(first, second)).toEqual(['LOGGED_IN_ONLINE', 'LOGGED_IN_ONLINE']);
  expect(users(await start({ store: first.store }))).toEqual(['helper']);
});

test('a logout reaches also a window that still fetches the texts of the user it follows', async () => {
  const first = await start();
  await logIn(first);
  await seconds(5);
  first.login.sendLogout();
  await seconds(1);
  const second = await start({ store: first.store });
  const slowly = () => new Promise((resolve) => setTimeout(() => resolve({}), 1500));
  Object.defineProperty(second.shipped, './assets/label/en.json', { get: slowly });
  await logIn(first, 'farmer', 'farmer', 500);
  expect(users(second)).toEqual(['farmer']);
  first.login.sendLogout();
  await seconds(5);
  expect(states(second)).toEqual(['LOGGED_OUT_ONLINE']);
  expect(second.config.getActivePage()).toBe('/app-login-dialog');
  expect(second.devicesService.getFeedersAsArray()).toEqual([]);
});

test('a logout reaches the other windows however slow their storage is', async () => {
  const first = await start();
  await logIn(first);
  const second = await start({ store: first.store });
  await seconds(5);
  const { get, remove } = first.store;
  const late = <T>(answer: () => T) =>
    new Promise<Awaited<T>>((resolve) => setTimeout(() => resolve(answer() as Awaited<T>), 1500));
  first.store.remove = (keys) => late(() => remove(keys));
  first.store.get = (key) => late(() => get(key));
  first.login.sendLogout();
  await seconds(10);
  expect(users(first, second)).toEqual(['', '']);
});

async function loseConnections() {
  world.farm.hangUp();
  await seconds(10);
}

test.each([
  ['logs in again', restartServer],
  ['resumes its session', loseConnections],
])('a window that slept through it all finds out before it %s', async (_, interrupt) => {
  const first = await start();
  await logIn(first);
  const asleep = await start({ store: first.store, isDeaf: true });
  await seconds(5);
  first.login.sendLogout();
  await seconds(5);
  await logIn(first, 'helper');
  await interrupt();
  expect(users(first, asleep)).toEqual(['helper', 'helper']);
});

test('a window that has followed a login from the login page notices when its server is away', async () => {
  const first = await start();
  const second = await start({ store: first.store });
  // As the page does: whoever logs in there chooses a server.
  second.wsHandler.setVelmoraConnectionType('NONE');
  await logIn(first);
  await seconds(5);
  expect(states(first, second)).toEqual(['LOGGED_IN_ONLINE', 'LOGGED_IN_ONLINE']);
  world.farm.disturbance.refuse = true;
  world.farm.hangUp();
  await seconds(5);
  expect(states(first, second)).toEqual(['LOGGED_IN_OFFLINE', 'LOGGED_IN_OFFLINE']);
});

test('two windows that log in again at the same time let each other stay', async () => {
  const first = await start();
  await logIn(first);
  const windows = [first, await start({ store: first.store }), await start({ store: first.store })];
  await seconds(5);
  for (let i = 0; i < 5; i++) {
    await restartServer();
    // One of them is always slower than the others.
    world.farm.disturbance.mishaps = [{ cmd: 'LOGIN', nth: 2, delay: 700 }];
    world.farm.hangUp();
    await seconds(10);
    expect(new Set(states(...windows))).toEqual(new Set(['LOGGED_IN_ONLINE']));
  }
});

test('health checks of two windows wait together, and none is lost or sent for ever', async () => {
  const first = await start();
  await logIn(first);
  const second = await start({ store: first.store });
  await seconds(5);
  world.farm.disturbance.refuse = true;
  world.farm.hangUp();
  await seconds(1);
  await Promise.all([check(first, 'a'), check(second, 'b'), check(first, 'c'), check(second, 'd')]);
  expect(first.wsHandler.getOfflineMessagesInQueue()).toBe(true);

  // Both windows are closed; a new one finds all checks.
  const store = copyOf(first.store);
  const { buffer } = JSON.parse(store.texts.get('OFFLINE_MESSAGE') ?? '{}') as OfflineBuffer;
  const waiting = Object.values(buffer).map(({ CALF_iso }) => CALF_iso);
  expect(waiting.sort()).toEqual(['a', 'b', 'c', 'd']);
  const next = await start({ store });
  world.farm.disturbance.drop = ['SET_HEALTHSCORE'];
  world.farm.disturbance.refuse = false;
  await seconds(5);
  world.farm.disturbance.drop = [];
  await seconds(60);
  expect(new Set(checked())).toEqual(new Set(['a', 'b', 'c', 'd']));
  expect(next.wsHandler.getOfflineMessagesInQueue()).toBe(false);
  expect(first.wsHandler.getOfflineMessagesInQueue()).toBe(false);
  const before = checked().length;
  await seconds(120);
  expect(checked()).toHaveLength(before);
});

test('a check made without a connection is sent as soon as there is one', async () => {
  const app = await start();
  await logIn(app);
  await seconds(5);
  world.farm.disturbance.refuse = true;
  world.farm.hangUp();
  await seconds(20);
  await check(app, 'a');
  world.farm.disturbance.refuse = false;
  await seconds(2.5);
  expect(checked()).toEqual(['a']);
});

test('checks outlive a login that the server refuses, and wait for the same user', async () => {
  const app = await start();
  await logIn(app);
  await seconds(5);
  world.farm.disturbance.drop = ['SET_HEALTHSCORE', 'RECONNECT'];
  await check(app, 'a');
  world.farm.stop();
  world.farm = new Farm();
  world.farm.disturbance.mishaps = [{ cmd: 'LOGIN', nth: 1, refuse: { message: 'ERROR' } }];
  await seconds(10);
  expect(app.login.getUserLoggedIn()).toBe(false);

  await logIn(app, 'helper');
  await seconds(30);
  expect(app.wsHandler.getOfflineMessagesInQueue()).toBe(false);
  app.login.sendLogout();
  await seconds(3);
  expect(checked()).toEqual([]);

  // Another day, when no window is left that remembers them.
  const next = await start({ store: copyOf(app.store) });
  await logIn(next);
  await seconds(1);
  expect(checked()).toEqual(['a']);
});

test('a window that slept through a change of user leaves the next one what he has stored', async () => {
  const first = await start();
  await logIn(first);
  const asleep = await start({ store: first.store, isDeaf: true });
  await seconds(5);
  first.login.sendLogout();
  await seconds(5);
  await logIn(first, 'helper');
  first.storage.saveData('SOP:7', 'a manual for the time without a connection');
  world.farm.stop();
  await check(first, 'a');
  // After a restart of the server it looks who is logged in.
  world.farm = new Farm();
  world.farm.disturbance.drop = ['SET_HEALTHSCORE'];
  await seconds(10);
  expect(users(first, asleep)).toEqual(['helper', 'helper']);
  expect(first.store.texts.get('OFFLINE_MESSAGE')).toContain('"a"');
  expect(first.store.texts.get('SOP:7')).toContain('a manual');
});

/** As on the login page. */
async function startDemo(app: App) {
  const started = app.wsHandler.initDemo('kavu');
  await seconds(0.1);
  expect(await started).toBe(true);
  app.config.is_demo_version.set(true);
  expect(await logIn(app)).toBe('SUCCESS');
}

test('the demo in one window and the farm in another do not meet', async () => {
  const environment = 'VELMORA.NET';
  const demo = await start({ environment });
  const farm = await start({ environment, store: demo.store });
  await startDemo(demo);
  await seconds(5);
  expect(users(farm)).toEqual(['']);
  await logIn(farm, 'helper');
  await seconds(5);
  expect(states(farm, demo)).toEqual(['LOGGED_IN_ONLINE', 'LOGGED_IN_ONLINE']);
  const [name] = users(demo);
  expect(name).not.toBe('helper');

  const stored = () => [...farm.store.texts].filter(([key]) => !key.startsWith('DEMO_DATA'));
  const before = stored();
  await demo.dataHandler.saveCalvesListIso(true);
  await check(demo, 'of the demo');
  await keptWith(demo).keep('photos', '1', 'of the demo');
  await seconds(10);
  expect(stored()).toEqual(before);

  // Whoever leaves the demo finds the farm, where he is logged in.
  demo.login.sendLogout();
  await seconds(5);
  expect(users(farm, demo)).toEqual(['helper', 'helper']);
  expect(demo.config.getActivePage()).toBe('/app-home');
  expect(checked()).toEqual([]);
});

test('whoever comes back to the login page is in when he has logged in elsewhere meanwhile', async () => {
  const first = await start();
  const second = await start({ store: first.store });
  await second.config.navigate('/app-registration');
  await logIn(first);
  await seconds(5);
  expect(users(second)).toEqual(['']);
  await second.config.navigate('app-login-dialog');
  await seconds(5);
  expect(users(second)).toEqual(['farmer']);
});

test("the user's own logout gives up what was not sent", async () => {
  const app = await start();
  await logIn(app);
  world.farm.disturbance.drop = ['SET_HEALTHSCORE'];
  await check(app, 'a');
  const before = checked().length;
  app.login.sendLogout();
  await seconds(3);
  await logIn(app);
  await seconds(60);
  expect(checked()).toHaveLength(before);
  expect(app.wsHandler.getOfflineMessagesInQueue()).toBe(false);
});

test('each window of a technician keeps its farm, also when it is loaded again', async () => {
  const environment = 'VELMORA.NET';
  const first = await start({ environment });
  await logIn(first, 'technician');
  const second = await start({ environment, store: first.store });
  const turn = async (app: App, farm_id: number) => {
    app.wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: farm_id }, () => undefined);
    await seconds(5);
  };
  await turn(first, 1);
  await turn(second, 2);
  const shown = ({ config, dataHandler, devicesService }: App) => [
    config.getSelectedTechnicianFarmName(),
    dataHandler.getFarmId(),
    devicesService.getVelmoraDevices()[0]?.device_mac,
  ];
  const farms = [shown(first), shown(second)];
  expect(farms.map(([name, id]) => [name, id])).toEqual([
    ['Sonnenhof', 1],
    ['Lindenhof', 2],
  ]);

  world.farm.disturbance.drop = ['SET_HEALTHSCORE'];
  await check(first, 'of farm 1');
  await check(second, 'of farm 2');
  await seconds(20);
  const wrong = world.farm.heard().filter(({ cmd }) => cmd === 'SET_HEALTHSCORE');
  expect(
    new Set(wrong.map(({ CALF_iso, token }) => `${String(token)} ${String(CALF_iso)}`)).size,
  ).toBe(2);
  expect(first.wsHandler.getOfflineMessagesInQueue()).toBe(true);

  // Before the server has answered, and afterwards.
  world.farm.disturbance.silent = true;
  const again = [
    await start({ environment, store: first.store, session: first.session }),
    await start({ environment, store: first.store, session: second.session }),
  ] as const;
  expect(again.map(shown).map(([name, , mac]) => [name, mac])).toEqual(
    farms.map(([name, , mac]) => [name, mac]),
  );
  world.farm.disturbance.silent = false;
  await seconds(10);
  expect(again.map(shown)).toEqual(farms);
});

test('a service window stays apart from those of the farmer', async () => {
  const environment = 'VELMORA.NET';
  const farmer = await start({ environment });
  await logIn(farmer);
  const address = '/app-home?service_connection_token=service';
  const service = await start({ environment, store: farmer.store, address });
  await seconds(5);
  expect(users(farmer, service)).toEqual(['farmer', 'service']);
  farmer.login.sendLogout();
  await seconds(5);
  world.farm.hangUp();
  await seconds(10);
  expect(users(farmer, service)).toEqual(['', 'service']);
  expect(states(service)).toEqual(['LOGGED_IN_ONLINE']);
});
