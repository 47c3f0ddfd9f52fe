/*
 * Runs the two connections against fake peers and a fake clock: a test accepts, drops or speaks
 * for a peer, advances time, and checks what was sent, heard and reported. `bothConnected`
 * supplies the common start, with the connection type still "NONE"; the other tests build the
 * fixture themselves to vary settings or device. After a loss the clock has to advance before
 * `peer` can find the next attempt.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ConnectionType } from './protocol';
import { transport, type FixtureOptions } from './testing';

// Comes before `startUp`, whose supervision interval would otherwise run on the real clock.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Both servers connected, as in the app before a login. */
async function bothConnected(options: FixtureOptions = {}) {
  const app = transport({ environment: 'VELMORA.APP', ...options });
  await app.handler.startUp();
  const cloud = app.peer('relay').accept();
  const local = app.peer(':2105').accept();
  // Subscribed after both accepts, so the first connections are missing from `reports`.
  const reports: boolean[] = [];
  const texts: string[] = [];
  app.websocket.subscribeWebsocketConnectionState((up) => reports.push(up));
  app.websocket.subscribeWebsocketMessages((text) => texts.push(text));
  return { ...app, cloud, local, reports, texts };
}

// A loss is reported only when the type names exactly that server, a return also under "NONE". Two
// losses and two returns therefore give [true, true] for "NONE", but [false, true] for "CLOUD".
test.each<[ConnectionType, string[], boolean[]]>([
  ['NONE', ['cloud', 'local'], [true, true]],
  ['CLOUD', ['cloud'], [false, true]],
  ['LOCAL', ['local'], [false, true]],
  ['DEMO', [], []],
])('with the type %s the app speaks with %j', async (type, partners, changes) => {
  const { websocket, cloud, local, peer, reports, texts } = await bothConnected();
  websocket.setVelmoraConnectionType(type);

  websocket.sendWebsocketMessage({ cmd: 'HELLO' });
  const heard = { cloud: cloud.commands(), local: local.commands() };
  // One name for each command received, so a message sent twice to one server fails as well.
  expect(Object.entries(heard).flatMap(([name, cmds]) => cmds.map(() => name))).toEqual(partners);

  cloud.say('cloud');
  local.say('local');
  expect(texts).toEqual(partners);

  cloud.hangUp();
  local.hangUp();
  vi.advanceTimersByTime(2000);
  peer('relay').accept();
  peer(':2105').accept();
  expect(reports).toEqual(changes);
});

test('a lost connection is opened again within two seconds, a thousand times', async () => {
  const { websocket, peer, peers, reports } = await bothConnected();
  websocket.setVelmoraConnectionType('CLOUD');
  // The link is already running; starting it again must not add a second chain of attempts.
  websocket.startCloudWebsocket();
  const timers = vi.getTimerCount();
  for (let i = 0; i < 1000; i++) {
    peer('relay').hangUp();
    vi.advanceTimersByTime(2000);
    peer('relay').accept();
  }
  // Each round reports one loss and one return: 1000 × 2.
  expect(reports).toHaveLength(2000);
  expect(peers.filter(({ url, isClosed }) => url.includes('relay') && !isClosed)).toHaveLength(1);
  expect(vi.getTimerCount()).toBe(timers);
});

test('a connection that opens after it was stopped is closed without a report', async () => {
  const { websocket, peer, reports } = await bothConnected();
  peer('relay').hangUp();
  vi.advanceTimersByTime(2000);
  websocket.stoppCloudWebsocket();
  // The attempt was still pending when the link was stopped, so its opening arrives too late.
  peer('relay').accept();
  await vi.advanceTimersByTimeAsync(10000);
  expect(peer('relay').isClosed).toBe(true);
  expect(reports).toEqual([]);
  expect(websocket.getCloudServerState()).toBe('CLOSED');
});

test('a new address of the farm server takes the place of the old connection', async () => {
  const { websocket, peers, peer, local } = await bothConnected();
  websocket.setLocalUrl('fe80::7');
  await vi.advanceTimersByTimeAsync(2000);
  expect(local.isClosed).toBe(true);
  expect(peer().url).toBe('ws://[fe80::7]:2105/');

  // Counted after the valid address has connected: a text that is no address leaves the link
  // without a URL, and no further attempt may follow.
  const attempts = peers.length;
  websocket.setLocalUrl('farm server?');
  await vi.advanceTimersByTimeAsync(10000);
  expect(peers).toHaveLength(attempts);
  expect(websocket.getLocalServerState()).toBe('CLOSED');
});

test('an address that the browser refuses stops neither the start nor the other server', async () => {
  const app = transport({ environment: 'VELMORA.APP', settings: { relay_url: 'no address' } });
  await app.handler.startUp();
  vi.advanceTimersByTime(2000);
  expect(app.websocket.getCloudServerState()).toBe('CLOSED');
  app.peer(':2105').accept();
  expect(app.websocket.getLocalServerState()).toBe('CONNECTED');
});

// The scheme follows the page, while a configured relay keeps its own. The test client adds
// "_test" to the path unless it tests the farm server.
test.each([
  [{ relay_url: '' }, {}, 'ws://farm.local/velnet_websocket'],
  [{ relay_url: '' }, { isSecurePage: () => true }, 'wss://farm.local/velnet_websocket'],
  [{ test_client: true }, {}, 'wss://relay/velnet_websocket_test'],
])('with %j the relay is found', async (settings, device, url) => {
  const app = transport({ settings, device });
  await app.handler.startUp();
  expect(app.peers.map((peer) => peer.url)).toEqual([url]);
});

test("the farm server's page finds it on its own host", async () => {
  // The page's port 8080 is cut off and the farm server's own port, 2105, put in its place.
  const device = { host: () => '10.0.0.2:8080' };
  const app = transport({ environment: 'VELMORA.LOCAL', device });
  await app.handler.startUp();
  expect(app.peers.map((peer) => peer.url)).toEqual(['ws://10.0.0.2:2105/']);
  expect(app.handler.getVelmoraConnectionType()).toBe('LOCAL');
});

test('a secure page does not try to reach the farm server, and can say so', async () => {
  const device = { isSecurePage: () => true };
  const app = transport({ environment: 'VELMORA.APP', device });
  await app.handler.startUp();
  // Long enough for repeated attempts, had the farm server been given a URL.
  vi.advanceTimersByTime(10000);
  expect(app.peers.map((peer) => peer.url)).toEqual(['wss://relay/velnet_websocket']);
  expect(app.handler.localServerBlocked()).toBe(true);
});
