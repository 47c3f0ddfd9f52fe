import { computed, inject, Injectable } from '@angular/core';
import { lasting } from '../app/lasting';
import { shortInterruption } from '../transport/asked';
import { LoginService } from './login-service';

/** Whether the connection to the farm is lost, for long enough to be told. */
@Injectable({ providedIn: 'root' })
export class Interruption {
  private readonly login = inject(LoginService);
  private readonly isLost = computed(
    () => this.login.getUserLoggedIn() && this.login.getOnlineState() !== 'LOGGED_IN_ONLINE',
  );
  private readonly began = computed(() =>
    this.isLost() ? Math.floor(Date.now() / 1000) : undefined,
  );
  private readonly isLong = lasting(() => this.began() !== undefined, shortInterruption);
  /** Unix seconds of its beginning. */
  readonly since = computed(() => (this.isLong() ? this.began() : undefined));
}
