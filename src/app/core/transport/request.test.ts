/*
 * Checks which outcome `request` gives for each way a request can end, and what the loading screen
 * shows during and after it. The fixture stands in for both the configuration and the handler:
 * sending only stores the callback, and a test plays the server by calling `answer`. All requests
 * of one fixture share a single loading screen, which the latest one takes over.
 */
import { expect, test } from 'vitest';
import type { Config } from '../app/config';
import type { LoadingScreenState, ModalRequest } from '../app/dialogs';
import type { ResponseCallback, ResponseState, ServerMessage } from './protocol';
import { request, type RequestOptions } from './request';
import type { WsHandler } from './ws-handler';

/** A loading screen, and a server that answers when the test says so. */
function fixture() {
  // Each change puts a new object here, so tests get a function that reads the current one.
  let screen: Partial<LoadingScreenState> = { state: '' };
  const callbacks: ResponseCallback[] = [];
  const dialogs: ModalRequest[] = [];
  const config = {
    loadingscreen: () => screen,
    openModal: (dialog: ModalRequest) => dialogs.push(dialog),
    // Merges, so fields that a change does not name stay. `request` depends on it: setting the
    // token must keep `closeModal`, by which it recognises its own screen.
    setLoadingScreen: (change: object) => (screen = { ...screen, ...change }),
  } as unknown as Config;
  const wsHandler = {
    // `push` returns the new length: the first request gets N1 and is answered as number 0, the
    // second N2 as number 1.
    sendWithResponse: (_: unknown, callback: ResponseCallback) => `N${callbacks.push(callback)}`,
  } as unknown as WsHandler;
  return {
    dialogs,
    screen: () => screen,
    send: (options?: RequestOptions) => request(config, wsHandler, { cmd: 'A' }, options),
    answer: (reply: ServerMessage | undefined, state: ResponseState = 'SUCCESS', nr = 0) =>
      callbacks[nr]?.(reply, state),
  };
}

const hasData = ({ data }: ServerMessage) => data !== undefined;

// The last column is what the screen shows in the end. It is SUCCESS for refusals too, since the
// state only says that a reply came. `{ data: 5 }` has no result word and counts as refused, until
// `isDone` judges it by its data. With an empty `loading` even OFFLINE leaves the screen alone.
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

test('a refusal that the page has no words for is told, a success is not', () => {
  const { dialogs, send, answer } = fixture();
  // Not awaited: the request is sent, and later answered, synchronously, so the dialogs can be
  // counted at once.
  void send({ tellRefusal: true });
  void send({ tellRefusal: true });
  answer({ message: 'SUCCESS' });
  expect(dialogs).toHaveLength(0);
  answer({ message: 'DENIED' }, 'SUCCESS', 1);
  expect(dialogs).toHaveLength(1);
});

test('closing the loading screen aborts the request', async () => {
  const { screen, send } = fixture();
  const result = send();
  // The screen holds the `abort` of the request. It settles the promise, and a reply that came
  // later could no longer change the outcome.
  screen().closeModal?.();
  expect(await result).toEqual({ state: 'aborted' });
});

test('a reply does not hide the wait for a later request, but a failure is always shown', () => {
  const { screen, send, answer } = fixture();
  void send();
  void send();
  void send();
  // The first request no longer owns the screen, whose `closeModal` belongs to the third, so its
  // success changes nothing there.
  answer({ message: 'SUCCESS' });
  expect(screen()).toMatchObject({ state: 'LOADING', token: 'N3' });
  // The second does not own it either, but a state other than SUCCESS is written regardless,
  // although the third still waits.
  answer(undefined, 'TIMEOUT', 1);
  expect(screen().state).toBe('TIMEOUT');
});
