/** Who gets into the app, how, and what is left when he has gone. */
import { expect, test, vi } from 'vitest';
import { askWith } from './core/transport/ask';
import type { Environment } from './platform/build-settings';
import { type App, copyOf, World } from './testing/world';

/**
 * The tests of this file share one world. start, logIn and sent are taken out of it and called
 * bare, so they cannot depend on being called as methods of `world`.
 */
const world = new World();
const { start, logIn, sent } = world;

/**
 * An empty list means that the app holds no feeders, which the tests below take as the sign that
 * no farm has got in.
 */
const machines = ({ devicesService }: App) =>
  devicesService.getFeedersAsArray().map(({ state }) => state);

test('logging out forgets the farm, and no late answer brings the user back', async () => {
  const app = await start();
  await logIn(app);
  world.farm.hangUp();
  // Set only after the login, so that the login itself is not slowed. From here on an answer needs
  // 2 seconds, which leaves room to log out between RECONNECT and its reply.
  world.farm.disturbance.delay = 2000;
  // Until the app has sent RECONNECT, whose answer is on its way when the user logs out.
  await vi.waitUntil(() => sent('RECONNECT') > 0, { interval: 100, timeout: 10_000 });
  // Kept for its token: the answer made by hand further down has to carry the very token that the
  // app sent out.
  const [request] = world.farm.heard().filter((message) => message['cmd'] === 'RECONNECT');
  app.login.sendLogout();
  // Longer than the delay of 2000, so the farm's own late answer has come by now. The one made by
  // hand then arrives on top of it, as a second answer to the same request.
  await vi.advanceTimersByTimeAsync(3000);
  app.wsHandler.receiveWebsocketMessage(
    JSON.stringify({ cmd: 'RECONNECT', token: request?.['token'], message: 'SUCCESS' }),
  );
  await vi.advanceTimersByTimeAsync(10_000);
  expect(app.login.getUserLoggedIn()).toBe(false);
  // The whole list of keys is compared, so one forgotten key of the old user is enough to fail
  // here.
  expect([...app.store.texts.keys()]).toEqual(['APP_IS_DEMO']);
  expect(Object.keys(app.dataHandler.getCalvesListIso())).toHaveLength(0);
  expect(app.config.getActivePage()).toBe('/app-login-dialog');

  // The delay goes before the next login. This part shows that the logout shut out only the old
  // answer and not the next user.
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
    // The promise neither resolves nor rejects, so catching errors does not help the app: whatever
    // waits for the storage without a limit waits for good.
    const hang = () => new Promise<never>(() => undefined);
    // Replaced after the login, which still had a working storage. All five methods hang from here
    // to the end, so the second login has to succeed without them too.
    Object.assign(app.store, { get: hang, set: hang, change: hang, remove: hang, keys: hang });
    app.login.sendLogout();
    await vi.advanceTimersByTimeAsync(5000);
    expect(app.config.getActivePage()).toBe('/app-login-dialog');
    expect(await logIn(app)).toBe('SUCCESS');
  },
);

