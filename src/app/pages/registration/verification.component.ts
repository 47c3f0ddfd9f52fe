import { Component, inject } from '@angular/core';
import { Config } from '../../core/app/config';
import { PermissionsService } from '../../core/session/permissions-service';
import { Converters } from '../../core/format/converters';
import { WsHandler } from '../../core/transport/ws-handler';

/** Shown while a browser that was opened with a service token logs in by itself. */
@Component({
  selector: 'app-verification',
  template: `
    <h1 tabindex="-1">Verify Login</h1>
    <button type="button" class="button" (click)="config.navigate('/app-login-dialog')">
      {{ converters.getLabel('return_to_login_text') }}
    </button>
  `,
  styles: `
    :host {
      display: grid;
      place-content: center;
      justify-items: center;
      gap: var(--space-24);
      height: 100%;
    }
    h1 {
      color: var(--navy);
    }
    /* Whoever is let in never sees it. */
    button {
      animation: appear 1ms 5s backwards;
    }
    @keyframes appear {
      from {
        visibility: hidden;
      }
    }
  `,
})
export class VerificationComponent {
  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);

  constructor() {
    if (inject(PermissionsService).isVelnet()) {
      inject(WsHandler).setVelmoraConnectionType('CLOUD');
    }
  }
}
