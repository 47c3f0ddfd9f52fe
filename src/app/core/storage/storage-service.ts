/**
 * The one place where the app persists anything: JSON texts under keys. What was read or removed is
 * told on the message bus a moment later, under the key as stored.
 */
import type { Services } from '../../services';
import type { BusState } from '../store/bus-messages';
import type { BuildSettings } from '../../platform/build-settings';
import { MemoryStore } from '../../platform/memory-store';
import type { KeyValueStore, Platform } from '../../platform/platform';
import { isFarmKey } from '../session/farm-keys';
import { shiftText } from './storage-cipher';
import { isOfNewerApp, readStored, writeStored } from './stored-forms';
import { WindowTexts } from './window-texts';

const writeDelay = 3000;
const echoDelay = 100;

/** Begins the keys that no tidying up may touch. */
const keptMark = 'kept ';
const keptPlace = (...names: string[]) =>
  keptMark + names.map((name) => `${encodeURIComponent(name)}/`).join('');

type Needs = Pick<Services, 'dataHandler'>;
type Timer = ReturnType<typeof setTimeout>;

export class StorageService {
  private services!: Needs;
  /** Sets what one window keeps for itself apart from what it remembers. */
  private storage_prefix = '';
  /** Technicians look at different farms in different windows: each farm's data stand apart. */
  private farm_prefix = '';
  /** By key without prefix. */
  private readonly delayed = new Map<string, { timer: Timer; write: () => void }>();
  /** What is to be told, unless its key changes before. */
  private readonly echoes = new Set<{ name: string }>();
  private first_storage_query = true;
  private setReady: () => void = () => undefined;
  private readonly ready = new Promise<true>((resolve) => {
    this.setReady = () => resolve(true);
  });

  /** Of a window that does not share what it remembers. */
  private ownStore?: KeyValueStore;
  private demoStore?: KeyValueStore;
  private handedOver = Promise.resolve();

  constructor(
    private readonly platform: Platform,
    private readonly settings: BuildSettings,
  ) {}

  private get store(): KeyValueStore {
    return this.demoStore ?? this.ownStore ?? this.platform.store;
  }

  private get keptStore(): KeyValueStore {
    return this.demoStore ?? this.platform.store;
  }

  initClasses(services: Needs): void {
    this.services = services;
    // Whoever leaves the app for a moment may find it ended.
    this.platform.device.onPause(() => {
      for (const { write } of this.delayed.values()) write();
    });
    void this.platform.store.open().then(() => {
      services.dataHandler.debugLog('Storage Ready.');
      this.setReady();
    });
  }

  storageReady(): Promise<true> {
    return this.ready;
  }

  /** From now on what this window stores goes with it, or else is shared with all others again. */
  keepInWindow(isKept: boolean): void {
    this.ownStore = isKept ? new WindowTexts(this.platform.windowStore) : undefined;
  }

  /** What is stored in the demo ends with it, and nobody else meets it. */
  setDemo(isDemo: boolean): void {
    if (isDemo === Boolean(this.demoStore)) return;
    this.forgetPending();
    this.demoStore = isDemo ? new MemoryStore() : undefined;
  }

  setStoragePrefix(prefix: string): void {
    this.storage_prefix = prefix;
  }

  /** The farm that a technician looks at in this window; nothing for everybody else. */
  setFarm(farm_id?: number | string): void {
    this.farm_prefix = farm_id === undefined ? '' : `farm ${farm_id}:`;
  }

  /** Windows that were closed leave their farms behind: only those named are kept. */
  async keepFarms(ids: readonly unknown[]): Promise<void> {
    const { store } = this;
    const farms = `${this.storage_prefix}farm `;
    const kept = ids.map((id) => `${farms}${String(id)}:`);
    const isLeft = (key: string) => !kept.some((farm) => key.startsWith(farm));
    const keys = (await store.keys()).filter((key) => key.startsWith(farms) && isLeft(key));
    await store.remove(keys);
  }

