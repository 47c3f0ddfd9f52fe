/** The two terminals that anybody may try from the login page: of a feeder and of a scale. */
import { Injectable, signal } from '@angular/core';

class DisplayDemo {
  /** What remains of the demo, such as "9:59". */
  readonly time_left = signal('');
  protected readonly hasLogin = signal(false);

  /** The demo's page opens only to those who gave its access word. */
  canActivate(): boolean {
    return this.hasLogin();
  }
}

@Injectable({ providedIn: 'root' })
export class VncDvxDemoService extends DisplayDemo {
  /** The service word was given: nothing counts down. */
  readonly drovik_no_timeout = signal(false);

  setDvxDemoLogin(hasLogin: boolean): void {
    this.hasLogin.set(hasLogin);
  }
}

@Injectable({ providedIn: 'root' })
export class VncPjDemoService extends DisplayDemo {
  /** The service word was given: nothing counts down. */
  readonly scalora_no_timeout = signal(false);

  setPjDemoLogin(hasLogin: boolean): void {
    this.hasLogin.set(hasLogin);
  }
}
