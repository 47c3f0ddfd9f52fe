/**
 * What somebody writes and has not released. It lies on his device for him on this farm, also through a
 * restart and a logout, until he releases it or gives it up.
 */
import { computed, effect, inject, Injectable, linkedSignal, untracked } from '@angular/core';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { injectKept } from '../../core/storage/kept-for-user';
import { isSet, numberOf, recordOf } from '../../core/values';
import { readSop } from './sop-readers';
import type { Sop } from './sop-records';

const kind = 'sop_drafts';

export interface SopDraft {
  readonly sop: Sop;
  /** When the version was released on which it builds; nothing for a new one. */
  readonly base?: number;
}

@Injectable({ providedIn: 'root' })
export class SopDrafts {
  private readonly config = inject(Config);
  private readonly kept = injectKept();
  private readonly login = inject(LoginService);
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

  constructor() {
    effect(() => void this.reading());
  }

  async get(id: string): Promise<SopDraft | undefined> {
    await this.reading();
    return this.drafts().get(id);
  }

  /** False when the device has no room for it, and it goes with this window, as all do in the demo. */
  keep({ sop, base }: SopDraft): Promise<boolean> {
    const { id } = sop;
    // Whatever it was before: nobody else sees it so.
    const draft = { sop: Object.assign({}, sop, { state: 'edit' as const }), base };
    this.drafts.update((drafts) => new Map(drafts).set(id, draft));
    return isSet(this.config.is_demo_version())
      ? Promise.resolve(true)
      : this.kept.keep(kind, id, draft);
  }

  async drop(id: string): Promise<void> {
    this.drafts.update((drafts) => new Map([...drafts].filter(([key]) => key !== id)));
    await this.kept.drop(kind, id);
  }

  private async read(owner: string): Promise<void> {
    if (!owner) return;
    const stored = [...(await this.kept.read(kind))].flatMap(([id, value]) => {
      const record = recordOf(value);
      const sop = readSop(record['sop']);
      return sop ? [[id, { sop, base: numberOf(record['base']) }] as const] : [];
    });
    if (owner === this.owner()) this.drafts.update((newer) => new Map([...stored, ...newer]));
  }
}
