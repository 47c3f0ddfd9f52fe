import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { OnlineState } from '../session/login-service';
import { connected, transport } from './testing';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const later = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

test.each<[OnlineState, 'up' | 'down', OnlineState]>([
  ['LOGGED_IN_ONLINE', 'down', 'LOGGED_IN_OFFLINE'],
  ['LOGGED_IN_OFFLINE_TRY_TO_LOGIN', 'down', 'LOGGED_IN_OFFLINE'],
  ['LOGGED_IN_OFFLINE', 'up', 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT'],
  ['LOGGED_IN_OFFLINE_TRY_TO_LOGIN', 'up', 'LOGGED_IN_OFFLINE_TRY_TO_LOGIN'],
  ['LOGGED_IN_ONLINE', 'up', 'LOGGED_IN_ONLINE'],
  ['LOGGED_OUT_OFFLINE', 'up', 'LOGGED_OUT_ONLINE'],
  ['LOGGED_OUT_ONLINE', 'down', 'LOGGED_OUT_OFFLINE'],
])('%s, connection %s: %s', (online, report, next) => {
  const { handler, websocket, state } = transport({ online });
  const reports: boolean[] = [];
  handler.websocket_connection_state_callback = (up) => reports.push(up);
  void handler.startUp();
  websocket.updateServerStatus(report === 'up');
  expect(state.online).toBe(next);
  expect(reports).toEqual([report === 'up']);
});

test('a server that is away while the stored login is read changes nothing', async () => {
  const { handler, websocket, state, login } = transport({ online: 'LOGGED_OUT_OFFLINE' });
  state.isRestored = false;
  await handler.startUp();
  websocket.updateServerStatus(false);
  expect(login.setOnlineState).not.toHaveBeenCalled();
});

test('a silent server is left once per 15 seconds of silence, also after a night asleep', async () => {
  const { server, peers, peer, state, login } = await connected();
  login.tryToReconnect.mockClear();
  for (let i = 0; i < 10; i++) {
    await later(14);
    server.say('any text');
  }
  expect(peers).toHaveLength(1);

  // A server that is gone does not agree to the end of the connection either.
  const close = vi.spyOn(server, 'close').mockReturnValue(undefined);
  vi.setSystemTime(Date.now() + 6 * 3600 * 1000);
  await later(3);
  expect(close).toHaveBeenCalledOnce();
  expect(state.online).toBe('LOGGED_IN_OFFLINE');
  await later(2);
  peer().accept();
  expect(state.online).toBe('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
  expect(peers).toHaveLength(2);
  expect(login.tryToReconnect).toHaveBeenCalledOnce();
  await later(12);
  expect(peer().isClosed).toBe(false);
});

test('a connection that hangs is given up after 15 seconds, also the first one', async () => {
  const { handler, peers } = transport({ environment: 'VELMORA.APP' });
  await handler.startUp();
  const [cloud, farmServer] = peers;
  cloud?.accept();
  for (let turn = 0; turn < 9; turn++) {
    await later(2);
    cloud?.say('any text');
  }
  expect([cloud?.isClosed, farmServer?.isClosed, peers.length]).toEqual([false, true, 3]);
});

test('a device clock that is set back does not blind the watch', async () => {
  const { server } = await connected();
  vi.setSystemTime(Date.now() - 3600 * 1000);
  await later(18);
  expect(server.isClosed).toBe(true);
});

/** Logged in to the cloud with the app, on a farm that may forbid mobile data. */
async function cloudApp(settings: Record<string, unknown>) {
  const app = transport({ environment: 'VELMORA.APP' });
  await app.handler.startUp();
  app.handler.stoppLocalWebsocket();
  app.handler.setVelmoraConnectionType('CLOUD');
  app.peer('relay').accept();
  app.state.settings = settings;
  return app;
}

test('forbidden mobile data close the cloud connection until there is another network', async () => {
  const { handler, websocket, state, peers } = await cloudApp({ mobile_usage: false });
  handler.networkTypeChanged('mobile');
  await later(10);
  expect(state.online).toBe('LOGGED_IN_OFFLINE');
  expect(websocket.getCloudServerState()).toBe('CLOSED');

  const attempts = peers.length;
  handler.networkTypeChanged('wifi');
  expect(state.online).toBe('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
  expect(peers).toHaveLength(attempts + 1);
});

test.each([
  ['allowed', { mobile_usage: true }, {}, {}, 'LOGGED_IN_ONLINE'],
  ['forbidden', { mobile_usage: false }, {}, {}, 'LOGGED_IN_OFFLINE'],
  ['not set', { language: 'de' }, {}, {}, 'LOGGED_IN_OFFLINE'],
  ['not known yet', {}, {}, {}, 'LOGGED_IN_ONLINE'],
  ['about to be allowed', { a: 1 }, { override_mobile_settings: true }, {}, 'LOGGED_IN_ONLINE'],
  ['unused', { a: 1 }, { network_type: 'wifi' }, {}, 'LOGGED_IN_ONLINE'],
  ['forbidden, but this is the demo', { a: 1 }, {}, { isDemo: true }, 'LOGGED_IN_ONLINE'],
])('after new settings mobile data are %s', async (_, settings, config, state, online) => {
  const app = await cloudApp(settings);
  Object.assign(app.config, { network_type: 'mobile', ...config });
  Object.assign(app.state, state);
  app.handler.networkSettingsChanged();
  await later(1);
  expect(app.state.online).toBe(online);
});

test('the login page may use mobile data, and a farm network has no say in them', async () => {
  const app = await cloudApp({ mobile_usage: false });
  app.config.getCurrentPage = () => '/app-login-dialog';
  app.handler.networkTypeChanged('mobile');
  expect(app.websocket.cloudWebsocketStarted()).toBe(true);

  const web = await connected();
  web.state.settings = { mobile_usage: false };
  web.handler.networkTypeChanged('mobile');
  expect(web.state.online).toBe('LOGGED_IN_ONLINE');
});
