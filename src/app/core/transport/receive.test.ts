/*
 * Feeds frames from a fake server into a connected transport and checks what each sets off, in
 * which order, and what it must leave alone. `server.say` delivers a message, `server.heard`
 * collects what the app has sent, and `notes` lists the calls to stores, posts and callbacks in
 * the order in which they happen. Several tests empty `notes` after connecting, so that only the
 * effects of the message under test are compared. Most comparisons take in the whole list, so an
 * additional call fails them just as an absent one does.
 */
import { strToU8, zlibSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { onlyRows } from './dispatch';
import type { ServerMessage } from './protocol';
import { connected } from './testing';

/**
 * JSON becomes UTF-8 bytes, then a zlib stream, then base64; the receiver has to undo the steps in
 * reverse. Umlauts and emoji come through only if it also decodes the bytes as UTF-8.
 */
const packed = (value: unknown) =>
  Buffer.from(zlibSync(strToU8(JSON.stringify(value)))).toString('base64');

// The order is the contract: a requester that looks into the store from its callback finds the new
// settings there already.
test('a reply is confirmed, stored and posted before its requester hears of it', async () => {
  const { handler, server, notes } = await connected();
  const token = handler.sendWithResponse({ cmd: 'GET_SETTINGS_STATION' }, () => {
    notes.push('callback');
  });
  // Emptied in place, because the spies go on pushing into this same array.
  notes.length = 0;
  // Wrapped rather than replaced: the moment of the confirmation is noted, and `server.heard`
  // still fills for the last check.
  const write = server.send;
  server.send = (text) => {
    notes.push('confirmed');
    write(text);
  };
  server.say({ cmd: 'GET_SETTINGS_STATION', token, response_farm: 7 });
  expect(notes).toEqual([
    'confirmed',
    'setSettingsStation',
    'post EVENT_SETTINGS_STATION',
    'callback',
  ]);
  // The confirmation names the confirmed token in `data`, not in `token`, and hands
  // `response_farm` back as it came.
  expect(server.heard.at(-1)).toEqual({ cmd: 'CONFIRM', data: token, response_farm: 7 });
});

// The message carries a token, yet no CONFIRM follows: the exact comparison would show it as a
// second entry.
test('"PING" is answered with "PONG" alone', async () => {
  const { server } = await connected();
  server.say({ cmd: 'PING', token: 'X1' });
  expect(server.heard).toEqual([{ cmd: 'PONG' }]);
});

test('what fails costs only its own step', async () => {
  const { handler, server, notes, dataHandler } = await connected();
  const fail = () => {
    throw new Error('broken');
  };
  // This receiver throws, and so does the callback waiting under N9; the post of the same message
  // must take place all the same.
  Object.assign(dataHandler, { receiveCalfHistory: fail });
  handler.websocket_connection_state_callback = fail;
  const heard: string[] = [];
  handler.send({ cmd: 'GET_CALF_history' }, fail, 'N9');
  server.say({ cmd: 'GET_CALF_history', token: 'N9' });
  // An ordinary request afterwards shows that the errors have left nothing behind that blocks
  // later replies.
  const token = handler.sendWithResponse({ cmd: 'A' }, (_, state) => heard.push(state));
  server.say({ cmd: 'A', token });
  expect(notes).toContain('post GET_CALF_history');
  expect(heard).toEqual(['SUCCESS']);
  server.hangUp();
  // An error that escaped from one of the calls above would have ended the test before this line;
  // it has to turn up in the log instead.
  expect(dataHandler.debugLog.mock.calls.flat().join()).toContain('broken');
});

test('packed data arrive unpacked; damaged ones are dropped with their message', async () => {
  const { handler, server, dataHandler } = await connected();
  const replies: ServerMessage[] = [];
  const data = { name: 'Kälbchen 🐄' };
  handler.send({ cmd: 'EVENT_NOTE' }, (reply) => replies.push(reply), 'N8');
  // Three kinds of damage: text that is no base64, a zlib stream cut off after 15 bytes (20 base64
  // characters), and proper base64 whose content is no zlib stream.
  for (const damaged of ['%%%', packed(data).slice(0, 20), btoa('{}')]) {
    server.say({ event_type: 'EVENT_NOTE', token: 'N8', zip: true, data: damaged });
  }
  // The one entry is the request itself, so the damaged messages are not confirmed either.
  expect(server.heard).toHaveLength(1);
  expect(replies).toEqual([]);
  // The same listener is still there, as the damaged messages have not used it up. This time
  // `packed` marks the data instead of `zip`, and the marker must be gone from what the listener
  // gets.
  server.say({ event_type: 'EVENT_NOTE', token: 'N8', packed: 'zlib', data: packed(data) });
  expect(replies).toEqual([{ event_type: 'EVENT_NOTE', token: 'N8', data }]);
  expect(dataHandler.sendMessageCallback).toHaveBeenCalledExactlyOnceWith('EVENT_NOTE', data);
});

// The rows cover cut-off JSON, JSON that is no object with fields, and fields of a wrong type,
// which are removed until only `data` is left. The last row uses names that plain objects inherit:
// a careless lookup by name would find something for them.
test.each([
  '',
  '{"cmd":"GET_LIST","tok',
  '[]',
  'null',
  '5',
  '{"cmd":5,"event_type":{},"token":["N2"],"data":{}}',
  '{"cmd":"__proto__","event_type":"constructor"}',
])('%j is a sign of life and nothing else', async (text) => {
  const { server, notes } = await connected();
  notes.length = 0;
  server.say(text);
  expect([...notes, ...server.heard]).toEqual([]);
});

// As a number the code lies far below 2^53, so parsing keeps each digit, and `String` writes it
// without an exponent. Both rows therefore end in the same text.
test.each(['276000123456789', 276000123456789])('calf %j is known by its text', async (sent) => {
  const { server, dataHandler } = await connected();
  server.say({ event_type: 'EVENT_CALF_history', CALF_iso: sent });
  const event = { event_type: 'EVENT_CALF_history', CALF_iso: '276000123456789' };
  expect(dataHandler.sendMessageCallback).toHaveBeenCalledWith(event.event_type, event);
});

test('a text of 5 MB is parsed once and handed on uncopied', async () => {
  const { handler, server } = await connected();
  const text = JSON.stringify({ cmd: 'GET_LIST', token: 'N2', data: 'x'.repeat(5e6) });
  const parse = vi.spyOn(JSON, 'parse');
  const heard: unknown[] = [];
  handler.send({ cmd: 'GET_LIST' }, (reply) => heard.push(reply), 'N2');
  // Forgets the parsing done while connecting and sending; only the arrival of the large text is
  // to be counted.
  parse.mockClear();
  server.say(text);
  // Calls and results of the spy share their index. Filtering by the text itself leaves other,
  // small uses of `JSON.parse` out of the count.
  const large = parse.mock.results.filter((_, at) => parse.mock.calls[at]?.[0] === text);
  expect(large).toHaveLength(1);
  // `toBe` asks for the same object, not an equal one: a copy made on the way would fail here. It
  // holds because `readServerMessage` corrects the parsed object in place.
  expect(heard[0]).toBe(large[0]?.value);
  parse.mockRestore();
});

// `event_type` and `cmd` are dispatched separately: the third row carries both and calls
// `receiveOptions` twice. An `event_type` without the prefix EVENT_ is posted with it, a `cmd`
// under its plain name. Device data without their fields touch neither the farm nor the devices.
test.each([
  [{ event_type: 'pj_api:list_weighing' }, ['post EVENT_pj_api:list_weighing']],
  [{ cmd: 'pj_api:list_weighing' }, ['post pj_api:list_weighing']],
  [{ event_type: 'EVENT_OPTIONS', cmd: 'GET_OPTIONS' }, ['receiveOptions', 'receiveOptions']],
  [{ cmd: 'CDM_SERVER_STATES' }, ['post CDM_SERVER_STATES']],
  [{ cmd: 'GET_DEVICES', data: {} }, []],
  [
    { cmd: 'GET_DEVICES', data: { farm_id: 4, devices: [] } },
    ['getFarmId', 'setFarmId', 'setDevices'],
  ],
])('%j goes to %j', async (message, notesExpected) => {
  const { server, notes } = await connected();
  notes.length = 0;
  server.say(message);
  expect(notes).toEqual(notesExpected);
});

// Both lists are compared whole and in order, so a question added to the change of farm has to be
// added here at its place.
test('a change of farm asks for everything anew', async () => {
  const { server, notes, peer } = await connected({ environment: 'VELMORA.LOCAL' });
  notes.length = 0;
  server.say({ cmd: 'SELECT_FARM' });
  expect(notes).toEqual(['receiveFarm', 'clearNotifications']);
  expect(peer().commands()).toEqual([
    'GET_INTERNET',
    'GET_DEVICES',
    'GET_CDM_SERVER_STATES',
    'GET_NOTIFICATIONS',
    'GET_pvn4_boxes',
    'GET_pvn4_sync_states',
    'GET_pvn4_last_boxes_events',
    'GET_pvn4_processes',
    'GET_pvn4_swget',
  ]);
});

test("an update of the farm server is shown once, and only on the farm's network", async () => {
  const update = (stage: string, velmora?: string) => ({
    cmd: 'EVENT_UPDATE_SETTINGS',
    velmora,
    data: { update: { install: { stage } } },
  });
  const local = await connected({ environment: 'VELMORA.LOCAL' });
  local.server.say(update('DONE'));
  expect(local.dialogs).toHaveLength(0);
  // Ten messages give one dialog. After it is taken off the list the next message opens it again,
  // so what counts is whether one is open, not whether one was shown before.
  for (let i = 0; i < 10; i++) local.server.say(update('INSTALL'));
  expect(local.dialogs).toHaveLength(1);
  local.dialogs.pop();
  local.server.say(update('INSTALL'));
  expect(local.dialogs).toHaveLength(1);

  // Another server of the farm can go on installing: nobody here works with it.
  local.dialogs.pop();
  local.server.say(update('INSTALL', 'other'));
  expect(local.dialogs).toHaveLength(0);

  const cloud = await connected();
  cloud.server.say(update('INSTALL'));
  expect(cloud.dialogs).toHaveLength(0);
});

// BEFORE and AFTER lie outside the recording and PING inside it; none of the three may turn up in
// the result.
test('recordings for the demo hold the answers, but no tokens and passwords', async () => {
  const { handler, server } = await connected();
  server.say({ cmd: 'BEFORE' });
  handler.startDemoJsonLog();
  // The values to hide sit at different depths, one of them in an object within a list, so
  // clearing only the top level of `data` would not do.
  const settings = { wlan: [{ password: 'hidden' }], language: 'de' };
  const link = { token: 'hidden' };
  const login = { login_token: 'hidden', session_token: 'hidden', link, settings };
  server.say({ cmd: 'LOGIN', token: 'N5', message: 'SUCCESS', data: login });
  server.say({ cmd: 'PING' });
  server.say({ cmd: 'GET_CALF_detail', data: { CALF_iso: '1' } });
  handler.stopDemoJsonLog();
  server.say({ cmd: 'AFTER' });
  // The array must have exactly this one entry. The token N5 of the envelope stays, while
  // `login_token` is replaced by a word rather than removed.
  expect(handler.demo_json_log).toMatchObject([
    { cmd: 'LOGIN', token: 'N5', data: { login_token: 'DEMO', settings: { language: 'de' } } },
  ]);
  expect(JSON.stringify(handler.demo_json_log)).not.toContain('hidden');
  // Details of a calf go to a second record, by command and as a list, and not into the log above.
  expect(handler.demo_json_log_object).toEqual({
    GET_CALF_detail: [{ cmd: 'GET_CALF_detail', data: { CALF_iso: '1' } }],
  });
});

// Merged into one object, the later EVENT_NOTE would silently replace the earlier one. The error
// names the event, so that the double row can be found.
test('two rows for one event are refused, as one of them would never be heard', () => {
  expect(() => onlyRows({ EVENT_NOTE: 1 }, { EVENT_LIST: 2, EVENT_NOTE: 3 })).toThrow('EVENT_NOTE');
});
