import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SocketEvents } from '../../platform/platform';
import { DemoRelay } from './demo-relay';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open() {
  const sent: string[] = [];
  const lost = vi.fn();
  let socket: SocketEvents | undefined;
  const relay = new DemoRelay({
    sockets: {
      connect: (_, events) => {
        socket = events;
        return { isOpen: true, send: (text) => void sent.push(text), close: () => events.close() };
      },
      connectBytes: () => expect.fail(),
    },
    url: 'ws://relay',
    language: 'tr',
    lost,
  });
  socket?.open();
  return { lost, relay, say: (text: string) => socket?.message(text), sent, socket };
}

const lights = (leds?: object) => JSON.stringify({ event_type: 'EVENT_LED', data: { data: leds } });

test('it asks in the language of the user, answers each ping, and shows that all lamps are off', () => {
  const { relay, say, sent } = open();
  say('{"cmd":"PING"}');
  say('nonsense');
  expect(sent).toEqual(['{"cmd":"REQUEST_VNC","language":"tr"}', '{"cmd":"PONG"}']);
  say('{"cmd":"REQUEST_OK","vnc_request_token":"T"}');
  say(lights({ color: 'blue', state: 3 }));
  say(lights());
  expect([relay.token(), relay.leds()]).toEqual(['T', { color: 'blue', state: 3 }]);
  say(lights({ color: 'blue', state: 0 }));
  expect(relay.leds().state).toBe(0);
});

test.each([
  ['taken', '{"cmd":"REQUEST_FAILED"}'],
  ['taken', '{"cmd":"REQUEST_OK"}'],
  ['silent', ''],
  [undefined, '{"cmd":"REQUEST_OK","vnc_request_token":"T"}'],
])('the display is %s after %j', (lack, answer) => {
  const { relay, say } = open();
  expect(relay.lack()).toBeUndefined();
  say(answer);
  vi.advanceTimersByTime(20_000);
  expect(relay.lack()).toBe(lack);
});

test('only a display with lamps is lost with its relay, and none that was left', () => {
  const [dark, lit, left] = [open(), open(), open()];
  for (const { say } of [lit, left]) say(lights());
  left.relay.close();
  for (const { socket } of [dark, lit, left]) socket?.close();
  expect([dark, lit, left].map(({ lost }) => lost.mock.calls.length)).toEqual([0, 1, 0]);
  expect(dark.relay.lack()).toBe('silent');
});
