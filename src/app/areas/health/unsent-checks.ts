/**
 * Health checks that have not reached the farm. They wait on this device for their user, also through a
 * restart, until the farm has them.
 */
import { computed, inject, linkedSignal } from '@angular/core';
import { injectKept } from '../../core/storage/kept-for-user';
import { LoginService } from '../../core/session/login-service';
import { keptChecks } from './kept-checks';
import { readCheck, type Check } from './calf-records';

const idOf = ({ lifeId, overview }: Check) => `${lifeId} ${overview.timestamp}`;

export class UnsentChecks {
  private readonly kept = injectKept();
  private readonly login = inject(LoginService);
  /** Who works where; nobody while logged out. */
  readonly owner = computed(() =>
    this.login.getUserLoggedIn() ? `${this.login.getFarmId()} ${this.login.getUserName()}` : '',
  );
  private readonly checks = linkedSignal<string, ReadonlyMap<string, Check>>({
    source: this.owner,
    computation: () => new Map(),
  });

  /** By calf, in the order in which they were made. */
  readonly byCalf = computed(() => {
    const calves = new Map<string, Check[]>();
    for (const check of this.checks().values()) {
      calves.set(check.lifeId, [...(calves.get(check.lifeId) ?? []), check]);
    }
    return calves;
  });

  /** What was left here before. */
  async read(): Promise<void> {
    const owner = this.owner();
    if (!owner) return;
    const stored = [...(await this.kept.read(keptChecks))].flatMap(([id, data]) => {
      const check = readCheck(data);
      return check ? [[id, check] as const] : [];
    });
    if (owner === this.owner()) this.checks.update((own) => new Map([...stored, ...own]));
  }

  /** False when the device has no room for it, and only this window knows it. */
  add(check: Check): Promise<boolean> {
    this.checks.update((checks) => new Map([...checks, [idOf(check), check]]));
    return this.kept.keep(keptChecks, idOf(check), check);
  }

  /** The farm has these. One that was changed since then goes on waiting. */
  async drop(sent: readonly Check[]): Promise<void> {
    const done = sent.filter((check) => this.checks().get(idOf(check)) === check).map(idOf);
    this.checks.update((checks) => new Map([...checks].filter(([id]) => !done.includes(id))));
    await Promise.all(done.map((id) => this.kept.drop(keptChecks, id)));
  }
}