  /** What was stored is as unknown as what the server sends: read it before use. */
  async getStorage(key: string, defaultValue: unknown, decipher = false): Promise<unknown> {
    if (this.first_storage_query) {
      this.first_storage_query = false;
      this.services.dataHandler.debugLog('First storage query after startup.');
    }
    const echo = this.announce(key);
    const text = await this.store.get(this.placeOf(key)).catch(() => {
      this.echoes.delete(echo);
      throw defaultValue;
    });
    const value =
      text === undefined ? undefined : readStored(key, decipher ? this.decrypt(text) : text);
    if (value === undefined) {
      this.echoes.delete(echo);
      return defaultValue;
    }
    this.tell(echo, value);
    return value;
  }

  /** A burst of delayed calls for one key ends in one write of the last value. */
  saveData(key: string, value: unknown, delayed = false, encipher = false): void {
    if (!delayed) return void this.write(key, value, encipher);
    this.forgetPendingOf(key);
    // By then the window may show another farm.
    const { store } = this;
    const place = this.placeOf(key);
    const write = () => void this.write(key, value, encipher, store, place);
    this.delayed.set(key, { timer: setTimeout(write, writeDelay), write });
  }

  saveDelayed(key: string, value: unknown, encipher = false): void {
    void this.write(key, value, encipher);
  }

  /** Settles when the value is stored: with true, or with nothing when it could not be. */
  saveDataSync(key: string, value: unknown, encipher = false): Promise<unknown> {
    return this.write(key, value, encipher);
  }

  /**
   * Changes a record that other windows change too, so that nobody's change is lost. Nothing removes
   * it. Settles with the new record, also when it could not be stored, of which `failed` hears.
   */
  async change<T>(
    key: string,
    change: (stored: unknown) => T,
    failed: () => void = () => undefined,
  ): Promise<T> {
    let changed: { value: T } | undefined;
    let isForeign = false;
    await this.store
      .change(this.placeOf(key), (text) => {
        changed = { value: change(readStored(key, text ?? '')) };
        isForeign = text !== undefined && isOfNewerApp(key, text);
        if (isForeign) return text;
        return changed.value === undefined ? undefined : writeStored(key, changed.value);
      })
      .then(() => isForeign && failed(), failed);
    this.tellOthers(key);
    return changed ? changed.value : change(undefined);
  }

  /** Other windows with the same storage look at what this one has stored. */
  tellOthers(key: string): void {
    if (!this.demoStore) this.platform.otherWindows.tell(this.placeOf(key));
  }

  onChangedElsewhere(key: string, callback: () => void): void {
    this.platform.otherWindows.onTold((place) => {
      if (place === this.placeOf(key)) callback();
    });
  }

  /** Words between the windows with this storage. No key begins like them. */
  sayToOthers(text: string): void {
    this.platform.otherWindows.tell(`${this.storage_prefix}>${text}`);
  }

  onSaidElsewhere(callback: (text: string) => void): void {
    this.platform.otherWindows.onTold((told) => {
      const start = `${this.storage_prefix}>`;
      if (told.startsWith(start)) callback(told.slice(start.length));
    });
  }

  // What only this device has, each thing under a key of its own

  /** What is kept for some owners is that of others from now on. Whoever reads it waits for that. */
  handOver(owners: ReadonlyMap<string, string>): void {
    this.handedOver = this.handedOver.then(() => this.moveKept(owners)).catch(() => undefined);
  }

  private async moveKept(owners: ReadonlyMap<string, string>): Promise<void> {
    const { store } = this.platform;
    const keys = await store.keys();
    for (const [before, owner] of owners) {
      const place = keptPlace(before);
      for (const key of keys.filter((key) => key.startsWith(place))) {
        const text = await store.get(key);
        // Another window may be quicker.
        if (text !== undefined) await store.set(keptPlace(owner) + key.slice(place.length), text);
        await store.remove([key]);
      }
    }
  }

