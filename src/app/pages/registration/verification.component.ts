import { Component, inject } from '@angular/core';
import { PermissionsService } from '../../core/app/permissions-service';
import { WsHandler } from '../../core/transport/ws-handler';

/** Shown while a browser that was opened with a service token logs in by itself. */
@Component({
  selector: 'app-verification',
  template: `<h1 tabindex="-1"><span class="ring"></span>Verify Login</h1>`,
  styles: `
    :host {
      display: grid;
      place-items: center;
      height: 100%;
    }
    h1 {
      display: flex;
      align-items: center;
      gap: var(--space-12);
      color: var(--navy);
    }
  `,
})
export class VerificationComponent {
  constructor() {
    if (inject(PermissionsService).isVelnet()) {
      inject(WsHandler).setVelmoraConnectionType('CLOUD');
    }
  }
}
