/** The whole app without its screens, against the simulated farm. */
import { expect, test, vi } from 'vitest';
import { Farm } from '../../farm/farm';
import { logIn as logInElsewhere } from '../../farm/test-app';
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

test('messages of a kind that is switched off on this device stay off at the next start', async () => {
  const before = await start();
  await logIn(before);
  await vi.advanceTimersByTimeAsync(5000);
  const { dataHandler, storage } = before;
  dataHandler.setFilterNotifications({ ...dataHandler.filter_notifications, 3: false });
  storage.saveData('GET_FILTER_NOTIFICATIONS', dataHandler.filter_notifications, true);
  await vi.advanceTimersByTimeAsync(5000);

  const app = await start({ store: copyOf(before.store) });
  await vi.advanceTimersByTimeAsync(5000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(app.dataHandler.filter_notifications).toMatchObject({ 2: true, 3: false });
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
    told: undefined,
  };
  const records = ({ dataHandler }: App) =>
    Object.entries(dataHandler.getCalvesListIso())
      .map(([iso, calf]) => ({ iso, ...calf, ...notes }))
      .sort((a, b) => a.iso.localeCompare(b.iso));
  // Most changes at midnight, where the farm is.
  vi.setSystemTime(new Date(2027, 2, 5, 21));
  const first = await start();
  await logIn(first);
  for (let minutes = 0; minutes < 6 * 60; minutes += 10) {
    vi.setSystemTime(Date.now() + 600_000);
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
  app.wsHandler.sendWithResponse(
    { cmd: 'GET_DOCUMENT_HASH' },
    (_reply, state) => void outcome(state),
  );
  world.farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(machines(app)).toContain('ONLINE');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent('GET_DOCUMENT_HASH')).toBe(1);
  expect(outcome.mock.calls).toEqual([['SUCCESS']]);

  world.farm.disturbance.refuse = true;
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(100);
  app.wsHandler.sendWithResponse(
    { cmd: 'GET_DOCUMENT_HASH' },
    (_reply, state) => void outcome(state),
  );
  await vi.advanceTimersByTimeAsync(30_000);
  world.farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(sent('GET_DOCUMENT_HASH')).toBe(1);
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

test('a farm server that takes connections but answers no login is the silent one', async () => {
  const app = await start();
  await logIn(app);
  expect(app.wsHandler.getSilentServer()).toBeUndefined();
  world.farm.disturbance.silent = true;
  app.report('offline');
  app.report('online');
  await vi.advanceTimersByTimeAsync(3000);
  expect(app.wsHandler.getMissingServer()).toBeUndefined();
  expect(app.wsHandler.getSilentServer()).toBe('LOCAL');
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

test('a connection that is lost again while new texts load is resumed, not taken for one that is there', async () => {
  const app = await start();
  await logIn(app);
  const slowly = (path: string) =>
    new Promise((resolve) => setTimeout(() => resolve(app.shipped[path]), 3000));
  app.platform.files.readShipped = slowly;
  app.shipped['./assets/label/de.json'] = { ok: 'Gut' };
  // The server may answer with the whole login, in which the language is another one by now.
  const data = { ...app.login.getUserLogin(), language: 'de' };
  const refuse = { message: 'SUCCESS', data };
  world.farm.disturbance.mishaps = [{ cmd: 'RECONNECT', nth: 1, refuse }];
  world.farm.hangUp();
  await vi.waitUntil(() => sent('RECONNECT') > 0, { interval: 100, timeout: 10_000 });
  await vi.advanceTimersByTimeAsync(2500);
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent('RECONNECT')).toBe(2);
  expect(machines(app)).toContain('ONLINE');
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

test('settings that somebody changes during an interruption are there after it', async () => {
  const app = await start();
  await logIn(app);
  await vi.advanceTimersByTimeAsync(3000);
  world.farm.hangUp();
  const other = await logInElsewhere(world.farm);
  await other.ask({ cmd: 'SET_SETTINGS', data: { volume: 7 } });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(app.dataHandler.getSettings()).toMatchObject({ volume: 7 });
});

test('a right that is taken away during an interruption is gone after it', async () => {
  const app = await start();
  await logIn(app, 'helper');
  const mayOpen = () => app.permissionsService.getUserAccess('access', 'calendar');
  expect(mayOpen()).toBe(true);
  world.farm.hangUp();
  const owner = await logInElsewhere(world.farm);
  const user_access = { calendar: { access: 'none' } };
  const { user_id } = app.login.getUserLogin();
  await owner.ask({ cmd: 'UPDATE_USER_ACCESS', data: { user_id, user_access } });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(mayOpen()).toBe(false);
});
