/**
 * The things of one kind that wait on this device for their user, as screens show them: also those that
 * the device cannot store, and what his other windows have changed.
 */
import { linkedSignal } from '@angular/core';
import { sameJson } from '../store/tables';
import type { Kept } from './kept-for-user';

export class KeptTable<T> {
  /**
   * By owner, those that only this window has: not written yet, or without room on the device. Whoever
   * logs out finds them when he comes back.
   */
  private readonly unstored = new Map<string, Map<string, T>>();
  private readonly things = linkedSignal<string, ReadonlyMap<string, T>>({
    source: () => this.owner(),
    computation: (owner) => new Map(this.unstored.get(owner)),
  });
  readonly all = this.things.asReadonly();
  /** What this window has written or dropped so far. */
  private changes = 0;

  constructor(
    private readonly kept: Kept,
    private readonly kind: string,
    /** Nobody while logged out. */
    private readonly owner: () => string,
    private readonly readOne: (stored: unknown) => T | undefined,
  ) {}

  /** False when the device has no room for it, and it goes with this window. */
  async keep(id: string, thing: T): Promise<boolean> {
    const unstored = this.unstoredOfOwner();
    this.things.update((things) => new Map(things).set(id, thing));
    unstored.set(id, thing);
    this.changes++;
    const isStored = await this.kept.keep(this.kind, id, thing);
    if (isStored && unstored.get(id) === thing) unstored.delete(id);
    return isStored;
  }

  /** False when the device cannot delete it: it stays on show, as it would come back. */
  async drop(id: string): Promise<boolean> {
    const thing = this.all().get(id);
    const unstored = this.unstoredOfOwner();
    if (!(await this.kept.drop(this.kind, id))) return false;
    // Its user may have changed it meanwhile, and stored it again.
    if (this.all().get(id) !== thing) return true;
    this.things.update((things) => new Map([...things].filter(([key]) => key !== id)));
    unstored.delete(id);
    this.changes++;
    return true;
  }

  private unstoredOfOwner(): Map<string, T> {
    const owner = this.owner();
    const unstored = this.unstored.get(owner) ?? new Map<string, T>();
    this.unstored.set(owner, unstored);
    return unstored;
  }

  /** What does not change stays the same object. A device that does not answer changes nothing. */
  async read(): Promise<void> {
    const owner = this.owner();
    if (!owner) return;
    const { changes } = this;
    const found = await this.kept.read(this.kind).catch(() => undefined);
    if (!found) return;
    const stored = [...found].flatMap(([id, value]) => {
      const thing = this.readOne(value);
      return thing === undefined ? [] : [[id, thing] as const];
    });
    if (owner !== this.owner()) return;
    // What this window has done meanwhile may be missing.
    if (changes !== this.changes) return this.read();
    this.things.update((known) => {
      const read = stored.map(([id, thing]) => {
        const before = known.get(id);
        return [id, before !== undefined && sameJson(before, thing) ? before : thing] as const;
      });
      return new Map([...read, ...this.unstoredOfOwner()]);
    });
  }
}
