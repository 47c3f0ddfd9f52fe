/**
 * What somebody writes and has not released. It lies on his device for him on this farm, also through a
 * restart and a logout, until he releases it or gives it up.
 */
import { computed, effect, inject, Injectable, untracked } from '@angular/core';
import { LoginService } from '../../core/session/login-service';
import { injectKept } from '../../core/storage/kept-for-user';
import { KeptTable } from '../../core/storage/kept-table';
import { StorageService } from '../../core/storage/storage-service';
import { numberOf, recordOf } from '../../core/values';
import { readSop } from './sop-readers';
import type { Sop } from './sop-records';

const kind = 'sop_drafts';

export interface SopDraft {
  /** Its `creation_date` is that of the last try to release it. */
  readonly sop: Sop;
  /** When the version was released on which it builds; nothing for a new one. */
  readonly base?: number;
}

function readDraft(stored: unknown): SopDraft | undefined {
  const { sop: written, base } = recordOf(stored);
  const sop = readSop(written);
  return sop && { sop, base: numberOf(base) };
}

@Injectable({ providedIn: 'root' })
export class SopDrafts {
  private readonly login = inject(LoginService);
  private readonly storage = inject(StorageService);
  private readonly owner = computed(() => this.login.getOwner());
  private readonly drafts = new KeptTable(injectKept(), kind, this.owner, readDraft);
  readonly all = this.drafts.all;
  /** Settles when all that its author has stored is there. */
  private readonly reading = computed(() => {
    this.owner();
    // The device may not have answered.
    this.login.onlineCount();
    return untracked(() => this.drafts.read());
  });

  constructor() {
    effect(() => void this.reading());
    this.storage.onChangedElsewhere(kind, () => void this.drafts.read());
  }

  async get(id: string): Promise<SopDraft | undefined> {
    await this.reading();
    return this.all().get(id);
  }

  /** False when the device has no room for it, and it goes with this window. */
  async keep({ sop, base }: SopDraft): Promise<boolean> {
    // Whatever it was before: nobody else sees it so.
    const draft = { sop: Object.assign({}, sop, { state: 'edit' as const }), base };
    const isStored = await this.drafts.keep(sop.id, draft);
    this.storage.tellOthers(kind);
    return isStored;
  }

  /** False when the device cannot delete it: it stays on show, as it would come back. */
  async drop(id: string): Promise<boolean> {
    const isDropped = await this.drafts.drop(id);
    if (isDropped) this.storage.tellOthers(kind);
    return isDropped;
  }
}
