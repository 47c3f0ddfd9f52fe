import { expect, test, vi } from 'vitest';
import { type App, copyOf, World } from '../../testing/world';
import { keptWith } from './kept-for-user';

const world = new World();
const { start, logIn } = world;
const photos = async (app: App) => [...(await keptWith(app).read('photos'))];

test('what the farm has not got waits for its user, who finds it in the order of its ids', async () => {
  const app = await start();
  await logIn(app);
  const kept = keptWith(app);
  expect(await kept.keep('photos', '2', { text: 'calf 2' })).toBe(true);
  await kept.keep('photos', '1', { text: 'calf 1' });
  await kept.keep('checks', '1', 'of another kind');
  const both = [
    ['1', { text: 'calf 1' }],
    ['2', { text: 'calf 2' }],
  ];
  expect(await photos(app)).toEqual(both);

  app.login.sendLogout();
  await vi.advanceTimersByTimeAsync(5000);
  expect(await photos(app)).toEqual([]);
  await logIn(app, 'helper');
  expect(await photos(app)).toEqual([]);

  const next = await start({ store: copyOf(app.store) });
  next.login.sendLogout();
  await vi.advanceTimersByTimeAsync(5000);
  await logIn(next);
  expect(await photos(next)).toEqual(both);
  await keptWith(next).drop('photos', '1');
  expect(await photos(next)).toEqual(both.slice(1));
});

test('a technician has on each farm what he made there', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  await logIn(app, 'technician');
  const turn = async (data: number) => {
    app.wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data }, () => undefined);
    await vi.advanceTimersByTimeAsync(5000);
  };
  await turn(1);
  await keptWith(app).keep('photos', '1', 'of farm 1');
  await turn(2);
  expect(await photos(app)).toEqual([]);
  await app.storage.keepFarms([]);
  await turn(1);
  expect(await photos(app)).toEqual([['1', 'of farm 1']]);
});

test('a device without room says so', async () => {
  const app = await start();
  await logIn(app);
  app.store.set = () => Promise.reject(new Error('no room'));
  expect(await keptWith(app).keep('photos', '1', 'large')).toBe(false);
});
