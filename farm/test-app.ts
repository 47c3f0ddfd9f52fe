/** An app of a few lines, with which the tests talk to the farm. */
import { strFromU8, unzlibSync } from 'fflate';
import type { Farm, Side } from './farm.ts';
import { recordOf, sentText } from './wire.ts';
import type { Message } from './wire.ts';

export const unpack = (data: unknown): unknown =>
  JSON.parse(strFromU8(unzlibSync(Buffer.from(sentText(data), 'base64'))));

/** When everything has been said that the farm says without letting time pass. */
export async function quiet(): Promise<void> {
  await Promise.resolve();
  await new Promise<void>((resolve) => process.nextTick(resolve));
}

export interface TestApp {
  /** Everything that the farm said, unpacked. */
  said: Message[];
  closed: boolean;
  send(command: Message | string): void;
  /** The reply, or nothing when the farm stays silent. */
  ask(command: Message): Promise<Message | undefined>;
}

export function connect(farm: Farm, side: Side = 'local'): TestApp | undefined {
  let token = 0;
  const peer = farm.connect(side, {
    message(text) {
      const message = recordOf(JSON.parse(text));
      const packed = message['zip'] === true || message['packed'] === 'zlib';
      app.said.push(packed ? { ...message, data: unpack(message['data']) } : message);
    },
    close: () => (app.closed = true),
  });
  const app: TestApp = {
    said: [],
    closed: false,
    send: (command) =>
      peer?.receive(typeof command === 'string' ? command : `${JSON.stringify(command)}\n`),
    async ask(command) {
      const asked = { token: `L${++token}`, ...command };
      app.send(asked);
      await quiet();
      return app.said.find((message) => message['token'] === asked.token);
    },
  };
  return peer && app;
}

export const credentials = {
  cmd: 'LOGIN',
  farm_name: 'Sonnenhof',
  user_name: 'farmer',
  password: 'farmer',
  version: '1.5.17',
};

export async function logIn(farm: Farm, side?: Side, user = 'farmer'): Promise<TestApp> {
  const app = connect(farm, side);
  const reply = await app?.ask({ ...credentials, user_name: user, password: user });
  if (reply?.['message'] !== 'SUCCESS' || !app) throw new Error('Refused');
  return app;
}
