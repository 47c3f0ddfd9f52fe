/**
 * Health checks that have not reached the farm. They wait on this device for their user, also through a
 * restart, until the farm has them.
 */
import { computed, inject } from '@angular/core';
import { injectKept } from '../../core/storage/kept-for-user';
import { KeptTable } from '../../core/storage/kept-table';
import { LoginService } from '../../core/session/login-service';
import { keptChecks } from './kept-checks';
import { readCheck, type Check } from './calf-records';

const idOf = ({ lifeId, overview }: Check) => `${lifeId} ${overview.timestamp}`;

export class UnsentChecks {
  private readonly login = inject(LoginService);
  /** Who works where; nobody while logged out. */
  readonly owner = computed(() => this.login.getOwner());
  private readonly checks = new KeptTable(injectKept(), keptChecks, this.owner, readCheck);

  /** By calf, in the order in which they were made. */
  readonly byCalf = computed(() => {
    const calves = new Map<string, Check[]>();
    for (const check of this.checks.all().values()) {
      calves.set(check.lifeId, [...(calves.get(check.lifeId) ?? []), check]);
    }
    return calves;
  });

  /** What was left here before, or by another window. */
  read(): Promise<void> {
    return this.checks.read();
  }

  /** False when the device has no room for it, and only this window knows it. */
  add(check: Check): Promise<boolean> {
    return this.checks.keep(idOf(check), check);
  }

  /** The farm has these. One that was changed since then goes on waiting. */
  async drop(sent: readonly Check[]): Promise<void> {
    const done = sent.filter((check) => this.checks.all().get(idOf(check)) === check);
    await Promise.all(done.map((check) => this.checks.drop(idOf(check))));
  }
}
