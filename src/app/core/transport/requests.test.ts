/*
 * Checks the sending side against a fake server: tokens and time-outs, requests parked until the
 * login is back, health checks buffered in storage, and uploads in packets. The clock is faked and
 * moved by `later`, so waits of many seconds pass at once. What has left is read from
 * `server.heard` or `server.commands()`, and how it ended from the callbacks. A plain `stored`
 * object plays the device's storage; handing it to a second transport imitates a restart or
 * another window.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CommandMessage, ResponseState } from './protocol';
import { connected, transport } from './testing';

// Has to come before a test builds its transport: timers started on the real clock would not move
// with `later`. `Date` is faked too, by which parked requests measure their wait.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The asynchronous variant also lets promises run between the timers; `later(0)` is used for that
 * alone.
 */
const later = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

test('tokens start at 2, return to 1 after 999999, and name the network', async () => {
  const { handler } = await connected();
  expect(handler.sendWithResponse({ cmd: 'A' }, () => undefined)).toBe('N2');
  // The counter begins at 1 and is raised before use, hence N2 above. The loop uses up 3 to
  // 999998, which leaves 999999 and the return to 1 for the next two calls.
  for (let i = 3; i < 999999; i++) handler.getToken();
  expect([handler.getToken(), handler.getToken()]).toEqual(['N999999', 'N1']);
  expect(transport({ environment: 'VELMORA.APP.LOCAL' }).handler.getToken()).toBe('L2');
});

test('a request hears once: of its reply, or that none came in time', async () => {
  const { handler, server } = await connected();
  const states: ResponseState[] = [];
  const token = handler.sendWithResponse({ cmd: 'A' }, (_, state) => states.push(state));
  server.say({ cmd: 'A', token });
  expect(states).toEqual(['SUCCESS']);

  const lateToken = handler.sendWithResponse({ cmd: 'B' }, (_, state) => states.push(state), 5000);
  await later(5);
  // Nobody waits any more, so the callback stays silent, but the server still gets its
  // confirmation.
  server.say({ cmd: 'B', token: lateToken });
  expect(states).toEqual(['SUCCESS', 'TIMEOUT']);
  expect(server.heard.at(-1)).toMatchObject({ cmd: 'CONFIRM', data: lateToken });
});

test('the same message sent twice is two requests', async () => {
  const { handler, server } = await connected();
  const message: CommandMessage = { cmd: 'A' };
  handler.sendWithResponse(message, () => undefined);
  handler.sendWithResponse(message, () => undefined);
  expect(server.heard.map(({ token }) => token)).toEqual(['N2', 'N3']);
});

test('requests made while the login is resumed leave after it, in their order', async () => {
  const { handler, server, state } = await connected({
    online: 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT',
  });
  const heard: string[] = [];
  const request = (cmd: string, timeout?: number) =>
    handler.sendWithResponse({ cmd }, (_, outcome) => heard.push(`${cmd} ${outcome}`), timeout);
  request('first');
  // Its two seconds run out while it is parked. It hears TIMEOUT and must not be sent afterwards.
  request('too short', 2000);
  const aborted = request('aborted');
  request('last');
  // Forgets the request without telling it: it appears neither among the sent commands nor in
  // `heard`.
  handler.clearResponseQueue(aborted);
  // Five seconds stay below the ten after which parked requests are given up for want of a login.
  await later(5);
  state.online = 'LOGGED_IN_ONLINE';
  await later(3);
  expect(server.commands()).toEqual(['first', 'last']);
  await later(20);
  expect(heard).toEqual(['too short TIMEOUT', 'first TIMEOUT', 'last TIMEOUT']);
});

test('without a login a request is given up after ten seconds, at a logout at once', async () => {
  const { handler, server, state } = await connected({ online: 'LOGGED_IN_OFFLINE_TRY_TO_LOGIN' });
  const heard: string[] = [];
  handler.sendWithResponse({ cmd: 'A' }, (_, outcome) => heard.push(outcome));
  // `ParkedRequests` gives up after more than ten seconds: nothing has happened at nine, and by
  // twelve the request has heard OFFLINE.
  await later(9);
  expect(heard).toEqual([]);
  await later(3);
  expect(heard).toEqual(['OFFLINE']);

  handler.sendWithResponse({ cmd: 'B' }, (_, outcome) => heard.push(outcome));
  await handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  server.heard.length = 0;
  // Ends both kinds of waiting: the parked request hears ABORTED, and the buffered health check is
  // dropped. A minute with a login then sends neither.
  handler.forgetUnsent();
  state.online = 'LOGGED_IN_ONLINE';
  await later(60);
  expect(heard).toEqual(['OFFLINE', 'ABORTED']);
  expect(server.commands()).toEqual([]);
});

