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
    if (state === 'OUTER') bus.post('INNER', 1);
  });
  const heard = listen(bus);
  bus.post('OUTER');
  expect(heard).toEqual(['INNER 1', 'OUTER null']);
});

it('A subscriber that fails keeps the message from nobody', () => {
  const bus = new MessageBus();
  const fail = vi.fn(() => {
    throw new Error('broken screen');
  });
  bus.messages.subscribe(fail);
  const heard = listen(bus);
  bus.post('A');
  bus.post('B');
  expect(heard).toEqual(['A null', 'B null']);
  expect(fail).toHaveBeenCalledTimes(2);
  expect(() => vi.runAllTimers()).toThrow('broken screen');
  vi.clearAllTimers();
});

it('Requests within the delay end in one post with the data of the first', () => {
  const bus = new MessageBus();
  const heard = listen(bus);
  for (let request = 0; request < 10; request++) {
    bus.postLater('CHANGED', request, 3000);
    vi.advanceTimersByTime(299);
  }
  expect(heard).toEqual([]);
  vi.advanceTimersByTime(10);
  expect(heard).toEqual(['CHANGED 0']);
  bus.postLater('CHANGED', 'next', 3000);
  vi.advanceTimersByTime(1000);
  bus.forgetRequests();
  bus.postLater('CHANGED', 'of another farm', 3000);
  vi.advanceTimersByTime(2500);
  bus.postLater('CHANGED', 'late', 3000);
  vi.runAllTimers();
  expect(heard).toEqual(['CHANGED 0', 'CHANGED next', 'CHANGED of another farm']);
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