test('whoever logs in while a slow storage still forgets the last login stays in', async () => {
  const app = await start();
  await logIn(app);
  const { remove } = app.store;
  // The real removal starts only after 4 seconds, it is not merely reported late. The new login
  // comes after about 2 seconds, so a removal by key that went ahead unchecked would hit what the
  // helper has just stored.
  app.store.remove = (keys) =>
    new Promise((resolve) => setTimeout(() => resolve(remove(keys)), 4000));
  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(2000);
  expect(await logIn(app, 'helper')).toBe('SUCCESS');
  // A broken connection makes the app come back by itself, which shows that the new login is still
  // usable and not just still on screen.
  world.farm.hangUp();
  // With the 2 seconds from before, this goes well beyond the 4 seconds of the removal, so both
  // checks see the state after it.
  await vi.advanceTimersByTimeAsync(7000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(app.store.texts.has('USER_LOGIN')).toBe(true);
});

test('what is under way at a logout reaches neither the emptied stores nor the next farm', async () => {
  const app = await start();
  await logIn(app);
  const { keys } = app.store;
  // A database that takes its time, while the farm goes on talking.
  app.store.keys = () => new Promise((resolve) => setTimeout(() => resolve(keys()), 500));
  // Answers now take 100 ms, so that some are still on their way when the user logs out.
  world.farm.disturbance.delay = 100;
  app.wsHandler.requestFarmData();
  app.wsHandler.sendPackets({ cmd: 'SAVE_IMAGE', data: 'x'.repeat(5000) }, 100, () => undefined);
  await app.wsHandler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  await vi.advanceTimersByTimeAsync(500);
  // Taken before the logout as the mark for the end of the test. The number of image packets is
  // left open, it must only be above 0, while the offline message must have gone out exactly once.
  const before = [sent('SAVE_IMAGE'), sent('SET_HEALTHSCORE')];
  expect(before).toEqual([expect.toSatisfy((count) => count > 0), 1]);

  // Asked once more right before the logout, with no time in between, so that its answers can only
  // come when the stores are already emptied.
  app.wsHandler.requestFarmData();
  app.login.sendLogout();
  // Ten minutes leave time for repeats and slow writes to show up, not just for the first answer.
  await vi.advanceTimersByTimeAsync(600_000);
  expect([...app.store.texts.keys()]).toEqual(['APP_IS_DEMO']);
  expect(Object.keys(app.dataHandler.getCalvesListIso())).toHaveLength(0);
  expect(machines(app)).toHaveLength(0);

  // The counts must stay as they were under another user as well: a rest of the image or the
  // health score sent now would go out in the helper's name.
  expect(await logIn(app, 'helper')).toBe('SUCCESS');
  await vi.advanceTimersByTimeAsync(60_000);
  expect([sent('SAVE_IMAGE'), sent('SET_HEALTHSCORE')]).toEqual(before);
});

test('the next user hears nothing of what the last one was waiting for', async () => {
  const app = await start();
  await logIn(app);
  // The question gets no answer, so within the first second only the logout can settle it.
  world.farm.disturbance.drop = ['SET_DATE_TIME'];
  const answers: string[] = [];
  const answer = askWith(app)({ message: { cmd: 'SET_DATE_TIME' } });
  // The answer is collected and not awaited here, since the clock stands still until the test
  // moves it. The list also shows if more than one state is told.
  void answer.then(({ state }) => answers.push(state));
  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(1000);
  expect(answers).toEqual(['aborted']);
  await logIn(app, 'helper');
  // Long enough for a time limit of the old question to run out, which must then put neither an
  // error nor a dialog in front of the helper.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(app.config.loadingscreen().state).toBe('SUCCESS');
  expect(app.config.open_modals()).toEqual([]);
});

test('an answer that comes late or again lets nobody in, and nobody out', async () => {
  const app = await start();
  await logIn(app);
  // `find` gives the first LOGIN, the farmer's, whose token is already used up when it is repeated
  // below.
  const token = world.farm.heard().find(({ cmd }) => cmd === 'LOGIN')?.['token'];
  // Builds an answer to the farmer's login with his name in it, so that a wrongly accepted SUCCESS
  // would show as a change of user.
  const repeat = (message: string) => {
    const data = { login_token: 'old', user_name: 'farmer' };
    app.wsHandler.receiveWebsocketMessage(JSON.stringify({ cmd: 'LOGIN', token, message, data }));
  };
  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(3000);
  repeat('SUCCESS');
  expect(app.login.getUserLoggedIn()).toBe(false);
  await logIn(app, 'helper');
  // With the helper inside, a SUCCESS that counted would turn him into the farmer and a DENIED
  // would throw him out. The one check of the name at the end covers both.
  repeat('SUCCESS');
  repeat('DENIED');
  await vi.advanceTimersByTimeAsync(3000);
  expect(app.login.getUserName()).toBe('helper');
});

test('when the farm server is lost during the login, the cloud takes the next one at once', async () => {
  const app = await start({ environment: 'VELMORA.APP' });
  // The local way is chosen and then cut off, and only 100 ms later the cloud is chosen. The login
  // must not wait for anything left over from the lost local connection.
  app.wsHandler.setVelmoraConnectionType('LOCAL');
  world.farm.hangUp('local');
  await vi.advanceTimersByTimeAsync(100);
  app.wsHandler.setVelmoraConnectionType('CLOUD');
  expect(await logIn(app)).toBe('SUCCESS');
});

// Each row pairs the word by which the server refuses with the reason that the login page gets
// from endOfLogin().
test.each([
  ['DENIED', 'login_ended'],
  ['WRONG_VERSION', 'please_update'],
])('whoever is let in no more, with the word %s, reads at the login why', async (message, why) => {
  const app = await start();
  await logIn(app, 'helper');
  const { disturbance } = world.farm;
  // Both ways back are barred with the same word, giving one mishap for RECONNECT and one for
  // LOGIN. If only the first were refused, a LOGIN with the stored data could still let him in.
  disturbance.mishaps = ['RECONNECT', 'LOGIN'].map((cmd) => ({ cmd, refuse: { message } }));
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(app.login.getUserLoggedIn()).toBe(false);
  expect(app.login.endOfLogin()).toBe(why);
  // Without mishaps the next login succeeds, and the reason has to go with it, or it would greet a
  // user who did get in.
  disturbance.mishaps = [];
  await logIn(app);
  expect(app.login.endOfLogin()).toBeUndefined();
});

test('only the answer to a login lets anybody in', async () => {
  const app = await start();
  // This is the token of a question that is really waiting, so the messages below cannot be turned
  // away just for an unknown token. They must fail because the question was no login.
  const token = app.wsHandler.sendWithResponse({ cmd: 'GET_LANGUAGES' }, () => undefined);
  const data = { login_token: 'stranger', session_token: 's', user_name: 'stranger' };
  for (const cmd of ['LOGIN', 'LOGIN_TECHNICIAN', 'RECONNECT']) {
    app.wsHandler.receiveWebsocketMessage(JSON.stringify({ cmd, token, message: 'SUCCESS', data }));
    expect(app.login.getUserLoggedIn()).toBe(false);
  }
});

test('a login that was given up leaves the app, and the server, without a user', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  // The answer comes after 5 seconds, while the login is given up after 1. By then the server has
  // let the user in and the app no longer wants it.
  world.farm.disturbance.mishaps = [{ cmd: 'LOGIN', delay: 5000 }];
  const message = { cmd: 'LOGIN', farm_name: 'Sonnenhof', user_name: 'farmer', password: 'farmer' };
  // Sent directly and not by logIn, because the test needs the token to give the login up.
  const token = app.wsHandler.sendWithResponse({ ...message, version: '1.5.17' }, () => undefined);
  await vi.advanceTimersByTimeAsync(1000);
  app.wsHandler.clearResponseQueue(token);
  await vi.advanceTimersByTimeAsync(6000);
  // Gives the farm something to tell after the late SUCCESS, so that a server which still took the
  // app for logged in would fill its feeders.
  world.farm.advance(3600);
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.login.getUserLoggedIn()).toBe(false);
  expect(machines(app)).toHaveLength(0);
  // The app has to answer the unwanted SUCCESS with one LOGOUT, otherwise the server would keep a
  // user whom the app does not know.
  expect(sent('LOGOUT')).toBe(1);
});

