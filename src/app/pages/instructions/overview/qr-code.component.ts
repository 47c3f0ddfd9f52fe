import { Component, computed, inject, input, output } from '@angular/core';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { BUILD_SETTINGS } from '../../../shell/build-settings';
import { OnlineOnlyComponent } from '../../../shell/online-only.component';
import { injectTrustedFrame } from '../../../shell/trusted-frame';
import { getQRCodeUrl, manualAddress } from './qr-code-address';

/** To be scanned from the screen, or printed for the barn: it opens one manual. */
@Component({
  selector: 'app-qr-code',
  imports: [DialogButtonsComponent, LabelPipe, OnlineOnlyComponent],
  template: `
    <h2 tabindex="-1">
      {{ 'qr_code' | label }}
      <small>{{ name() }}</small>
    </h2>
    <app-online-only [host]="host">
      <ng-template>
        <div class="code">
          <iframe
            sandbox="allow-scripts"
            referrerpolicy="no-referrer"
            [title]="'qr_code' | label"
            [src]="frame()"
          ></iframe>
        </div>
      </ng-template>
    </app-online-only>
    @if (permissions.isSopDeveloper()) {
      <a target="_blank" rel="noreferrer" [href]="address()">{{ address() }}</a>
    }
    <app-dialog-buttons cancel="" ok="close" (confirmed)="closed.emit()" />
  `,
  styles: `
    /* The service draws for a small frame, and a camera wants a large code. */
    .code {
      --side: 127px;
      width: calc(2 * var(--side));
      height: calc(2 * var(--side));
      margin: 0 auto var(--space-16);
    }
    iframe {
      width: var(--side);
      height: var(--side);
      border: 0;
      transform: scale(2);
      transform-origin: 0 0;
    }
    a {
      max-width: calc(100% - 2 * var(--space-16));
      margin: 0 var(--space-16) var(--space-16);
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    /* A phone on its side: all else stands beside the code. */
    @media (width >= 560px) and (height < 480px) {
      :host(:has(.code)) {
        display: grid;
        grid-template: auto auto 1fr / auto 240px;
      }
      .code {
        grid-area: 1 / 1 / 4;
        margin: var(--space-16) 0 var(--space-16) var(--space-16);
      }
      h2,
      a,
      app-dialog-buttons {
        grid-column: 2;
      }
      app-dialog-buttons {
        grid-row: 3;
        align-self: end;
      }
    }
  `,
  host: { class: 'dialog', '(document:keydown.escape)': 'closed.emit()' },
})
export class QrCodeComponent {
  readonly id = input.required<string>();
  /** What its manual is called. */
  readonly name = input.required<string>();
  readonly closed = output();

  protected readonly permissions = inject(PermissionsService);
  private readonly service = inject(BUILD_SETTINGS).qr_code_url;
  protected readonly host = new URL(this.service).host;
  private readonly trustedFrame = injectTrustedFrame();

  protected readonly address = computed(() => manualAddress(location.href, this.id()));
  protected readonly frame = computed(() =>
    this.trustedFrame(getQRCodeUrl(this.service, this.address()), this.host),
  );
}