test('a health check is sent until the server takes it, over refusals and a restart', async () => {
  const online = 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT';
  const first = await connected({ online });
  await first.handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE', data: 1 });
  // Unlike an ordinary request it leaves at once, although the login is still being resumed.
  expect(first.server.heard).toEqual([{ cmd: 'SET_HEALTHSCORE', data: 1, token: 'O1' }]);
  // A refusal at this stage does not end the wait; the message stays in the buffer.
  first.server.say({ cmd: 'SET_HEALTHSCORE', token: 'O1', message: 'DENIED' });
  expect(first.handler.getOfflineMessagesInQueue()).toBe(true);

  // The copy by way of JSON holds what a storage could hold, and cuts the tie to the first
  // handler, which still runs.
  const stored = JSON.parse(JSON.stringify(first.stored)) as Record<string, unknown>;
  const { handler, server } = await connected({ stored });
  handler.setOfflineBuffer(stored['OFFLINE_MESSAGE']);
  // The message has left once by second 10, not again by second 19, and a second time by second
  // 30.
  await later(10);
  expect(server.commands()).toEqual(['SET_HEALTHSCORE']);
  server.say('any sign of life');
  await later(9);
  expect(server.commands()).toHaveLength(1);
  server.say('any sign of life');
  await later(11);
  expect(server.commands()).toHaveLength(2);

  server.say({ cmd: 'SET_HEALTHSCORE', token: 'O1', message: 'SUCCESS' });
  expect(handler.getOfflineMessagesInQueue()).toBe(false);
  // The counter survives the emptied buffer. The next message therefore becomes O2, and a belated
  // reply to O1 cannot be taken for its own.
  expect(stored['OFFLINE_MESSAGE']).toEqual({ token: 1, buffer: {} });
  await handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  expect(server.heard.at(-1)?.token).toBe('O2');
});

test('a device clock that is set back holds no health check up', async () => {
  const { handler, server } = await connected();
  await handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  // Measured by this clock, the last attempt now lies an hour in the future. A plain comparison of
  // times would hold the repetition back for that hour.
  vi.setSystemTime(Date.now() - 3600 * 1000);
  server.say('any sign of life');
  await later(10);
  expect(server.commands()).toEqual(['SET_HEALTHSCORE', 'SET_HEALTHSCORE']);
});

