// The relay keeps to its protocol, so that an app that misreads it sees nothing. The test speaks it
// byte by byte.
import { setImmediate } from 'node:timers/promises';
import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { credentials, logIn, unpack } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { machinesIn } from '../machines/devices.ts';
import type { Frame } from './relay.ts';

const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
afterEach(() => {
  farm.disturbance.mishaps = [];
  farm.hangUp('displays');
});

const devices = machinesIn(farm.home);
const macOf = (type: string) => devices.find((device) => device.type === type)?.device_mac;

interface Connection {
  said: Frame[];
  isClosed: boolean;
  send(frame: Frame): Promise<void>;
  messages(): Message[];
  /** The bytes that came in since the last call. */
  bytes(): Buffer;
}

function open(protocol: 'binary' | '', path = '/qv_websocket_vnc'): Connection {
  const said: Frame[] = [];
  const service = farm.displays.connect(path, protocol, {
    message: (frame) => void said.push(frame),
    close: () => (connection.isClosed = true),
  });
  const connection: Connection = {
    said,
    isClosed: !service,
    async send(frame) {
      service?.receive(frame);
      await setImmediate();
    },
    messages: () => said.splice(0).map((frame) => recordOf(JSON.parse(String(frame)))),
    bytes: () => Buffer.concat(said.splice(0) as Uint8Array[]),
  };
  return connection;
}

async function tokensFor(type: string, user = 'farmer'): Promise<Message> {
  const app = await logIn(farm);
  await app.ask({ ...credentials, user_name: user, password: user });
  const reply = await app.ask({ cmd: 'REQUEST_VNC_TOKEN', device_mac: macOf(type) });
  return recordOf(reply?.['data']);
}

const pictureRequest = (vnc_request_token: unknown) =>
  JSON.stringify({ cmd: 'SERVICE_REQUEST_VNC', data: { vnc_request_token } });

/** Goes through the handshake, and gives the size of the picture. */
async function greet(viewer: Connection, token: unknown): Promise<[number, number]> {
  await viewer.send(pictureRequest(token));
  expect(viewer.bytes().toString()).toBe('RFB 003.008\n');
  await viewer.send(Buffer.from('RFB 003.008\n'));
  expect([...viewer.bytes()]).toEqual([2, 19, 2]);
  await viewer.send(Buffer.from([2]));
  const challenge = [...viewer.bytes()];
  await viewer.send(Buffer.from(JSON.stringify({ cmd: 'OV_AUTHENTIFICATE', challenge })));
  expect(viewer.bytes().readUInt32BE()).toBe(0);
  await viewer.send(Buffer.from([1]));
  const init = viewer.bytes();
  return [init.readUInt16BE(0), init.readUInt16BE(2)];
}

const updateRequest = (isIncremental: boolean, width: number, height: number) => {
  const request = Buffer.alloc(10);
  request.writeUInt8(3);
  request.writeUInt8(isIncremental ? 1 : 0, 1);
  request.writeUInt16BE(width, 6);
  request.writeUInt16BE(height, 8);
  return request;
};

const key = (letter: string, isDown: boolean) =>
  Buffer.from([4, isDown ? 1 : 0, 0, 0, 0, 0, 0, letter.charCodeAt(0)]);

/** As apps press a key: "x" announces it. */
const press = (letter: string) =>
  Buffer.concat([key('x', true), key('x', false), key(letter, true), key(letter, false)]);

test('a feeder shows its screen, and what a key changes on it', async () => {
  const { vnc_request_token } = await tokensFor('API');
  const viewer = open('binary');
  const [width, height] = await greet(viewer, vnc_request_token);
  await viewer.send(updateRequest(false, width, height));
  expect(viewer.bytes().length).toBe(16 + width * height * 4);

  await viewer.send(updateRequest(true, width, height));
  // Nothing has announced this key.
  await viewer.send(key('q', true));
  await viewer.send(key('q', false));
  expect(viewer.bytes().length).toBe(0);
  await viewer.send(press('q'));
  const update = viewer.bytes();
  expect(update.length).toBe(16 + update.readUInt16BE(8) * update.readUInt16BE(10) * 4);
});

