import { Component, inject } from '@angular/core';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { WsHandler } from '../../core/transport/ws-handler';

/** Shown while a browser that was opened with a service token logs in by itself. */
@Component({
  selector: 'app-verification',
  imports: [LabelPipe],
  template: `
    <h1 tabindex="-1">Verify Login</h1>
    <button type="button" class="button" (click)="config.navigate('/app-login-dialog')">
      {{ 'return_to_login_text' | label }}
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

  constructor() {
    if (inject(PermissionsService).isVelnet()) {
      inject(WsHandler).setVelmoraConnectionType('CLOUD');
    }
  }
}
