/**
 * Where a browser keeps the app's texts: its database, or local storage where it refuses that. Where
 * all site data are blocked the app works, and forgets.
 */
import { createStore, promisifyRequest } from 'idb-keyval';
import { MemoryStore } from './memory-store';
import type { KeyValueStore, WindowStore } from './platform';

type Texts = Omit<KeyValueStore, 'open'>;

async function openDatabase(): Promise<Texts> {
  const store = createStore('velmora', 'texts');
  /**
   * Every transaction is committed at once, also one that only reads, and none does both: WebKit keeps
   * the database from the next page for ever when one is left whose transaction waits for it.
   */
  const read = <T>(ask: (texts: IDBObjectStore) => IDBRequest<T>) =>
    store('readonly', (texts) => {
      const request = ask(texts);
      texts.transaction.commit();
      return promisifyRequest(request);
    });
  const write = (act: (texts: IDBObjectStore) => void) =>
    store('readwrite', (texts) => {
      const { transaction } = texts;
      act(texts);
      transaction.commit();
      return promisifyRequest<undefined>(transaction);
    });
  const get = (key: string) => read((texts) => texts.get(key) as IDBRequest<string | undefined>);
  const keys = async () => {
    const all = await read((texts) => texts.getAllKeys());
    return all.filter((key) => typeof key === 'string');
  };
  await keys();
  return {
    get,
    set: (key, text) => write((texts) => texts.put(text, key)),
    // Each change takes the next number beside its key. Whoever finds it taken begins anew.
    async change(key, change) {
      for (;;) {
        const taken = await read((texts) => texts.getAllKeys(IDBKeyRange.bound([key], [key, []])));
        const [, last = 0] = (taken.at(-1) ?? []) as [string?, number?];
        const text = change(await get(key));
        let isTaken = false;
        const writing = write((texts) => {
          texts.add('', [key, last + 1]).onerror = () => (isTaken = true);
          // The others are kept for windows that are slow.
          texts.delete(IDBKeyRange.bound([key], [key, last - 100]));
          if (text === undefined) texts.delete(key);
          else texts.put(text, key);
        });
        await writing.catch((error: unknown) => {
          if (!isTaken) throw error;
        });
        if (!isTaken) return;
      }
    },
    remove: (names) => write((texts) => names.forEach((name) => texts.delete(name))),
    keys,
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

/** It can be read until the page is left, and says of every write that the next start will not find it. */
function forgetfulTexts(): Texts {
  const texts = new MemoryStore();
  const tell = () => Promise.reject(new Error('This browser stores nothing.'));
  return {
    ...texts,
    set: (key, text) => texts.set(key, text).then(tell),
    change: (key, change) => texts.change(key, change).then(tell),
  };
}

/** Milliseconds after which a database counts as one that never opens. */
const patience = 5000;

function openTexts(): Promise<Texts> {
  const opened = openDatabase().catch(localTexts).catch(forgetfulTexts);
  // It may open the next time. What another storage kept until then would be out of date.
  const tooLate = new Promise<Texts>((resolve) => {
    setTimeout(() => resolve(forgetfulTexts()), patience);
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
  /** What it does not give or take, the window remembers while it is open. */
  const ask = <T>(question: () => T): T | undefined => {
    try {
      return question();
    } catch {
      return undefined;
    }
  };
  return {
    get: (key) => texts.get(key) ?? ask(() => sessionStorage.getItem(key)) ?? undefined,
    set(key, text) {
      texts.delete(key);
      // Also where there is no room for the new one.
      ask(() => sessionStorage.removeItem(key));
      if (text === undefined) return;
      texts.set(key, text);
      ask(() => sessionStorage.setItem(key, text));
    },
    keys: () => [...new Set([...texts.keys(), ...Object.keys(ask(() => sessionStorage) ?? {})])],
  };
}
