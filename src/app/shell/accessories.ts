/** Paired Bluetooth accessories are connected whichever page is open. Only phones fetch their code. */
import { computed, effect, inject, Injector, untracked } from '@angular/core';
import { PLATFORM } from '../core/app/platform-token';
import { LoginService } from '../core/session/login-service';
import { PermissionsService } from '../core/session/permissions-service';

export function followAccessories(): void {
  const injector = inject(Injector);
  const login = inject(LoginService);
  const permissions = inject(PermissionsService);
  if (!inject(PLATFORM).bluetooth) return;

  async function begin(): Promise<void> {
    const { BleService } = await import('../areas/accessories/ble-service');
    injector.get(BleService);
  }

  const isAvailable = computed(() => login.getUserLoggedIn() && permissions.hasBluetooth());
  effect(() => {
    // Without the code they are connected with the next login.
    if (isAvailable()) untracked(() => void begin().catch(() => undefined));
  });
}