test('a connection lost during the login is told at once', async () => {
  const app = await start();
  world.farm.disturbance.drop = ['LOGIN'];
  // Not awaited yet: the connection has to break 500 ms later, while LOGIN is still without an
  // answer.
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

  // A copy of the store, since the first app is still running and must not share what the second
  // one writes. Only what was stored can make the question come back.
  const second = await start({ store: copyOf(first.store) });
  await vi.advanceTimersByTimeAsync(5000);
  expect(questions(second)).toHaveLength(1);
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(5000);
  const [question] = questions(second);
  // Holds only for exactly one question. With none, `question` is undefined and the lengths
  // differ; with two, the reconnect has asked a second time.
  expect(questions(second)).toEqual([question]);
  // Closing with text_dialog true is the agreement. The next test closes the same dialog with
  // undefined, which counts as refusal.
  if (question) second.config.closeModal({ text_dialog: true }, question);
  await vi.advanceTimersByTimeAsync(5000);

  const third = await start({ store: copyOf(second.store) });
  await vi.advanceTimersByTimeAsync(5000);
  expect(third.login.getUserName()).toBe('newcomer');
  expect(questions(third)).toEqual([]);
});

test('whoever refuses the privacy terms is out at once, also when the relay is silent', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  await logIn(app, 'newcomer');
  // The server does not answer the LOGOUT, so the app may not wait for it. It must still send it
  // once, as the count below shows.
  world.farm.disturbance.drop = ['LOGOUT'];
  const [question] = app.config.open_modals();
  if (question) app.config.closeModal(undefined, question);
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.login.getUserLoggedIn()).toBe(false);
  expect(app.login.endOfLogin()).toBe('privacy_refused');
  expect(sent('LOGOUT')).toBe(1);
  expect((await start({ environment: 'VELMORA.NET', store: app.store })).login.getUserName()).toBe(
    '',
  );
});

