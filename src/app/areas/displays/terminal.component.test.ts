import { expect, onTestFinished, test, vi } from 'vitest';
import { fakeLayout } from '../../testing/fake-layout';
import { Terminal } from './terminal';

/** The end of a connection at which a machine speaks. */
class Machine {
  binaryType = '';
  protocol = '';
  readyState = 0;
  onopen?: () => void;
  onclose?: (event: object) => void;
  onerror?: () => void;
  onmessage?: (event: { data: Uint8Array }) => void;
  /** What it has heard since it spoke last. */
  heard = '';
  private readonly listeners: (() => void)[] = [];

  addEventListener(_: 'message', listener: () => void): void {
    this.listeners.push(listener);
  }

  send(bytes: Uint8Array): void {
    this.heard += String.fromCharCode(...bytes);
  }

  close(): void {
    this.readyState = 3;
    this.onclose?.({});
  }

  say(...parts: (string | number[])[]): string {
    this.heard = '';
    for (const tell of this.listeners) tell();
    const text = parts.map((part) =>
      typeof part === 'string' ? part : String.fromCharCode(...part),
    );
    this.onmessage?.({ data: Uint8Array.from(text.join(''), (letter) => letter.charCodeAt(0)) });
    return this.heard;
  }
}

async function connect(version = '003.008', password?: string) {
  fakeLayout();
  vi.spyOn(console, 'error').mockReturnValue();
  const { RelayClient } = await import('./relay-client');
  const machine = new Machine();
  const client = new RelayClient(document.body, machine as unknown as WebSocket, {
    credentials: { password },
  });
  onTestFinished(() => client.disconnect());
  const events: string[] = [];
  for (const name of ['connect', 'credentialsrequired', 'disconnect'])
    client.addEventListener(name, () => void events.push(name));
  machine.readyState = 1;
  machine.onopen?.();
  expect(machine.say(`RFB ${version}\n`)).toBe(`RFB ${version}\n`);
  return { client, events, machine };
}

const challenge = [...Array(16).keys()];
const answer = `{"cmd":"OV_AUTHENTIFICATE","challenge":[${challenge.join()}]}`;

test.each([
  [[2, 16, 22, 1], 1],
  [[6, 19, 2, 30, 113], 2],
  [[2, 16], 16],
])('of the security types %j it takes %i', async (offered, taken) => {
  const { machine } = await connect();
  expect(machine.say([offered.length, ...offered])).toBe(String.fromCharCode(taken));
});

test.each([
  ['003.008', [3, 6, 19, 30]],
  ['003.003', [0, 0, 0, 30]],
])('version %s with only other security types (%j) ends the connection', async (version, types) => {
  const { events, machine } = await connect(version);
  machine.say(types);
  expect(events).toEqual(['disconnect']);
});

test('the relay answers for the password, also where it is asked for in a roundabout way', async () => {
  const { machine } = await connect('003.008', 'abc');
  machine.say([1, 2]);
  expect(machine.say(challenge.slice(0, 9))).toBe('');
  expect(machine.say(challenge.slice(9))).toBe(answer);

  const { machine: other } = await connect('003.008', 'abc');
  other.say([1, 16]);
  other.say([0, 0, 0, 0]);
  other.say([0, 0, 0, 2], [0, 0, 0, 129], 'TGHTULGNAUTH', [0, 0, 0, 2], 'STDVVNCAUTH_');
  expect(other.say(challenge)).toBe(answer);
});

/** What the machine has heard of its keys: "+" for down, "-" for up. */
function keysIn(heard: string): string {
  const bytes = Array.from(heard, (letter) => letter.charCodeAt(0));
  const keys = [];
  for (let at = 0; at < bytes.length; at += 8) {
    expect(bytes[at]).toBe(4);
    keys.push((bytes[at + 1] ? '+' : '-') + String.fromCharCode(bytes[at + 7] ?? 0));
  }
  return keys.join(' ');
}

function terminalOf(machine: Machine) {
  fakeLayout();
  const nothing = () => undefined;
  const context = new Proxy({}, { get: () => nothing, set: () => true });
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never);
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/png;base64,');
  const lost = vi.fn();
  const announced = vi.fn();
  const terminal = new Terminal({
    sockets: { connect: () => expect.fail(), connectBytes: () => machine as unknown as WebSocket },
    url: 'ws://relay',
    vnc_request_token: 'T',
    password: 'abc',
    target: document.body,
    announced,
    lost,
  });
  return { announced, lost, terminal };
}

test('a relay that takes the connection and then says nothing is given up', async () => {
  const machine = new Machine();
  const { lost, terminal } = terminalOf(machine);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  await terminal.open();
  machine.readyState = 1;
  machine.onopen?.();
  await vi.advanceTimersByTimeAsync(9000);
  machine.say('RFB 003.008\n');
  await vi.advanceTimersByTimeAsync(9000);
  expect(lost).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(4000);
  expect(lost.mock.calls).toEqual([[false]]);
});

