import { computed, signal } from '@angular/core';
import { beforeEach, expect, test } from 'vitest';
import { fakeServices } from '../../testing/fake-services';
import type { LoadingScreenState } from '../window/dialogs';
import { askWith, type Ask, type Command, type WaitOptions } from './ask';
import type { ResponseCallback, ResponseState, ServerMessage } from './protocol';

/** A loading screen, and a server that answers when the test says so. */
function fixture() {
  const screen = signal<LoadingScreenState>({
    state: '',
    progress_bar_current: 0,
    progress_bar_max: 0,
  });
  const sent: { cmd: string; callback: ResponseCallback }[] = [];
  const shown: string[] = [];
  const forgotten: string[] = [];
  const page = new AbortController();
  const dialogs: unknown[] = [];
  const isDemo = signal(false);
  const services = fakeServices({
    config: {
      loadingscreen: screen,
      is_demo_version: isDemo,
      openModal: (request) => dialogs.push(request),
      setLoadingScreen: (change) => {
        screen.update((state) => ({ ...state, ...change }));
        if (change.state !== undefined) shown.push(change.state);
      },
    },
    wsHandler: {
      // Like the real one it looks at signals: is the app online?
      sendWithResponse: ({ cmd }, callback) => `${screen() && 'N'}${sent.push({ cmd, callback })}`,
      clearResponseQueue: (token) => void forgotten.push(token),
    },
  });
  const answer = async (reply?: ServerMessage, state: ResponseState = 'SUCCESS', nr = 0) => {
    sent[nr]?.callback(reply, state);
    await new Promise((resolve) => setTimeout(resolve));
  };
  return {
    ask: askWith(services, page.signal),
    leave: () => page.abort(),
    screen,
    sent,
    shown,
    forgotten,
    answer,
    dialogs,
    playDemo: () => isDemo.set(true),
    close: () => screen().closeModal?.(),
  };
}

let app: ReturnType<typeof fixture>;
let ask: Ask;
beforeEach(() => {
  app = fixture();
  ask = app.ask;
});

const command = (cmd: string, more: Partial<Command> = {}): Command => ({
  message: { cmd },
  ...more,
});
const done = { message: 'SUCCESS' };

const hasData = ({ data }: ServerMessage) => data !== undefined;
const fails = () => {
  throw new Error('nonsense');
};

test.each<
  [ServerMessage | undefined, ResponseState, Partial<Command>, WaitOptions, object, string]
>([
  [{ ...done, data: 5 }, 'SUCCESS', {}, {}, { state: 'done', data: 5 }, 'SUCCESS'],
  [{ answer: 'OK' }, 'SUCCESS', {}, {}, { state: 'done' }, 'SUCCESS'],
  [{ answer: 'SUCCESS' }, 'SUCCESS', { read: () => 7 }, {}, { data: 7 }, 'SUCCESS'],
  [{ message: 'DENIED' }, 'SUCCESS', {}, {}, { state: 'refused', word: 'DENIED' }, 'SUCCESS'],
  [{ data: 5 }, 'SUCCESS', {}, {}, { state: 'refused', word: '' }, 'SUCCESS'],
  [{ data: 5 }, 'SUCCESS', { isDone: hasData }, {}, { state: 'done', data: 5 }, 'SUCCESS'],
  [{ ...done, data: 5 }, 'SUCCESS', { read: fails }, {}, { state: 'refused' }, 'SUCCESS'],
  [undefined, 'TIMEOUT', {}, {}, { state: 'timeout' }, 'TIMEOUT'],
  [undefined, 'TIMEOUT', {}, { tellSilence: false }, { state: 'timeout' }, 'SUCCESS'],
  [undefined, 'OFFLINE', {}, {}, { state: 'offline' }, 'OFFLINE'],
  [undefined, 'OFFLINE', {}, { loading: '' }, { state: 'offline' }, ''],
])('%j (%s) to %o, asked with %o, gives %o', async (reply, state, more, options, answer, shown) => {
  const result = ask(command('A', more), options);
  expect(app.screen().state).toBe(options.loading ?? 'LOADING');
  await app.answer(reply, state);
  expect(await result).toMatchObject(answer);
  expect(app.screen().state).toBe(shown);
});

test('a refusal that the page has no words for is told with its command, a success is not', async () => {
  void ask(command('A'), { tellRefusal: true });
  void ask(command('B'), { tellRefusal: true });
  await app.answer(done);
  expect(app.dialogs).toEqual([]);
  await app.answer({ message: 'DENIED' }, 'SUCCESS', 1);
  expect(app.dialogs).toMatchObject([{ refusal: { message: { cmd: 'B' }, word: 'DENIED' } }]);
});

test('a reply does not hide the wait for a later request, but a failure is always shown', async () => {
  for (const cmd of 'ABC') void ask(command(cmd));
  await app.answer(done);
  expect(app.screen().state).toBe('LOADING');
  await app.answer(undefined, 'TIMEOUT', 1);
  expect(app.screen().state).toBe('TIMEOUT');
});

test('the cancel button of a save stops the commands that would follow', async () => {
  const save = ask.together(async (ask) => [await ask(command('A')), await ask(command('B'))]);
  app.close();
  expect(await save).toEqual([{ state: 'aborted' }, { state: 'aborted' }]);
  expect(app.sent.map(({ cmd }) => cmd)).toEqual(['A']);
  expect(app.forgotten).toEqual(['N1']);
});

test('a question ends with its page; a change goes on, and tells when it fails', async () => {
  const question = ask(command('GET_A'));
  const change = ask.together(async (ask) => [await ask(command('B')), await ask(command('C'))]);
  app.leave();
  expect(await question).toEqual({ state: 'aborted' });
  expect(app.screen().state).toBe('SUCCESS');

  await app.answer(done, 'SUCCESS', 1);
  await app.answer(undefined, 'TIMEOUT', 2);
  expect((await change).map(({ state }) => state)).toEqual(['done', 'timeout']);
  expect(app.shown).toEqual(['LOADING', 'LOADING', 'SUCCESS', 'TIMEOUT']);
});

test('a save in which two machines stay silent tells so once', async () => {
  const commands = ['A', 'B', 'C'].map((cmd) => command(cmd));
  const save = ask.together((ask) => Promise.all(commands.map(ask)));
  await app.answer(undefined, 'TIMEOUT', 0);
  await app.answer(undefined, 'TIMEOUT', 2);
  await app.answer(done, 'SUCCESS', 1);
  expect((await save).map(({ state }) => state)).toEqual(['timeout', 'done', 'timeout']);
  expect(app.shown).toEqual(['LOADING', 'TIMEOUT']);
});

test('a command sent while signals are watched does not run again when they change', () => {
  const watching = computed(() => {
    void ask(command('A'), { loading: '' });
    return app.sent.length;
  });
  watching();
  app.screen.update((state) => ({ ...state }));
  expect(watching()).toBe(1);
});

test('the demo says at once that it saves nothing, and a question still waits for its answer', async () => {
  app.playDemo();
  const save = ask.together((ask) => Promise.all([ask(command('SET_A')), ask(command('SET_B'))]));
  expect(await save).toMatchObject([{ state: 'refused', word: 'DEMO' }, { state: 'refused' }]);
  expect(app.forgotten).toEqual(['N1', 'N2']);
  expect(app.dialogs).toMatchObject([{ content: 'demo_saves_nothing' }]);
  expect(app.screen().state).toBe('SUCCESS');

  const question = ask(command('GET_A'));
  await app.answer({ ...done, data: 5 }, 'SUCCESS', 2);
  expect(await question).toMatchObject({ data: 5 });
});
