import { expect, test } from 'vitest';
import type { Config } from '../app/config';
import type { LoadingScreenState } from '../app/dialogs';
import type { ResponseCallback, ResponseState, ServerMessage } from './protocol';
import { request, type RequestOptions } from './request';
import type { WsHandler } from './ws-handler';

/** A loading screen, and a server that answers when the test says so. */
function fixture() {
  let screen: Partial<LoadingScreenState> = { state: '' };
  const callbacks: ResponseCallback[] = [];
  const config = {
    loadingscreen: () => screen,
    setLoadingScreen: (change: object) => (screen = { ...screen, ...change }),
  } as unknown as Config;
  const wsHandler = {
    sendWithResponse: (_: unknown, callback: ResponseCallback) => `N${callbacks.push(callback)}`,
  } as unknown as WsHandler;
  return {
    screen: () => screen,
    send: (options?: RequestOptions) => request(config, wsHandler, { cmd: 'A' }, options),
    answer: (reply: ServerMessage | undefined, state: ResponseState = 'SUCCESS', nr = 0) =>
      callbacks[nr]?.(reply, state),
  };
}

const hasData = ({ data }: ServerMessage) => data !== undefined;

test.each<[ServerMessage | undefined, ResponseState, RequestOptions, object, string]>([
  [{ message: 'SUCCESS', data: 5 }, 'SUCCESS', {}, { state: 'done', data: 5 }, 'SUCCESS'],
  [{ answer: 'OK' }, 'SUCCESS', {}, { state: 'done' }, 'SUCCESS'],
  [{ answer: 'SUCCESS' }, 'SUCCESS', {}, { state: 'done' }, 'SUCCESS'],
  [{ message: 'DENIED' }, 'SUCCESS', {}, { state: 'refused', word: 'DENIED' }, 'SUCCESS'],
  [{ data: 5 }, 'SUCCESS', {}, { state: 'refused', word: '' }, 'SUCCESS'],
  [{ data: 5 }, 'SUCCESS', { isDone: hasData }, { state: 'done', data: 5 }, 'SUCCESS'],
  [undefined, 'TIMEOUT', {}, { state: 'timeout' }, 'TIMEOUT'],
  [undefined, 'OFFLINE', {}, { state: 'offline' }, 'OFFLINE'],
  [undefined, 'OFFLINE', { loading: '' }, { state: 'offline' }, ''],
])('%j (%s, %j) gives %j', async (reply, state, options, outcome, shown) => {
  const { screen, send, answer } = fixture();
  const result = send(options);
  if (options.loading !== '') expect(screen()).toMatchObject({ state: 'LOADING', token: 'N1' });
  answer(reply, state);
  expect(await result).toMatchObject(outcome);
  expect(screen().state).toBe(shown);
});

test('closing the loading screen aborts the request', async () => {
  const { screen, send } = fixture();
  const result = send();
  screen().closeModal?.();
  expect(await result).toEqual({ state: 'aborted' });
});

test('a reply does not hide the wait for a later request, but a failure is always shown', () => {
  const { screen, send, answer } = fixture();
  void send();
  void send();
  void send();
  answer({ message: 'SUCCESS' });
  expect(screen()).toMatchObject({ state: 'LOADING', token: 'N3' });
  answer(undefined, 'TIMEOUT', 1);
  expect(screen().state).toBe('TIMEOUT');
});
