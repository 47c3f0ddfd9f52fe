/**
 * Health checks that wait on this device go to the farm as soon as it is there, whichever page is open.
 * Their code is fetched only when there are any.
 */
import { effect, inject, Injector, untracked } from '@angular/core';
import { keptChecks } from '../areas/health/kept-checks';
import { injectKept } from '../core/storage/kept-for-user';
import { LoginService } from '../core/session/login-service';

export function sendWaitingChecks(): void {
  const injector = inject(Injector);
  const kept = injectKept();
  const login = inject(LoginService);

  async function send(): Promise<void> {
    const checks = await kept.read(keptChecks);
    if (checks.size === 0) return;
    const { HealthscorerService } = await import('../areas/health/healthscorer-service');
    injector.get(HealthscorerService);
  }

  effect(() => {
    const isOnline = login.getOnlineState() === 'LOGGED_IN_ONLINE';
    // Without the code they go with the next connection.
    if (isOnline) untracked(() => void send().catch(() => undefined));
  });
}
