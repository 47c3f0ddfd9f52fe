import { faCheck, faKey } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject, input, output } from '@angular/core';
import type { ServerAddress } from '../../../areas/server/addressing';
import {
  forgetNetwork,
  scanNetworks,
  type WlanScanResult,
} from '../../../areas/server/wifi-commands';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { keepFocus } from '../../../controls/keep-focus';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { injectAsk } from '../../../core/transport/ask';
import { injectSendNow } from '../send-now';

/** From one to three, nothing for what cannot be. */
function barsOf(percent: number | undefined): 1 | 2 | 3 | undefined {
  if (percent === undefined || percent < 0 || percent > 100) return undefined;
  if (percent <= 33) return 1;
  return percent <= 66 ? 2 : 3;
}

/** The networks that the server has found. A tap takes one over into the fields above. */
@Component({
  selector: 'app-wifi-networks',
  imports: [IconButtonComponent, IconComponent, LabelPipe],
  template: `
    <div class="head">
      <h3>{{ 'select_wifi' | label }}</h3>
      <button type="button" class="button" [disabled]="isScanning()" (click)="scan()">
        @if (isScanning()) {
          <span class="ring"></span>{{ 'wlan_scan_runs' | label }}
        } @else {
          <app-icon name="search" />{{ 'scan_wlan' | label }}
        }
      </button>
    </div>
    <ul class="rows">
      @for (row of rows(); track row.network.ssid) {
        <li>
          <button
            type="button"
            class="row"
            [attr.aria-pressed]="row.network.ssid === chosen()"
            (click)="picked.emit(row.network)"
          >
            <span>{{ row.network.ssid }}</span>
            <app-icon [name]="row.known.icon" [label]="row.known.name" />
            @if (row.bars; as bars) {
              <span class="bars" role="img" [attr.aria-label]="row.network.percent + ' %'">
                @for (bar of [1, 2, 3]; track bar) {
                  <i [class.on]="bar <= bars"></i>
                }
              </span>
            }
          </button>
          @if (row.network.canBeForgotten) {
            <button
              type="button"
              class="button delete"
              appIconButton="trash"
              [text]="('forget_wlan' | label) + ': ' + row.network.ssid"
              (click)="forget(row.network)"
            ></button>
          }
        </li>
      }
    </ul>
  `,
  styleUrl: './wifi-networks.component.css',
})
export class WifiNetworksComponent {
  readonly address = input.required<ServerAddress>();
  readonly networks = input.required<readonly WlanScanResult[]>();
  /** The name of the network that the server joins. */
  readonly chosen = input<string>();
  /** Somebody lets the server search, perhaps on another device. */
  readonly isScanning = input(false);
  readonly picked = output<WlanScanResult>();

  private readonly ask = injectAsk();
  private readonly converters = inject(Converters);
  private readonly sendNow = injectSendNow();

  protected readonly rows = computed(() => {
    const known = { icon: faCheck, name: this.converters.getLabel('wlan_password_known') };
    const locked = { icon: faKey, name: this.converters.getLabel('wlan_password_needed') };
    return this.networks().map((network) => ({
      network,
      known: network.pw ? known : locked,
      bars: barsOf(network.percent),
    }));
  });

  constructor() {
    keepFocus(this.rows);
  }

  protected scan(): void {
    this.sendNow(scanNetworks(this.address()));
  }

  protected async forget({ ssid }: WlanScanResult): Promise<void> {
    await this.ask(forgetNetwork(this.address(), ssid), { tellRefusal: true });
  }
}
