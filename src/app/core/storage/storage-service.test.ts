// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { browserStore, browserWindowStore } from '../../platform/browser-store';
import type { KeyValueStore } from '../../platform/platform';
import { MemoryStore, testPlatform } from '../../testing/test-platform';
import { testServices } from '../../testing/test-services';

/** A storage with its wiring, and what it told on the bus. */
function storageOn(store: KeyValueStore) {
  const platform = { ...testPlatform(), store };
  const services = testServices({ platform });
  const { storage, dataHandler } = services;
  storage.initClasses(services);
  const told: unknown[] = [];
  dataHandler.getMessage().subscribe(({ state, data }) => told.push([state, data]));
  return { storage, told, hide: () => platform.report('pause') };
}

/** The browser throws when a storage is only named. */
function blockSiteData() {
  vi.stubGlobal('indexedDB', undefined);
  for (const area of ['localStorage', 'sessionStorage'] as const) {
    vi.spyOn(globalThis, area, 'get').mockImplementation(() => {
      throw new DOMException('Access is denied for this document.', 'SecurityError');
    });
  }
}

/** IndexedDB answers on turns of its own; only the timers of the service are faked. */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe.each([
  ['memory', () => new MemoryStore()],
  ['the browser database', browserStore],
  [
    'local storage where the database is refused',
    () => {
      vi.stubGlobal('indexedDB', undefined);
      return browserStore();
    },
  ],
  [
    'a browser that blocks all site data',
    () => {
      blockSiteData();
      return browserStore();
    },
  ],
])('on %s', (_, makeStore) => {
  let store: KeyValueStore;
  let storage: ReturnType<typeof storageOn>['storage'];
  let told: unknown[];

  beforeEach(async () => {
    store = makeStore();
    ({ storage, told } = storageOn(store));
    await storage.storageReady();
    await storage.clearStorage();
  });

  test('a value comes back, and once more on the bus under its key', async () => {
    storage.setStoragePrefix('token:');
    await storage.saveDataSync('GET_PRODUCTS', { 1: 'calf' });
    expect(await storage.getStorage('GET_PRODUCTS', {})).toEqual({ 1: 'calf' });
    expect(await storage.getStorage('GET_SETTINGS', 'default')).toBe('default');
    expect(await store.keys()).toEqual(['token:GET_PRODUCTS']);
    expect(told).toEqual([]);
    await wait(5000);
    expect(told).toEqual([['token:GET_PRODUCTS', { 1: 'calf' }]]);
  });

  // Shifted units may be halves of a pair, or pass the end of the range.
  test.each(['farmer', '힣 \u{1f404} \uffff'.repeat(40)])(
    'a login is kept enciphered: %s',
    async (name) => {
      const login = { login_token: name };
      await storage.saveDataSync('USER_LOGIN', login, true);
      expect(await store.get('USER_LOGIN')).not.toContain('login_token');
      expect(await storage.getAllKnownKeys()).toEqual([]);
      expect(await storage.getStorage('USER_LOGIN', {}, true)).toEqual(login);
      expect(await storage.getStorage('USER_LOGIN', 'unreadable')).toBe('unreadable');
    },
  );

  test('clearing spares the keys named, and the storage of others', async () => {
    await storage.saveDataSync('GET_CALVES', 1);
    storage.setStoragePrefix('token:');
    for (const key of ['GET_CALVES', 'local_url']) await storage.saveDataSync(key, 1);
    await storage.clearStorage(['local_url']);
    expect((await store.keys()).sort()).toEqual(['GET_CALVES', 'token:local_url']);
  });

  test('known keys are those with a value', async () => {
    const values = { flag: false, none: null, number: 0, text: '', record: {}, yes: 'YES' };
    for (const [key, value] of Object.entries(values)) await storage.saveDataSync(key, value);
    expect((await storage.getAllKnownKeys()).sort()).toEqual(['record', 'yes']);
  });
});

test('what a newer version has stored is neither read nor written over by an older one', async () => {
  const store = new MemoryStore();
  const { storage } = storageOn(store);
  const text = JSON.stringify({ stored_form: 9, value: { buffer: 'of tomorrow' } });
  store.texts.set('OFFLINE_MESSAGE', text);
  expect(await storage.getStorage('OFFLINE_MESSAGE', 'nothing')).toBe('nothing');
  const failed = vi.fn();
  expect(await storage.change('OFFLINE_MESSAGE', () => 'own', failed)).toBe('own');
  expect(failed).toHaveBeenCalledOnce();
  expect(store.texts.get('OFFLINE_MESSAGE')).toBe(text);
});

test('windows that change a record at the same time lose nothing', async () => {
  const windows = [browserStore(), browserStore(), browserStore()] as const;
  await windows[0].remove(await windows[0].keys());
  const calves = Array.from({ length: 30 }, (_, number) => `calf ${number};`);
  const add = async (calf: string, at: number) =>
    windows[at % 3]?.change('list', (list = '') => list + calf);
  await Promise.all(calves.map(add));
  expect((await windows[0].get('list'))?.match(/[^;]+;/g)?.sort()).toEqual(calves.sort());
  expect(await windows[1].keys()).toEqual(['list']);
});