/** Until the machine tells how large its picture is. */
async function greet(machine: Machine, terminal: Terminal): Promise<void> {
  await terminal.open();
  machine.readyState = 1;
  machine.onopen?.();
  machine.say('RFB 003.008\n');
  machine.say([1, 1]);
  machine.say([0, 0, 0, 0]);
}

const format = [32, 24, 0, 1, 0, 255, 0, 255, 0, 255, 16, 8, 0, 0, 0, 0];
const sizeOf = (width: number, height: number) =>
  [width, height].flatMap((side) => [side >> 8, side & 255]);
const showPicture = (machine: Machine, width = 8, height = 8) =>
  machine.say(sizeOf(width, height), format, [0, 0, 0, 0]);

test.each([
  ['at once', (machine: Machine) => showPicture(machine, 16_000, 16_000)],
  [
    'later',
    (machine: Machine) => {
      showPicture(machine);
      // One part of its picture is news of another size.
      machine.say([0, 0, 0, 1, 0, 0, 0, 0], sizeOf(100, 4097), [255, 255, 255, 33]);
    },
  ],
])('a display that claims to be huge %s is left before it takes all memory', async (_, claim) => {
  const said = vi.spyOn(console, 'error').mockReturnValue();
  const machine = new Machine();
  const { lost, terminal } = terminalOf(machine);
  await greet(machine, terminal);
  claim(machine);
  expect(terminal.isLive()).toBe(false);
  expect(lost).toHaveBeenCalledOnce();
  const sides = Array.from(document.querySelectorAll('canvas'), ({ width, height }) => [
    width,
    height,
  ]);
  expect(Math.max(...sides.flat())).toBeLessThanOrEqual(4096);
  expect(said.mock.calls.join()).toMatch(/\d+ × \d+ px/);
});

/** Gives false where the page does not get it any more. */
const onPicture = (event: Event) =>
  [...document.querySelectorAll('div > canvas')].at(-1)?.dispatchEvent(event);

/** What the machine has heard of its screen: which buttons were down, each time. */
function buttonsIn(heard: string): number[] {
  const bytes = Array.from(heard, (letter) => letter.charCodeAt(0));
  return bytes.filter((_, at) => at % 6 === 1);
}

test.each([
  ['a tap', { way: 0, time: 50 }, true],
  ['a slow press', { way: 0, time: 3000 }, true],
  ['a thumb that trembles', { way: 6, time: 200 }, true],
  ['a flick', { way: 60, time: 100 }, false],
  ['a thumb that stops the page as it glides', { way: 0, time: 50, glides: true }, false],
])('%s on the picture, %j, presses the machine: %s', async (_, touched, presses) => {
  const { way, time, glides }: { way: number; time: number; glides?: boolean } = touched;
  const machine = new Machine();
  const { terminal } = terminalOf(machine);
  await greet(machine, terminal);
  showPicture(machine);
  machine.heard = '';
  const touch = (type: string, clientY: number, cancelable = true) => {
    const touches = type === 'touchend' ? [] : [{ clientX: 3, clientY }];
    return onPicture(Object.assign(new Event(type, { cancelable }), { touches }));
  };

  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The page would not scroll if these were kept from it.
  expect([touch('touchstart', 5, !glides), touch('touchmove', 5 + way)]).toEqual([true, true]);
  await vi.advanceTimersByTimeAsync(time);
  touch('touchend', 5 + way);
  await vi.advanceTimersByTimeAsync(1000);
  expect(buttonsIn(machine.heard)).toEqual(presses ? [0, 1, 0] : []);
});

test('a wheel scrolls the page and leaves the machine alone', async () => {
  const machine = new Machine();
  const { terminal } = terminalOf(machine);
  await greet(machine, terminal);
  showPicture(machine);
  machine.heard = '';
  expect(onPicture(new WheelEvent('wheel', { deltaY: 300, cancelable: true }))).toBe(true);
  expect(machine.heard).toBe('');
});

test('a press is announced, quick ones all count, and whoever leaves lets go of the keys', async () => {
  const machine = new Machine();
  const { announced, lost, terminal } = terminalOf(machine);
  await greet(machine, terminal);
  await terminal.press(0x37);
  expect(machine.heard).toBe('\x01');
  expect(terminal.picture()).toBeUndefined();
  showPicture(machine);
  expect(terminal.isLive()).toBe(true);
  expect(terminal.picture()).toBeDefined();

  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  machine.heard = '';
  void terminal.press(0x37);
  await vi.advanceTimersByTimeAsync(100);
  void terminal.press(0x38);
  await vi.advanceTimersByTimeAsync(600);
  expect(keysIn(machine.heard)).toBe('+x +x -x +7 -x +8 -7 -8');

  machine.heard = '';
  void terminal.press(0x39);
  await vi.advanceTimersByTimeAsync(250);
  terminal.close();
  await vi.advanceTimersByTimeAsync(4000);
  expect(keysIn(machine.heard)).toBe('+x -x +9 -9');
  expect([announced.mock.calls.length, lost.mock.calls.length]).toEqual([3, 0]);
});
