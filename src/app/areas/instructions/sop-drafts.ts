/**
 * What somebody writes and has not released. It lies on his device for him on this farm, also through a
 * restart and a logout, until he releases it or gives it up.
 */
import { computed, effect, inject, Injectable, linkedSignal, untracked } from '@angular/core';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { injectKept } from '../../core/storage/kept-for-user';
import { StorageService } from '../../core/storage/storage-service';
import { sameJson } from '../../core/store/tables';
import { isSet, numberOf, recordOf } from '../../core/values';
import { readSop } from './sop-readers';
import type { Sop } from './sop-records';

const kind = 'sop_drafts';

export interface SopDraft {
  /** Its `creation_date` is that of the last try to release it. */
  readonly sop: Sop;
  /** When the version was released on which it builds; nothing for a new one. */
  readonly base?: number;
}

@Injectable({ providedIn: 'root' })
export class SopDrafts {
  private readonly config = inject(Config);
  private readonly kept = injectKept();
  private readonly login = inject(LoginService);
  private readonly storage = inject(StorageService);
  private readonly owner = computed(() =>
    this.login.getUserLoggedIn() ? `${this.login.getFarmId()} ${this.login.getUserName()}` : '',
  );
  private readonly drafts = linkedSignal<string, ReadonlyMap<string, SopDraft>>({
    source: this.owner,
    computation: () => new Map(),
  });
  readonly all = this.drafts.asReadonly();
  /** Settles when all that its author has stored is there. */
  private readonly reading = computed(() => {
    const owner = this.owner();
    return untracked(() => this.read(owner));
  });

  /** Ids of those that only this window has: not written yet, without room on the device, or of the demo. */
  private readonly unstored = new Set<string>();
  /** What this window has written or dropped so far. */
  private changes = 0;

  constructor() {
    effect(() => void this.reading());
    this.storage.onChangedElsewhere(kind, () => void this.read(this.owner()));
  }

  async get(id: string): Promise<SopDraft | undefined> {
    await this.reading();
    return this.drafts().get(id);
  }

  /** False when the device has no room for it, and it goes with this window, as all do in the demo. */
  async keep({ sop, base }: SopDraft): Promise<boolean> {
    const { id } = sop;
    // Whatever it was before: nobody else sees it so.
    const draft = { sop: Object.assign({}, sop, { state: 'edit' as const }), base };
    this.drafts.update((drafts) => new Map(drafts).set(id, draft));
    this.unstored.add(id);
    if (isSet(this.config.is_demo_version())) return true;
    this.changes++;
    const isStored = await this.kept.keep(kind, id, draft);
    if (isStored) this.unstored.delete(id);
    this.storage.tellOthers(kind);
    return isStored;
  }

  /** False when the device cannot delete it: it stays on show, as it would come back. */
  async drop(id: string): Promise<boolean> {
    const draft = this.drafts().get(id);
    if (!(await this.kept.drop(kind, id))) return false;
    // Its author may have written on.
    if (this.drafts().get(id) !== draft) return true;
    this.drafts.update((drafts) => new Map([...drafts].filter(([key]) => key !== id)));
    this.unstored.delete(id);
    this.changes++;
    this.storage.tellOthers(kind);
    return true;
  }

  private async read(owner: string): Promise<void> {
    if (!owner) return;
    const { changes } = this;
    const stored = [...(await this.kept.read(kind))].flatMap(([id, value]) => {
      const record = recordOf(value);
      const sop = readSop(record['sop']);
      return sop ? [[id, { sop, base: numberOf(record['base']) }] as const] : [];
    });
    if (owner !== this.owner()) return;
    // What this window has done meanwhile may be missing.
    if (changes !== this.changes) return this.read(owner);
    this.drafts.update((known) => {
      const unstored = [...known].filter(([id]) => this.unstored.has(id));
      const read = stored.map(([id, draft]) => {
        const before = known.get(id);
        return [id, before && sameJson(before, draft) ? before : draft] as const;
      });
      return new Map([...read, ...unstored]);
    });
  }
}