  async readKept(owner: string, kind: string): Promise<Map<string, unknown>> {
    await this.handedOver;
    const { keptStore: store } = this;
    const place = keptPlace(owner, kind);
    const keys = (await store.keys()).filter((key) => key.startsWith(place)).sort();
    const texts = await Promise.all(keys.map((key) => store.get(key)));
    return new Map(
      keys.map((key, at) => [key.slice(place.length), readStored(kind, texts[at] ?? '')]),
    );
  }

  async keep(owner: string, kind: string, id: string, value: unknown): Promise<boolean> {
    const writing = this.keptStore.set(keptPlace(owner, kind) + id, writeStored(kind, value));
    return writing.then(
      () => true,
      () => false,
    );
  }

  async dropKept(owner: string, kind: string, id: string): Promise<boolean> {
    const removal = this.keptStore.remove([keptPlace(owner, kind) + id]);
    return removal.then(
      () => true,
      () => false,
    );
  }

  removeStorage(key: string, echo: unknown): void {
    this.forgetPendingOf(key);
    const removal = this.announce(key);
    this.store.remove([this.placeOf(key)]).catch(() => undefined);
    this.tell(removal, echo);
  }

  /**
   * Removes all but the keys named and what is kept for its user, and with a prefix nothing that is
   * stored without it.
   */
  async clearStorage(kept: string[] = []): Promise<void> {
    this.forgetPending();
    const { store, storage_prefix } = this;
    const spared = kept.map((key) => storage_prefix + key);
    const keys = await store.keys();
    await store.remove(
      keys.filter(
        (key) =>
          key.startsWith(storage_prefix) && !spared.includes(key) && !key.startsWith(keptMark),
      ),
    );
  }

  /** Enciphered entries are no JSON and thus not among them. */
  async getAllKnownKeys(start = ''): Promise<string[]> {
    const { store } = this;
    const keys = (await store.keys()).filter((key) => key.startsWith(start));
    const texts = await Promise.all(keys.map((key) => store.get(key)));
    return keys.filter((key, index) => readStored(key, texts[index] ?? ''));
  }

  setSessionStorage(key: string, text?: string): void {
    this.platform.windowStore.set(key, text);
  }

  getSessionStorage(key: string): string | undefined {
    return this.platform.windowStore.get(key);
  }

  encrypt(text: string): string {
    return shiftText(text, this.settings.easy_key, 1);
  }

  decrypt(text: string): string {
    return shiftText(text, this.settings.easy_key, -1);
  }

  private async write(
    key: string,
    value: unknown,
    encipher: boolean,
    store = this.store,
    place = this.placeOf(key),
  ): Promise<true | undefined> {
    this.forgetPendingOf(key);
    try {
      const text = writeStored(key, value);
      await store.set(place, encipher ? this.encrypt(text) : text);
      return true;
    } catch {
      return undefined;
    }
  }

  private placeOf(key: string): string {
    return this.storage_prefix + (isFarmKey(key) ? this.farm_prefix : '') + key;
  }

  private announce(key: string): { name: string } {
    const echo = { name: this.storage_prefix + key };
    this.echoes.add(echo);
    return echo;
  }

  private tell(echo: { name: string }, value: unknown): void {
    setTimeout(() => {
      if (this.echoes.delete(echo))
        this.services.dataHandler.sendMessageCallback(echo.name as BusState, value as never);
    }, echoDelay);
  }

  /** What is still to be written, or told. */
  forgetPending(): void {
    for (const key of this.delayed.keys()) this.forgetPendingOf(key);
    this.echoes.clear();
  }

  /** A newer value makes an older write of its key needless, and an older echo wrong. */
  private forgetPendingOf(key: string): void {
    clearTimeout(this.delayed.get(key)?.timer);
    this.delayed.delete(key);
    for (const echo of this.echoes) {
      if (echo.name === this.storage_prefix + key) this.echoes.delete(echo);
    }
  }
}
