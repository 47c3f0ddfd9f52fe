import { strToU8, zlibSync } from 'fflate';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CommandMessage, ServerMessage } from './protocol';
import { transport, type FixtureOptions } from './testing';

const now = 1_800_000_000;
const day = 86400;

beforeEach(() => void vi.useFakeTimers({ now: now * 1000 }));
afterEach(() => void vi.useRealTimers());

const pack = (set: unknown) =>
  Buffer.from(zlibSync(strToU8(JSON.stringify(JSON.stringify(set))))).toString('base64');

const calf = (CALF_iso: string | number, name: string) => ({
  cmd: 'GET_CALF_detail',
  api: 'a',
  feeder: 'f',
  data: { CALF_iso, name },
});

const set = {
  demo_data_timestamp: 42,
  events: { note: { message: { event_type: 'EVENT_NOTE', data: 'hello' } }, empty: {} },
  commands: {
    LOGIN: {
      message: {
        cmd: 'LOGIN',
        data: { user_name: 'Demo', language: 'en', settings: { language: 'en', speed: 1 } },
      },
    },
  },
  all_in_one_commands: {
    GET_VISITS: {
      dataset_timestamp: now - day,
      modify_timestamp_fields: { start: true, end: true, kept: false },
      message: [
        { cmd: 'GET_VISITS', data: [{ start: now - day - 1000, end: null, kept: 5 }] },
        { event_type: 'EVENT_LIST', data: { deep: { start: String(now - day) } } },
      ],
    },
    GET_archive_process: {
      dataset_timestamp: now - 3 * day,
      modify_timestamp_fields: { start: true, timestamp: true },
      message: { data: { start: now - 5 * day, dosings: [{ timestamp: now - 5 * day + 60 }] } },
    },
  },
  commands_for_multiple_requests: {
    GET_CALF_detail: {
      find_by: ['api', 'feeder', 'CALF_iso', 'STATION'],
      messages: [calf(7, 'number'), calf('7', 'text'), calf('7', 'second')],
    },
    GET_CALF_summaries: {
      find_by: ['CALF_iso', 'feeder'],
      messages: [
        { data: { 8: 'eight' }, vorda_feeder: 'v' },
        { data: { 9: 'nine' }, vorda_feeder: 'v' },
      ],
    },
    GET_EXPORT_STATE: { find_by: ['api'], messages: [{ api: 'b', data: 'export of b' }] },
    GET_pvn4_box: {
      find_by: ['box_id'],
      dataset_timestamp: 5,
      modify_timestamp_fields: { birth: true, timestamp: true },
      messages: [
        { data: { box_id: 3, birth: now - 9 * day, dosings: [{ timestamp: now - 2 * day }] } },
      ],
    },
  },
};

/** Starts the demo; the relay answers with `reply`, or not at all. */
async function demo(reply?: Record<string, unknown>, options: FixtureOptions = {}) {
  const app = transport({ environment: 'VELMORA.APP', online: 'LOGGED_OUT_OFFLINE', ...options });
  await app.handler.startUp();
  const started = app.handler.initDemo('Demo');
  await vi.advanceTimersByTimeAsync(0);
  const relay = app.peer('relay');
  if (reply) relay.accept().say({ cmd: 'GET_DEMO_DATA', ...reply });
  await vi.advanceTimersByTimeAsync(reply ? 0 : 30000);
  const ask = (message: CommandMessage) => {
    const replies: ServerMessage[] = [];
    app.handler.sendWithResponse(message, (answer) => answer && replies.push(answer));
    return replies[0];
  };
  return { ...app, relay, ask, isStarted: await started };
}

test('the demo starts from the relay, keeps its data set and looks connected', async () => {
  const data = pack(set);
  const stored = { DEMO_DATA: 'older', DEMO_DATA_TIMESTAMP: 41 };
  const app = await demo({ data, user_name: 'FAIR' }, { stored });
  expect(app.isStarted).toBe(true);
  expect(app.relay.heard).toEqual([
    { cmd: 'GET_DEMO_DATA', demo_data_timestamp: 41, user_name: 'Demo' },
  ]);
  expect(app.relay.isClosed).toBe(true);
  expect(stored).toEqual({ DEMO_DATA: data, DEMO_DATA_TIMESTAMP: 42 });
  expect(app.handler.getCloudServerState()).toBe('CONNECTED');
  expect(app.state.online).toBe('LOGGED_OUT_ONLINE');
  expect(app.notes.filter((note) => note === 'post EVENT_NOTE')).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(5000);
  expect(app.notes.filter((note) => note === 'post EVENT_NOTE')).toHaveLength(2);

  const login = app.ask({ cmd: 'LOGIN', demo_language_override: 'de' });
  expect(login?.data).toEqual({
    user_name: 'Fair',
    language: 'de',
    settings: { language: 'de', speed: 1 },
  });
});

