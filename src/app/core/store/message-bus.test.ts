import { beforeEach, expect, it, vi } from 'vitest';
import { DebugLog } from './debug-log';
import { MessageBus } from './message-bus';

beforeEach(() => void vi.useFakeTimers());

function listen(bus: MessageBus, name = ''): string[] {
  const heard: string[] = [];
  bus.messages.subscribe(({ state, data }) => heard.push(`${name}${state} ${String(data)}`));
  return heard;
}

it('A message posted while another is delivered reaches everybody first', () => {
  const bus = new MessageBus();
  bus.messages.subscribe(({ state }) => {
    if (state === 'EVENT_LOGOUT') bus.post('DELETE_CALVES_LISTS_ISO', 'c1');
  });
  const heard = listen(bus);
  bus.post('EVENT_LOGOUT');
  expect(heard).toEqual(['DELETE_CALVES_LISTS_ISO c1', 'EVENT_LOGOUT null']);
});

it('A subscriber that fails keeps the message from nobody', () => {
  const bus = new MessageBus();
  const fail = vi.fn(() => {
    throw new Error('broken screen');
  });
  bus.messages.subscribe(fail);
  const heard = listen(bus);
  bus.post('EVENT_ONLINE');
  bus.post('EVENT_OFFLINE');
  expect(heard).toEqual(['EVENT_ONLINE null', 'EVENT_OFFLINE null']);
  expect(fail).toHaveBeenCalledTimes(2);
  expect(() => vi.runAllTimers()).toThrow('broken screen');
  vi.clearAllTimers();
});

it('Requests within the delay end in one post with the data of the first', () => {
  const bus = new MessageBus();
  const heard = listen(bus);
  for (let request = 0; request < 10; request++) {
    bus.postLater('OPEN_SELECT', 3000, `${request}`);
    vi.advanceTimersByTime(299);
  }
  expect(heard).toEqual([]);
  vi.advanceTimersByTime(10);
  expect(heard).toEqual(['OPEN_SELECT 0']);
  bus.postLater('OPEN_SELECT', 3000, 'next');
  vi.advanceTimersByTime(1000);
  bus.forgetRequests();
  bus.postLater('OPEN_SELECT', 3000, 'of another farm');
  vi.advanceTimersByTime(2500);
  bus.postLater('OPEN_SELECT', 3000, 'late');
  vi.runAllTimers();
  expect(heard).toEqual(['OPEN_SELECT 0', 'OPEN_SELECT next', 'OPEN_SELECT of another farm']);
});

it('The debug log counts repeats and keeps the last hundred entries', () => {
  const log = new DebugLog();
  const entries = () => log.entries().map((entry) => `${entry.message}${entry.message_count}`);
  for (const message of ['A', 'A', 'B', 'A']) log.add(message);
  expect(entries()).toEqual(['A2', 'B1', 'A1']);
  for (let number = 0; number < 98; number++) log.add(`${number}:`);
  expect(entries()).toHaveLength(100);
  expect(entries()[0]).toBe('B1');
});
