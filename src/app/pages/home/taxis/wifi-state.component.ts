import { Component, computed, inject, input } from '@angular/core';
import { Converters } from '../../../core/format/converters';

/** From 0, not heard, to 3. */
export type WifiLevel = 0 | 1 | 2 | 3;

/** `rssi`: how strongly a taxi is heard. */
export function wifiLevel(rssi = 0): WifiLevel {
  if (rssi < 15) return 0;
  if (rssi < 35) return 1;
  return rssi < 60 ? 2 : 3;
}

const waves = ['M17 24a10 10 0 0 1 14 0', 'M11 17.5a19 19 0 0 1 26 0', 'M5 11a28 28 0 0 1 38 0'];

/** How well a machine is heard: as many waves as it has levels, crossed out when it is not heard. */
@Component({
  selector: 'app-wifi-state',
  template: `
    @if (waves[state()] || state() === 3) {
      <svg viewBox="0 0 48 40" role="img" [attr.aria-label]="name()">
        <title>{{ name() }}</title>
        <circle cx="24" cy="32" r="3.5" />
        @for (wave of waves; track wave) {
          <path [class.faint]="$index >= state()" [attr.d]="wave" />
        }
        @if (state() === 0) {
          <path class="gap" d="M7 3l34 34" />
          <path d="M7 3l34 34" />
        }
      </svg>
    }
  `,
  styles: `
    :host {
      display: inline-block;
      width: 36px;
      height: 30px;
      color: var(--good-strong);
    }
    :host(.weak) {
      color: var(--warn-strong);
    }
    :host(.silent) {
      color: var(--bad);
    }
    svg {
      display: block;
    }
    circle {
      fill: currentColor;
    }
    path {
      fill: none;
      stroke: currentColor;
      stroke-width: 4.5;
      stroke-linecap: round;
    }
    .faint {
      stroke: var(--line);
    }
    :host(.silent) .faint {
      stroke: currentColor;
    }
    .gap {
      stroke: var(--card);
      stroke-width: 10;
    }
  `,
  host: { '[class.silent]': 'state() === 0', '[class.weak]': 'state() === 1' },
})
export class WifiStateComponent {
  readonly state = input(0);

  private readonly converters = inject(Converters);
  protected readonly waves = waves;
  protected readonly name = computed(
    () => `${this.converters.getLabel('quality')}: ${this.state()}/3`,
  );
}
