// The relay keeps to its protocol, so that an app that misreads it sees nothing. The test speaks it
// byte by byte.
import { setImmediate } from 'node:timers/promises';
import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn } from '../../test-app.ts';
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

async function tokensFor(type: string, user?: string): Promise<Message> {
  const app = await logIn(farm);
  if (user)
    await app.ask({ cmd: 'LOGIN', farm_name: 'Sonnenhof', user_name: user, password: user });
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

const key = (symbol: number, isDown: boolean) => {
  const event = Buffer.from([4, isDown ? 1 : 0, 0, 0, 0, 0, 0, 0]);
  event.writeUInt32BE(symbol, 4);
  return event;
};

/** As apps press a key: "x" announces it. */
const press = (symbol: number) =>
  Buffer.concat([key(0x78, true), key(0x78, false), key(symbol, true), key(symbol, false)]);

test('a feeder shows its screen, and what a key changes on it', async () => {
  const tokens = await tokensFor('API');
  const viewer = open('binary');
  const [width, height] = await greet(viewer, tokens['vnc_request_token']);
  await viewer.send(updateRequest(false, width, height));
  const whole = viewer.bytes();
  expect(whole.length).toBe(16 + width * height * 4);

  await viewer.send(updateRequest(true, width, height));
  await viewer.send(key('q'.charCodeAt(0), true));
  expect(viewer.bytes().length).toBe(0);
  await viewer.send(press('q'.charCodeAt(0)));
  const update = viewer.bytes();
  expect(update.length).toBe(16 + update.readUInt16BE(8) * update.readUInt16BE(10) * 4);

  const again = open('binary');
  await again.send(pictureRequest(tokens['vnc_request_token']));
  expect(again.isClosed).toBe(true);
});