test('what the device cannot store is lost neither with a reading of its storage nor to another window', async () => {
  // One object for both windows, as they share the storage of one device.
  const stored: Record<string, unknown> = {};
  const online = 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT';
  const windows = [
    await connected({ stored, online }),
    await connected({ stored, online }),
  ] as const;
  const waiting = () =>
    windows.map(({ handler }) => handler.getOfflineMessages().map(({ data }) => data));
  const [first, second] = windows;
  first.storage.isFull = true;
  second.storage.isFull = true;
  // False says only that the message was not stored; it is kept in memory and has been sent.
  expect(await first.handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE', data: 1 })).toBe(false);
  expect(await second.handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE', data: 2 })).toBe(false);
  // Both windows counted from the same empty storage. With equal tokens, one message would replace
  // the other as soon as the buffers met.
  const [one, other] = windows.map(({ server }) => server.heard.at(-1)?.token);
  expect(one).not.toBe(other);

  second.storage.isFull = false;
  await second.handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE', data: 3 });
  for (const { storage } of windows) storage.tell();
  await later(0);
  // Message 3 was stored and reaches both windows; 1 and 2 were not, and each stays with the
  // window that made it.
  expect(waiting()).toEqual([
    [1, 3],
    [2, 3],
  ]);
  // A reading that fails must not pass for an empty storage, or the messages in memory would be
  // dropped.
  first.storage.isBroken = true;
  first.storage.tell();
  await later(0);
  expect(waiting()[0]).toEqual([1, 3]);
});

test('each new connection looks for what was stored meanwhile', async () => {
  const { handler, peer, server, storage, stored } = await connected();
  // Unreadable until after the connection is lost, so that no earlier reading can have found the
  // message.
  storage.isBroken = true;
  const { stored: elsewhere, handler: other } = await connected();
  await other.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  // Placed into the storage without `tell`, so no notice of a change leads the handler to it.
  Object.assign(stored, elsewhere);
  server.hangUp();
  storage.isBroken = false;
  // The link tries again every two seconds, so three are enough for a new attempt.
  await later(3);
  peer().accept();
  await later(0);
  expect(handler.getOfflineMessagesInQueue()).toBe(true);
});

test('whoever has judged calves without a connection hears once which results are refused', async () => {
  const { handler, server, dialogs } = await connected();
  for (const CALF_iso of ['c1', 'c2', 'c1']) {
    await handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE', CALF_iso });
  }
  const answers = ['DENIED', 'SUCCESS', 'ERROR'];
  // The tokens follow the order of sending: O1 and O3 are the two results for c1, both refused,
  // and O2 is accepted.
  for (const [at, message] of answers.entries()) server.say({ token: `O${at + 1}`, message });
  await later(1);
  // Both refusals come in one dialog, with an entry for each refused result even though the calf
  // is the same.
  expect(dialogs).toMatchObject([
    { type: 'save_report', parts: [{ name: 'calf 7' }, { name: 'calf 7' }] },
  ]);
  // Refused results leave the buffer as well, so they are not sent again.
  expect(handler.getOfflineMessages()).toEqual([]);
});

test.each([true, false])('unsent health checks of a farm, left behind: %s', async (hasLeft) => {
  const { handler, server } = await connected({ online: 'LOGGED_IN_OFFLINE_TRY_TO_RECONNECT' });
  await handler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  const settle = handler.setOfflineMessagesAside();
  server.heard.length = 0;
  // 27 seconds with signs of life would be enough for a repetition, if the messages had not been
  // set aside.
  for (let wait = 0; wait < 3; wait++) {
    await later(9);
    server.say('any sign of life');
  }
  expect(server.commands()).toEqual([]);
  // Set aside is not deleted: until `settle` is called, the farm may still turn out not to have
  // been left.
  expect(handler.getOfflineMessagesInQueue()).toBe(true);

  // True drops the messages for good, false puts them back into the round of repetitions.
  settle(hasLeft);
  server.say('any sign of life');
  await later(10);
  expect(server.commands()).toEqual(hasLeft ? [] : ['SET_HEALTHSCORE']);
  expect(handler.getOfflineMessagesInQueue()).toBe(!hasLeft);
});

// From a wrong type the rows come closer to the right shape step by step. The last one has a
// buffer with a token as key, but its entries are null and an object without a command.
test.each([undefined, 'text', {}, { buffer: [1] }, { token: 'x', buffer: { O1: null, O2: {} } }])(
  'a stored buffer of %j holds nothing',
  (stored) => {
    const { handler } = transport();
    handler.setOfflineBuffer(stored);
    expect(handler.getOfflineMessagesInQueue()).toBe(false);
  },
);

/** Acknowledges the packets that `accepts` takes. */
async function upload(length: number, accepts: (attempt: number) => boolean = () => true) {
  const { handler, server } = await connected();
  const progress: string[] = [];
  // `JSON.stringify` adds two quotation marks, so the text that is cut into pieces has exactly
  // `length` characters.
  const data = 'x'.repeat(length - 2);
  handler.sendPackets({ cmd: 'SAVE_IMAGE', velmora: 'v', data }, 100, (done, total) => {
    progress.push(`${done}/${total}`);
  });
  const packets = () => server.heard.filter(({ cmd }) => cmd === 'SAVE_IMAGE');
  // Counts packets, repeated ones included. The loop ends early when no further packet has left.
  for (let attempt = 0; attempt < 8; attempt++) {
    await later(0.1);
    const packet = packets()[attempt];
    if (!packet) break;
    const { packet_nr } = packet.data as { packet_nr: number };
    // Without `packet_nr` the reply does not confirm the packet, even though its result word is
    // SUCCESS.
    const reply = accepts(attempt) ? { packet_nr } : {};
    server.say({ cmd: 'SAVE_IMAGE', token: packet.token, message: 'SUCCESS', data: reply });
  }
  return { handler, packets, progress, data };
}

// An empty piece closes each upload, also when the text divides evenly: 200 characters make two
// full pieces and the empty one. `packet_max` and the progress count it, giving 4 and 3.
test.each([
  [250, [100, 100, 50, 0]],
  [200, [100, 100, 0]],
])('%i characters are uploaded in pieces of %j', async (length, sizes) => {
  const { packets, progress, data } = await upload(length);
  const pieces = packets().map((packet) => packet.data as Record<string, unknown>);
  expect(pieces.map((piece) => String(piece['data']).length)).toEqual(sizes);
  // Joined in order, the pieces are the JSON text of the data; a single piece need not be valid
  // JSON.
  expect(JSON.parse(pieces.map((piece) => piece['data']).join(''))).toBe(data);
  expect(pieces.every((piece) => piece['packet_max'] === sizes.length)).toBe(true);
  expect(new Set(pieces.map((piece) => piece['chunk_token'])).size).toBe(1);
  expect(packets()[0]).toMatchObject({ velmora: 'v' });
  expect(progress.at(-1)).toBe(`${sizes.length}/${sizes.length}`);
});

test('a packet without its confirmation is sent again; a cancelled upload ends', async () => {
  const { handler, packets, progress } = await upload(150, (attempt) => attempt > 0);
  const numbers = packets().map((packet) => (packet.data as { packet_nr: number }).packet_nr);
  // 150 characters make the pieces 0, 1 and 2. Piece 0 goes out twice because its first reply
  // confirms nothing, and the progress moves only with a confirmation.
  expect(numbers).toEqual([0, 0, 1, 2]);
  expect(progress).toEqual(['1/3', '2/3', '3/3']);

  handler.sendPackets({ cmd: 'SAVE_IMAGE', data: 'x' }, 100, () => undefined);
  await later(0.1);
  handler.cancelSendPackets();
  await later(60);
  // Four packets of the first upload and one of the second: after the cancellation neither a
  // repetition nor the closing piece follows.
  expect(packets()).toHaveLength(5);
});

test('an upload that is interrupted begins anew, as the server forgets the pieces', async () => {
  const { handler, server, peer, state } = await connected();
  const progress: string[] = [];
  // 148 characters and two quotation marks make 150, so three pieces of 100, 50 and 0.
  handler.sendPackets({ cmd: 'SAVE_IMAGE', data: 'x'.repeat(148) }, 100, (done, total) => {
    progress.push(`${done}/${total}`);
  });
  const pieces = ({ heard }: typeof server) =>
    heard
      .filter(({ cmd }) => cmd === 'SAVE_IMAGE')
      .map(({ data }) => data as { packet_nr: number });
  const confirm = (to: typeof server) => {
    // The latest packet is the one that waits for its confirmation.
    const { token, data } = to.heard.findLast(({ cmd }) => cmd === 'SAVE_IMAGE') ?? {};
    const { packet_nr } = data as { packet_nr: number };
    to.say({ cmd: 'SAVE_IMAGE', token, message: 'SUCCESS', data: { packet_nr } });
  };
  await later(0.1);
  // Confirms piece 0, which sends piece 1; the connection is lost before that one is confirmed.
  confirm(server);
  server.hangUp();
  await later(2);
  const next = peer().accept();
  state.online = 'LOGGED_IN_ONLINE';
  await later(3);
  // No time passes between the confirmations, so each has to send the next piece at once for the
  // following one to find it.
  for (let piece = 0; piece < 3; piece++) confirm(next);
  await later(60);
  const [first, second] = [pieces(server), pieces(next)];
  expect(first).toMatchObject([{ packet_nr: 0 }, { packet_nr: 1 }]);
  expect(second).toMatchObject([{ packet_nr: 0 }, { packet_nr: 1 }, { packet_nr: 2 }]);
  const tokens = [...first, ...second].map(
    (piece) => (piece as object as Record<string, unknown>)['chunk_token'],
  );
  // Each run has a token of its own, so pieces of the broken run cannot be counted towards the new
  // one.
  expect(new Set(tokens).size).toBe(2);
  // The 0/3 takes the display back to the start when the upload begins anew.
  expect(progress).toEqual(['1/3', '0/3', '1/3', '2/3', '3/3']);
});
