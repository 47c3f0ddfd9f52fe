import { expect, test, vi } from 'vitest';
import { MemoryStore } from '../../testing/test-platform';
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

/** As versions before it stored them: by the name of their user. */
function storeByName({ texts }: MemoryStore): void {
  texts.set('kept 1%20farmer/photos/1', JSON.stringify('of farmer'));
  texts.set('kept 1%20helper/photos/2', JSON.stringify('of helper'));
  const check = (token: string, CALF_iso: string, user: string, farm = '1') => ({
    cmd: 'SET_HEALTHSCORE',
    CALF_iso,
    token,
    author: { user, farm },
  });
  const buffer = {
    O1: check('O1', 'of farmer', 'farmer'),
    O2: check('O2', 'of helper', 'helper'),
    O3: check('O3', 'of another farm', 'farmer', '2'),
  };
  texts.set('OFFLINE_MESSAGE', JSON.stringify({ token: 3, buffer }));
}

const checked = () =>
  world.farm.heard().flatMap(({ cmd, CALF_iso }) => (cmd === 'SET_HEALTHSCORE' ? [CALF_iso] : []));

test('what waits for a user is his when he has been given another name', async () => {
  const app = await start();
  await logIn(app);
  await vi.advanceTimersByTimeAsync(5000);
  const store = copyOf(app.store);
  storeByName(store);
  const [farmer] = world.farm.accounts.users;
  if (farmer) farmer.user_name = 'owner';

  const next = await start({ store });
  await vi.advanceTimersByTimeAsync(11_000);
  expect(next.login.getUserName()).toBe('owner');
  expect(await photos(next)).toEqual([['1', 'of farmer']]);
  expect(checked()).toEqual(['of farmer']);
  expect(store.texts.get('OFFLINE_MESSAGE')).not.toContain('of farmer');
});

test('what was stored by name waits for the first login with it', async () => {
  const store = new MemoryStore();
  storeByName(store);
  const app = await start({ store });
  await logIn(app, 'helper');
  expect(await photos(app)).toEqual([['2', 'of helper']]);
  await vi.advanceTimersByTimeAsync(11_000);
  expect(checked()).toEqual(['of helper']);
  expect([...store.texts.keys()].filter((key) => key.startsWith('kept'))).toHaveLength(2);
});

test('a device without room says so', async () => {
  const app = await start();
  await logIn(app);
  app.store.set = () => Promise.reject(new Error('no room'));
  expect(await keptWith(app).keep('photos', '1', 'large')).toBe(false);
});
