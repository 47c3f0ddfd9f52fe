import { Component, computed, inject, input } from '@angular/core';
import { Converters } from '../../core/format/converters';

/** From which signal on, in dBm, there is one bar more. */
const steps = [-Infinity, -70, -65, -55];

/** How near a Bluetooth device is. */
@Component({
  selector: 'app-signal-bars',
  template: `
    <svg viewBox="0 0 24 20" role="img" [attr.aria-label]="name()">
      @for (step of steps; track step) {
        <rect
          width="4"
          [class.faint]="$index >= bars()"
          [attr.x]="1 + 6 * $index"
          [attr.y]="15 - 5 * $index"
          [attr.height]="5 + 5 * $index"
        />
      }
    </svg>
  `,
  styles: `
    svg {
      display: block;
      width: 24px;
      height: 20px;
      fill: currentColor;
    }
    .faint {
      fill: var(--line);
    }
  `,
})
export class SignalBarsComponent {
  /** 0 where it has not been seen yet. */
  readonly rssi = input.required<number>();

  private readonly converters = inject(Converters);
  protected readonly steps = steps;
  protected readonly bars = computed(() => {
    const rssi = this.rssi();
    return rssi === 0 ? 0 : steps.filter((step) => rssi >= step).length;
  });
  protected readonly name = computed(
    () => `${this.converters.getLabel('quality')}: ${this.bars()}/${steps.length}`,
  );
}
