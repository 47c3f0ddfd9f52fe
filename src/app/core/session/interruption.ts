import { computed, effect, inject, Injectable, signal } from '@angular/core';
import { LoginService } from './login-service';

/** Shorter interruptions are over before anybody has read of them. */
const patience = 3000;

/** Whether the connection to the farm is lost, for long enough to be told. */
@Injectable({ providedIn: 'root' })
export class Interruption {
  private readonly login = inject(LoginService);
  private readonly isLost = computed(
    () => this.login.getUserLoggedIn() && this.login.getOnlineState() !== 'LOGGED_IN_ONLINE',
  );
  private readonly told = signal<number | undefined>(undefined);
  /** Unix seconds of its beginning. */
  readonly since = this.told.asReadonly();

  constructor() {
    effect((onCleanup) => {
      this.told.set(undefined);
      if (!this.isLost()) return;
      const began = Math.floor(Date.now() / 1000);
      const timer = setTimeout(() => this.told.set(began), patience);
      onCleanup(() => clearTimeout(timer));
    });
  }
}
