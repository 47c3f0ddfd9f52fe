import type { KeyValueStore, WindowStore } from '../../platform/platform';

/** A store of one window alone: all of it goes when the window closes. */
export class WindowTexts implements KeyValueStore {
  constructor(private readonly store: WindowStore) {}

  open = () => Promise.resolve();
  get = (key: string) => Promise.resolve(this.store.get(key));
  keys = () => Promise.resolve(this.store.keys());
  set = (key: string, text?: string) => Promise.resolve(this.store.set(key, text));
  change = (key: string, change: (text?: string) => string | undefined) =>
    this.set(key, change(this.store.get(key)));
  remove = (keys: string[]) => Promise.resolve(keys.forEach((key) => this.store.set(key)));
}
