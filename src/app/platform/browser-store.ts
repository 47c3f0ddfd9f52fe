/**
 * Where a browser keeps the app's texts: its database, or local storage where it refuses that. Where
 * all site data are blocked the app works, and forgets.
 */
import { createStore, delMany, get, keys, promisifyRequest, set } from 'idb-keyval';
import { MemoryStore } from './memory-store';
import type { KeyValueStore, WindowStore } from './platform';

type Texts = Omit<KeyValueStore, 'open'>;

async function openDatabase(): Promise<Texts> {
  const store = createStore('velmora', 'texts');
  await keys(store);
  return {
    get: (key) => get<string>(key, store),
    set: (key, text) => set(key, text, store),
    change: (key, change) =>
      store('readwrite', (texts) => {
        const reading = texts.get(key) as IDBRequest<string | undefined>;
        reading.onsuccess = () => {
          const text = change(reading.result);
          if (text === undefined) texts.delete(key);
          else texts.put(text, key);
        };
        return promisifyRequest<undefined>(texts.transaction);
      }),
    remove: (names) => delMany(names, store),
    keys: () => keys<string>(store),
  };
}

/* eslint-disable @typescript-eslint/require-await -- a full storage throws: as a promise */
function localTexts(): Texts {
  // Throws where site data are blocked.
  const storage = localStorage;
  return {
    get: async (key) => storage.getItem(key) ?? undefined,
    set: async (key, text) => storage.setItem(key, text),
    change: async (key, change) => {
      const text = change(storage.getItem(key) ?? undefined);
      if (text === undefined) storage.removeItem(key);
      else storage.setItem(key, text);
    },
    remove: async (names) => names.forEach((name) => storage.removeItem(name)),
    keys: async () => Object.keys(storage),
  };
}
/* eslint-enable @typescript-eslint/require-await */

/** Milliseconds after which a database counts as one that never opens. */
const patience = 5000;

function openTexts(): Promise<Texts> {
  const opened = openDatabase()
    .catch(localTexts)
    .catch(() => new MemoryStore());
  // It may open the next time. What another storage kept until then would be out of date.
  const tooLate = new Promise<Texts>((resolve) => {
    setTimeout(() => resolve(new MemoryStore()), patience);
  });
  return Promise.race([opened, tooLate]);
}

export function browserStore(): KeyValueStore {
  const texts = openTexts();
  return {
    open: async () => void (await texts),
    get: async (key) => (await texts).get(key),
    set: async (key, text) => (await texts).set(key, text),
    change: async (key, change) => (await texts).change(key, change),
    remove: async (names) => (await texts).remove(names),
    keys: async () => (await texts).keys(),
  };
}

/** Survives a reload unless site data are blocked. */
export function browserWindowStore(): WindowStore {
  const texts = new Map<string, string>();
  return {
    get(key) {
      try {
        return texts.get(key) ?? sessionStorage.getItem(key) ?? undefined;
      } catch {
        return undefined;
      }
    },
    set(key, text) {
      texts.set(key, text);
      try {
        sessionStorage.setItem(key, text);
      } catch {
        // The window remembers it while it is open.
      }
    },
  };
}