test('after a logout on the farm network nobody comes in with the old login', async () => {
  const app = await start();
  await logIn(app);
  // Read before the logout, which is meant to take it away from the app.
  const login_token = app.login.getLoginToken();
  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(3000);
  const words: unknown[] = [];
  const login = { cmd: 'LOGIN', login_token, version: '1.5.17' };
  // A callback without a reply would put undefined into the list, so ['DENIED'] proves that the
  // server itself turned the old token down, once.
  app.wsHandler.sendWithResponse(login, (reply) => words.push(reply?.message));
  await vi.advanceTimersByTimeAsync(1000);
  expect(words).toEqual(['DENIED']);
});

test('only the cloud is asked for a new password', async () => {
  const app = await start({ environment: 'VELMORA.APP' });
  const words: unknown[] = [];
  const request = { cmd: 'PASSWORD_RECOVERY', farm: 'Lindenhof', username: 'farmer' };
  // Asked without any login. Count and answers are compared together, so the request must go out
  // once and be answered once.
  app.wsHandler.sendWithResponse(request, (reply) => words.push(reply?.message));
  await vi.advanceTimersByTimeAsync(1000);
  expect([sent('PASSWORD_RECOVERY'), words]).toEqual([1, ['SUCCESS']]);
});

test('a wrong password leaves the user at the login, where the right one works', async () => {
  const app = await start();
  expect(await logIn(app, 'farmer', 'wrong')).toBe('DENIED');
  expect(app.login.getUserLoggedIn()).toBe(false);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await logIn(app)).toBe('SUCCESS');
});

