/** Where a browser keeps the app's texts: its database, or local storage where it refuses that. */
import { createStore, delMany, get, keys, set } from 'idb-keyval';
import type { KeyValueStore } from './platform';

type Texts = Omit<KeyValueStore, 'open'>;

async function openDatabase(): Promise<Texts> {
  const store = createStore('velmora', 'texts');
  await keys(store);
  return {
    get: (key) => get<string>(key, store),
    set: (key, text) => set(key, text, store),
    remove: (names) => delMany(names, store),
    keys: () => keys<string>(store),
  };
}

/* eslint-disable @typescript-eslint/require-await -- a full or forbidden storage throws: as a promise */
const localTexts: Texts = {
  get: async (key) => localStorage.getItem(key) ?? undefined,
  set: async (key, text) => localStorage.setItem(key, text),
  remove: async (names) => names.forEach((name) => localStorage.removeItem(name)),
  keys: async () => Object.keys(localStorage),
};
/* eslint-enable @typescript-eslint/require-await */

export function browserStore(): KeyValueStore {
  let opened: Promise<Texts> | undefined;
  const texts = () => (opened ??= openDatabase().catch(() => localTexts));
  return {
    open: async () => void (await texts()),
    get: async (key) => (await texts()).get(key),
    set: async (key, text) => (await texts()).set(key, text),
    remove: async (names) => (await texts()).remove(names),
    keys: async () => (await texts()).keys(),
  };
}
