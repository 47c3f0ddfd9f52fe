import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SocketEvents } from '../../platform/platform';
import { ControlChannel } from './control-channel';
import { colourOf, displayKeys } from './display-keys';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A channel whose relay does what the test says. */
function open() {
  const sent: string[] = [];
  const lost = vi.fn();
  let relay: SocketEvents | undefined;
  let isOpen = true;
  const channel = new ControlChannel({
    sockets: {
      connect: (_, events) => {
        relay = events;
        const close = () => void (isOpen = false);
        return { isOpen, send: (text) => void (isOpen && sent.push(text)), close };
      },
      connectBytes: () => expect.fail(),
    },
    url: 'ws://relay',
    cc_request_token: 'T',
    unpack: (message) => message,
    lost,
  });
  relay?.open();
  const say = (message: object) => relay?.message(JSON.stringify(message));
  return { channel, lost, relay, say, sent };
}

const data = { color: 'green', state: 5 };

test('it names its session, asks for the lamps once it is welcome, and then pings', () => {
  const { say, sent } = open();
  say({ event_type: 'EVENT_WELCOME' });
  vi.advanceTimersByTime(2000);
  expect(sent).toEqual([
    '{"cmd":"SERVICE_REQUEST_CC","data":{"cc_request_token":"T"}}',
    '{"cmd":"GET_LED"}\n',
    '{"cmd":"PING"}\n',
  ]);
});

test.each([
  [{ cmd: 'GET_LED', data }, 1],
  [{ cmd: 'GET_LED', data: { ...data, state: 0 } }, 0],
  [{ event_type: 'EVENT_LED', data }, 0],
])('a machine that has said %j counts as lost %i times when the channel ends', (said, times) => {
  const { lost, relay, say } = open();
  say(said);
  relay?.close();
  relay?.close();
  expect(lost).toHaveBeenCalledTimes(times);
});

test('a silent relay is given up after 4 to 6 seconds, and nonsense is no sign of life', () => {
  const { lost, relay, say } = open();
  say({ cmd: 'GET_LED', data });
  vi.advanceTimersByTime(3000);
  say({ answer: 'OK' });
  vi.advanceTimersByTime(3900);
  relay?.message('nonsense');
  expect(lost).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2100);
  expect(lost).toHaveBeenCalledOnce();
});

test('a window that has slept asks first whether the relay is there', () => {
  const { lost, say } = open();
  say({ cmd: 'GET_LED', data });
  for (let minutes = 0; minutes < 2; minutes++) {
    vi.setSystemTime(Date.now() + 60_000);
    vi.advanceTimersByTime(2000);
    say({ cmd: 'PONG' });
  }
  expect(lost).not.toHaveBeenCalled();
  vi.setSystemTime(Date.now() + 60_000);
  vi.advanceTimersByTime(4000);
  expect(lost).toHaveBeenCalledOnce();
});

test('lamps light their keys, and "all off" changes nothing', () => {
  const { channel, say } = open();
  say({ event_type: 'EVENT_LED', data });
  say({ event_type: 'EVENT_LED', data: { ...data, state: 0 } });
  const lit = displayKeys.filter((key) => colourOf(key, channel.leds()) === 'green');
  expect(lit.map(({ button }) => button)).toEqual(['S1', 'S3']);
});