test('a viewer gets the colours in the format that it asks for', async () => {
  const viewer = open('binary');
  await greet(viewer, (await tokensFor('API'))['vnc_request_token']);
  // 16 bits, the highest byte first: 5 for red, 6 for green, 5 for blue.
  const format = [16, 16, 1, 1, 0, 31, 0, 63, 0, 31, 11, 5, 0, 0, 0, 0];
  await viewer.send(Buffer.from([0, 0, 0, 0, ...format]));
  await viewer.send(updateRequest(false, 1, 1));
  expect(viewer.bytes().readUInt16BE(16)).toBe((30 << 11) | (61 << 5) | 31);
});

test('the lamps follow the page, and a name says who presses the keys', async () => {
  const { vnc_request_token, cc_request_token } = await tokensFor('PJ');
  const control = open('');
  await control.send(JSON.stringify({ cmd: 'SERVICE_REQUEST_CC', data: { cc_request_token } }));
  expect(control.messages()).toEqual([{ event_type: 'EVENT_WELCOME' }]);
  await control.send('{"cmd":"GET_LED"}');
  expect(control.messages()).toEqual([]);
  await control.send('\n{"cmd":"PING"}\n');
  const [reply, pong] = control.messages();
  expect(pong).toEqual({ cmd: 'PONG' });
  const leds = unpack(reply?.['data']);
  // S1, S4, S5, S6, S10 and S23.
  expect(leds).toEqual({ color: 'blue', state: 0b100_0000_0000_0010_0011_1001 });

  const viewer = open('binary');
  await greet(viewer, vnc_request_token);
  // The scale needs a moment to be zeroed, and no key does anything meanwhile.
  await viewer.send(press('q'));
  expect(unpack(control.messages()[0]?.['data'])).toEqual({ color: 'blue', state: 0 });
  farm.advance(5);
  await setImmediate();
  expect(unpack(control.messages()[0]?.['data'])).toEqual(leds);

  farm.disturbance.off = [macOf('PJ') ?? ''];
  farm.advance(1);
  await setImmediate();
  farm.disturbance.off = [];
  farm.advance(1);
  expect([viewer.isClosed, control.isClosed]).toEqual([true, true]);
});

test('the relay opens nothing for a request that is not to the letter', async () => {
  const tokens = await tokensFor('API');
  const request = pictureRequest(tokens['vnc_request_token']);
  const control = JSON.stringify({
    cmd: 'SERVICE_REQUEST_CC',
    data: { cc_request_token: tokens['cc_request_token'] },
  });
  for (const [protocol, frame] of [
    ['binary', `${request}\n`],
    ['binary', request.replace(':', ': ')],
    ['binary', control],
    ['', request],
  ] as const) {
    const connection = open(protocol);
    await connection.send(frame);
    expect([frame, connection.isClosed]).toEqual([frame, true]);
  }
});

test('only who may see a machine gets its display, and only while it is on', async () => {
  expect(await tokensFor('API', 'apprentice')).toHaveProperty('vnc_request_token');
  expect(await tokensFor('PJ', 'apprentice')).toEqual({});
  expect(await tokensFor('VORDA')).toEqual({});
});

test('the demo has two terminals, which are free again when their connections end', async () => {
  const request = '{"cmd":"REQUEST_VNC","language":"de"}';
  const ask = async () => {
    const channel = open('', '/feeder_demo');
    await channel.send(request);
    return { channel, answer: channel.messages()[0] };
  };
  const [first, second, third] = [await ask(), await ask(), await ask()];
  expect(third.answer).toEqual({ cmd: 'REQUEST_FAILED' });
  const viewer = open('binary', '/feeder_demo');
  await greet(viewer, first.answer?.['vnc_request_token']);
  expect(first.channel.messages()).toMatchObject([
    { cmd: 'VNC_CONNECTED' },
    { event_type: 'EVENT_LED', data: { data: { color: 'green' } } },
  ]);

  // The first one answers the pings, the others have gone.
  farm.advance(5);
  await first.channel.send('{"cmd":"PONG"}');
  farm.advance(5);
  await setImmediate();
  expect([first, second, third].map(({ channel }) => channel.isClosed)).toEqual([
    false,
    true,
    true,
  ]);
  expect((await ask()).answer).toMatchObject({ cmd: 'REQUEST_OK' });
});