// The third column is the environment after the second start. It differs from the first only for
// the local way, where VELMORA.APP comes back as VELMORA.APP.LOCAL.
test.each<[Environment, 'CLOUD' | 'LOCAL', Environment]>([
  ['VELMORA.APP', 'CLOUD', 'VELMORA.APP'],
  ['VELMORA.APP', 'LOCAL', 'VELMORA.APP.LOCAL'],
  ['VELMORA.NET', 'CLOUD', 'VELMORA.NET'],
])('%s logs in by %s and comes back the same way', async (environment, type, resumed) => {
  const first = await start({ environment });
  first.wsHandler.setVelmoraConnectionType(type);
  expect(await logIn(first)).toBe('SUCCESS');
  expect(first.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');

  // Only the store is handed on, so environment and connection type must both be restored from it.
  const second = await start({ environment, store: first.store });
  await vi.advanceTimersByTimeAsync(6000);
  expect(second.config.getEnvironment()).toBe(resumed);
  expect(second.wsHandler.getVelmoraConnectionType()).toBe(type);
  expect(second.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
});

test('a demo that is begun anew needs no network, and the next login is stored', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  // The first round starts the demo with a network, the second starts it again while connections
  // are refused, so it has to make do with what the first round left.
  for (const refuse of [false, true]) {
    world.farm.disturbance.refuse = refuse;
    const started = app.wsHandler.initDemo('kavu');
    await vi.advanceTimersByTimeAsync(30_000);
    expect([await started, app.wsHandler.hasDemoData()]).toEqual([true, true]);
  }
  world.farm.disturbance.refuse = false;
  // Leaves the demo for the real cloud. A login inside the demo is not stored, as the next test
  // shows, so USER_LOGIN proves that the app is really out of it.
  app.wsHandler.setVelmoraConnectionType('CLOUD');
  await vi.advanceTimersByTimeAsync(5000);
  expect(await logIn(app)).toBe('SUCCESS');
  expect(app.store.texts.has('USER_LOGIN')).toBe(true);
});

test('a demo is not resumed, and the real farm never hears of it', async () => {
  const environment = 'VELMORA.NET';
  const app = await start({ environment });
  const started = app.wsHandler.initDemo('kavu');
  await vi.advanceTimersByTimeAsync(100);
  expect(await started).toBe(true);
  expect(await logIn(app)).toBe('SUCCESS');
  expect(machines(app)).toContain('ONLINE');
  await vi.advanceTimersByTimeAsync(10_000);
  // Only the demo's data stays behind, with no USER_LOGIN among it. The keys are sorted because
  // their order does not matter here.
  expect([...app.store.texts.keys()].sort()).toEqual(['DEMO_DATA', 'DEMO_DATA_TIMESTAMP']);

  const next = await start({ environment, store: app.store });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(next.login.getUserLoggedIn()).toBe(false);
  expect(sent('LOGIN')).toBe(0);
});

test('a demo that an older version has stored as a login is not resumed either', async () => {
  const first = await start();
  await logIn(first);
  const store = copyOf(first.store);
  // The store holds JSON texts, hence the quotes within the quotes. Together with the copied login
  // this makes a store with a real USER_LOGIN that is marked as a demo.
  store.texts.set('APP_IS_DEMO', '"YES"');
  const next = await start({ store });
  await vi.advanceTimersByTimeAsync(5000);
  expect(next.login.getUserLoggedIn()).toBe(false);
  expect([...store.texts]).toEqual([['APP_IS_DEMO', '"NO"']]);
});

test('a service login by address leaves nothing in the address and in the storage of the farmer', async () => {
  const farmers = await start({ environment: 'VELMORA.NET' });
  await logIn(farmers);
  await vi.advanceTimersByTimeAsync(5000);
  // The farmer's keys before any visit. After four visits on the same store they must be the same,
  // in the same order.
  const stored = [...farmers.store.texts.keys()];
  const visit = async (token: string) => {
    const address = `/app-home?service_connection_token=${token}`;
    const app = await start({ environment: 'VELMORA.NET', store: farmers.store, address });
    await vi.advanceTimersByTimeAsync(5000);
    // The page is compared whole, so the token must be gone from the address as well.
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

test('who comes for service is not asked for the agreement of the farm', async () => {
  const service = world.farm.accounts.byName('service', world.farm.home.farm_id);
  // With this the account is one that still has to agree, like the newcomer above, yet no dialog
  // may open.
  if (service) service.agreed = false;
  const address = '/app-home?service_connection_token=service';
  const app = await start({ environment: 'VELMORA.NET', address });
  await vi.advanceTimersByTimeAsync(5000);
  expect(app.login.getUserName()).toBe('service');
  expect(app.config.open_modals()).toEqual([]);
});

test('a service window keeps its login when it is loaded again, until its user logs out', async () => {
  const environment = 'VELMORA.NET';
  const { store } = await start({ environment });
  const address = '/app-home?service_connection_token=service';
  const first = await start({ environment, store, address });
  await vi.advanceTimersByTimeAsync(5000);
  const { session } = first;
  // The key must be there, but its name may not show the token, which here is the same word as the
  // user name.
  const named = [...session.keys()].filter((key) => key.includes('USER_LOGIN'));
  expect(named).toEqual([expect.not.stringContaining('service')]);

  // The server says nothing during the reload, so the name can only come from the session. The
  // address with its token is not given again either.
  world.farm.disturbance.silent = true;
  const again = await start({ environment, store, session });
  expect(again.login.getUserName()).toBe('service');
  world.farm.disturbance.silent = false;
  await vi.advanceTimersByTimeAsync(5000);
  again.login.sendLogout();
  await vi.advanceTimersByTimeAsync(5000);
  expect((await start({ environment, store, session })).login.getUserName()).toBe('');
  // Looks through keys and values alike, so nothing of the service login may be left in the
  // window.
  expect(JSON.stringify([...session])).not.toContain('service');
});