describe('delayed writes', () => {
  test('end in one write of the last value, 3 s after the last call', async () => {
    const store = new MemoryStore();
    const set = vi.spyOn(store, 'set');
    const { storage } = storageOn(store);
    for (const value of [1, 2, 3]) {
      storage.saveData('GET_NOTIFICATIONS', value, true);
      await wait(2000);
    }
    expect(set).not.toHaveBeenCalled();
    await wait(1000);
    expect(set.mock.calls).toEqual([['GET_NOTIFICATIONS', '3']]);
  });

  test('are made at once when the page is hidden: a phone may end it', async () => {
    const store = new MemoryStore();
    const set = vi.spyOn(store, 'set');
    const { storage, hide } = storageOn(store);
    storage.saveData('GET_NOTIFICATIONS', 1, true);
    hide();
    expect(set.mock.calls).toEqual([['GET_NOTIFICATIONS', '1']]);
    await wait(3000);
    expect(set).toHaveBeenCalledOnce();
  });

  test('stay with the farm for which they were made', async () => {
    const store = new MemoryStore();
    const { storage } = storageOn(store);
    storage.setFarm(1);
    storage.saveData('GET_NOTIFICATIONS', 'of farm 1', true);
    storage.setFarm(2);
    await wait(3000);
    expect([...store.texts]).toEqual([['farm 1:GET_NOTIFICATIONS', '"of farm 1"']]);
  });

  test.each([
    [
      'clearing',
      (storage: ReturnType<typeof storageOn>['storage']) => void storage.clearStorage(),
      undefined,
    ],
    [
      'removing',
      (storage: ReturnType<typeof storageOn>['storage']) => storage.removeStorage('key', {}),
      undefined,
    ],
    [
      'a newer write',
      (storage: ReturnType<typeof storageOn>['storage']) => storage.saveData('key', 'new'),
      '"new"',
    ],
  ])('are given up after %s', async (_, act, left) => {
    const store = new MemoryStore();
    const { storage } = storageOn(store);
    storage.saveData('key', 'old', true);
    act(storage);
    await wait(10_000);
    expect(store.texts.get('key')).toBe(left);
  });
});

describe('the echo', () => {
  test('of a value that was replaced meanwhile stays away', async () => {
    const { storage, told } = storageOn(new MemoryStore());
    await storage.saveDataSync('GET_DEVICES', 'old');
    const reading = storage.getStorage('GET_DEVICES', {});
    storage.saveData('GET_DEVICES', 'new');
    expect(await reading).toBe('old');
    storage.removeStorage('GET_DEVICES', {});
    storage.saveData('GET_DEVICES', 'newest', true);
    await wait(1000);
    expect(told).toEqual([]);
  });

  test('tells of a removal, even of what was never there', async () => {
    const { storage, told } = storageOn(new MemoryStore());
    storage.removeStorage('GET_CALVES', {});
    await wait(100);
    expect(told).toEqual([['GET_CALVES', {}]]);
  });
});

test('a broken store refuses reads with the default, and writes without a word', async () => {
  const refuse = () => Promise.reject(new Error('no room'));
  const { storage } = storageOn(Object.assign(new MemoryStore(), { get: refuse, set: refuse }));
  await expect(storage.getStorage('key', 'default')).rejects.toBe('default');
  expect(await storage.saveDataSync('key', 1)).toBeUndefined();
});

test.each([
  ['never opens', () => void vi.stubGlobal('indexedDB', { open: () => ({}) })],
  ['is forbidden', blockSiteData],
])('a database that %s holds nobody up, and nothing counts as stored', async (_, spoil) => {
  spoil();
  const { storage } = storageOn(browserStore());
  const isReady = storage.storageReady();
  await wait(10_000);
  expect(await isReady).toBe(true);
  const failed = vi.fn();
  expect(await storage.saveDataSync('GET_PRODUCTS', { 1: 'calf' })).toBeUndefined();
  expect(await storage.change('OFFLINE_MESSAGE', () => 'check', failed)).toBe('check');
  expect(failed).toHaveBeenCalledOnce();
  expect(await storage.keep('farmer', 'photos', '1', 'calf')).toBe(false);

  expect(await storage.getStorage('GET_PRODUCTS', {})).toEqual({ 1: 'calf' });
  expect([...(await storage.readKept('farmer', 'photos'))]).toEqual([['1', 'calf']]);
});

test('a window remembers its texts also where site data are blocked', () => {
  blockSiteData();
  const store = browserWindowStore();
  expect(store.get('token')).toBeUndefined();
  store.set('token', 'T1');
  expect(store.get('token')).toBe('T1');
});