test('without the relay the stored data set serves', async () => {
  const app = await demo(undefined, { stored: { DEMO_DATA: pack(set) } });
  expect(app.isStarted).toBe(true);
  expect(app.ask({ cmd: 'LOGIN' })?.data).toMatchObject({ user_name: 'Demo', language: 'en' });
});

test('a damaged data set is thrown away, so that the next start fetches it anew', async () => {
  const stored = { DEMO_DATA: pack(set).slice(0, 99), DEMO_DATA_TIMESTAMP: 42 };
  const app = await demo({}, { stored });
  expect(app.isStarted).toBe(false);
  expect(stored).toEqual({});
  const again = app.handler.initDemo('Demo');
  await vi.advanceTimersByTimeAsync(0);
  const relay = app.peer('relay').accept();
  expect(relay.heard[0]).not.toHaveProperty('demo_data_timestamp');
  relay.say({ cmd: 'GET_DEMO_DATA', data: pack(set) });
  expect(await again).toBe(true);
});

test('who turns to a real farm while the data set is loading stays there', async () => {
  const app = transport({ environment: 'VELMORA.APP' });
  await app.handler.startUp();
  const started = app.handler.initDemo('Demo');
  await vi.advanceTimersByTimeAsync(0);
  app.handler.setVelmoraConnectionType('CLOUD');
  app
    .peer('relay')
    .accept()
    .say({ cmd: 'GET_DEMO_DATA', data: pack(set) });
  expect(await started).toBe(false);
  expect(app.login.setOnlineState).not.toHaveBeenCalled();
});

test('answers take over the address of the request, and their times are of today', async () => {
  const { ask, handler, dataHandler } = await demo({ data: pack(set) });
  const lists: ServerMessage[] = [];
  Object.assign(dataHandler, { receiveCalvesList: (list: ServerMessage) => lists.push(list) });
  const reply = ask({ cmd: 'GET_VISITS', api: 'x', CALF_iso: '5' });
  expect(reply).toEqual({
    cmd: 'GET_VISITS',
    api: 'x',
    CALF_iso: '5',
    token: 'N2',
    data: [{ start: now - 1000, end: null, kept: 5 }],
  });
  expect(lists).toMatchObject([{ token: 'N2', data: { deep: { start: now } } }]);
  handler.send({ cmd: 'UNKNOWN' }, () => expect.unreachable());
  expect(ask({ cmd: 'constructor' })).toBeUndefined();
});

test.each([
  ['the first with the same fields', { cmd: 'GET_CALF_detail', CALF_iso: '7' }, 'text'],
  ['none of another calf', { cmd: 'GET_CALF_detail', CALF_iso: '8' }, undefined],
])('of several answers the demo gives %s', async (_, request, name) => {
  const { ask } = await demo({ data: pack(set) });
  const reply = ask({ ...request, api: 'a', feeder: 'f', STATION: 3 });
  expect((reply?.data as { name: string } | undefined)?.name).toBe(name);
});

test('the fields of an answer may stand in its data, the fields of a request too', async () => {
  const { ask } = await demo({ data: pack(set) });
  const summary = { cmd: 'GET_CALF_summaries', CALF_iso: '9', vorda_feeder: 'v' };
  expect(ask(summary)?.data).toEqual({ 9: 'nine' });
  const state = { cmd: 'GET_EXPORT_STATE', api: 'a', export_device: { api: 'b' } };
  expect(ask(state)?.data).toBe('export of b');
  expect(ask({ cmd: 'GET_pvn4_box', data: { box_id: 3 } })?.data).toEqual({
    box_id: 3,
    birth: now - 7 * day,
    dosings: [{ timestamp: now }],
  });
});

test('the one recorded process begins when the process began that somebody opens', async () => {
  const { ask } = await demo({ data: pack(set) });
  const data = { dataset_timestamp: now - 3 * day, start_timestamp: now - 500 };
  expect(ask({ cmd: 'GET_archive_process', data })?.data).toEqual({
    start: now - 500,
    dosings: [{ timestamp: now - 440 }],
  });
});
