/**
 * Work instructions that were read on this device. They stay for seven hours after their last use, so
 * that a worker in a barn without a connection can go on.
 */
import {
  computed,
  effect,
  inject,
  Injectable,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { LoginService } from '../../core/session/login-service';
import { StorageService } from '../../core/storage/storage-service';
import { numberOf, recordOf } from '../../core/values';
import { readSop } from './sop-readers';
import type { Sop } from './sop-records';

const lifetime = 7 * 3_600_000;
const place = (id: string) => `SOP:${id}`;
/** When each copy ends, so that nobody has to read them all to find out. */
const ends = 'SOP_ENDS';

@Injectable({ providedIn: 'root' })
export class SopStorage {
  private readonly storage = inject(StorageService);
  private readonly login = inject(LoginService);
  private readonly farm = computed(() =>
    this.login.getUserLoggedIn() ? String(this.login.getFarmId()) : '',
  );
  private readonly copies = linkedSignal<string, ReadonlyMap<string, Sop>>({
    source: this.farm,
    computation: () => new Map(),
  });
  /** For which the device had no room: they go with this window. */
  private readonly unstored = signal<ReadonlySet<string>>(new Set());
  private purge?: ReturnType<typeof setTimeout>;
  /** Settles when all that was stored for the farm is there. */
  private readonly reading = computed(() => {
    const farm = this.farm();
    return untracked(() => this.read(farm));
  });

  constructor() {
    effect(() => void this.reading());
  }

  readonly sops = this.copies.asReadonly();

  has(id: string): boolean {
    return this.copies().has(id) && !this.unstored().has(id);
  }

  async get(id: string): Promise<Sop | undefined> {
    await this.reading();
    return this.copies().get(id);
  }

  /** Begins its seven hours anew. */
  save(sop: Sop): void {
    const delete_at = Date.now() + lifetime;
    this.copies.update((copies) => new Map(copies).set(sop.id, sop));
    void this.write(sop.id, { sop, delete_at });
    void this.note({ [sop.id]: delete_at });
  }

  private async write(id: string, record: object): Promise<void> {
    const isStored = await this.storage.saveDataSync(place(id), record);
    this.unstored.update((ids) => {
      const others = [...ids].filter((other) => other !== id);
      return new Set(isStored ? others : [...others, id]);
    });
  }

  remove(id: string): void {
    this.copies.update((copies) => new Map([...copies].filter(([key]) => key !== id)));
    this.storage.removeStorage(place(id), undefined);
    void this.note({ [id]: undefined });
  }

  private async read(farm: string): Promise<void> {
    if (!farm) return;
    const known = Object.entries(recordOf(await this.storage.getStorage(ends, {})));
    const stored = await Promise.all(
      known.map(async ([id, end]) => {
        if ((numberOf(end) ?? 0) < Date.now()) return [];
        const record = recordOf(await this.storage.getStorage(place(id), undefined));
        return readSop(record['sop']) ?? [];
      }),
    );
    if (farm !== this.farm()) return;
    const found = stored.flat().map((sop) => [sop.id, sop] as const);
    this.copies.update((newer) => new Map([...found, ...newer]));
    await this.note({});
  }

  /** Takes the changed ends over, removes what is over, and comes back for the next one. */
  private async note(changes: Readonly<Record<string, number | undefined>>): Promise<void> {
    const over: string[] = [];
    const left = await this.storage.change(ends, (stored) => {
      const all = Object.entries(Object.assign({}, recordOf(stored), changes));
      const isOver = ([, end]: readonly [string, unknown]) => (numberOf(end) ?? 0) < Date.now();
      over.splice(0, over.length, ...all.filter(isOver).map(([id]) => id));
      return Object.fromEntries(all.filter((entry) => !isOver(entry)));
    });
    const isChanged = (id: string) => Object.hasOwn(changes, id);
    for (const id of over) if (!isChanged(id)) this.storage.removeStorage(place(id), undefined);
    this.copies.update((copies) => new Map([...copies].filter(([id]) => !over.includes(id))));

    clearTimeout(this.purge);
    const next = Math.min(...Object.values(left).map((end) => numberOf(end) ?? Infinity));
    if (next === Infinity) return;
    this.purge = setTimeout(() => void this.note({}), Math.max(0, next - Date.now()) + 1000);
  }
}
