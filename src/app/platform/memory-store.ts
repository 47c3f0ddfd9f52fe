import type { KeyValueStore } from './platform';

/** Keeps texts until the page is left: for browsers that forbid every other storage, and for tests. */
export class MemoryStore implements KeyValueStore {
  readonly texts = new Map<string, string>();
  open = () => Promise.resolve();
  get = (key: string) => Promise.resolve(this.texts.get(key));
  keys = () => Promise.resolve([...this.texts.keys()]);
  set = (key: string, text: string) => Promise.resolve(void this.texts.set(key, text));
  change = (key: string, change: (text?: string) => string | undefined) => {
    const text = change(this.texts.get(key));
    return text === undefined ? this.remove([key]) : this.set(key, text);
  };
  remove = (keys: string[]) => Promise.resolve(keys.forEach((key) => this.texts.delete(key)));
}
