import { Component, computed, inject, input } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { Converters } from '../../core/format/converters';
import { levels } from './status-levels';

type Lamp = 'green' | 'yellow' | 'red' | '';

/** Lit lamps by level, on the places of a traffic light laid on its side. */
const signals: readonly (readonly Lamp[])[] = [
  ['', '', ''],
  ['green', '', ''],
  ['green', 'yellow', ''],
  ['', 'yellow', ''],
  ['', 'yellow', 'red'],
  ['', '', 'red'],
];

const glyphs: Record<Exclude<Lamp, ''>, IconName> = {
  green: 'check',
  yellow: 'warning',
  red: 'close',
};

/** The three lamps of a feeder. Once their news are old they are dashed. */
@Component({
  selector: 'app-system-status-signal',
  imports: [IconComponent],
  template: `
    @for (lamp of lamps(); track $index) {
      <span [class]="['lamp', lamp]">
        @if (lamp) {
          <app-icon [name]="glyphs[lamp]" />
        }
      </span>
    }
  `,
  styleUrl: './system-status-signal.component.css',
  host: { role: 'img', '[attr.aria-label]': 'name()', '[class.old]': 'isOld()' },
})
export class SystemStatusSignalComponent {
  /** 1 normal operation, 5 feeds no calf; nothing or 0 lights no lamp. */
  readonly status = input<number>();
  readonly isOld = input(false);

  private readonly converters = inject(Converters);
  protected readonly glyphs = glyphs;
  protected readonly lamps = computed(() => signals[this.status() || 0]);
  protected readonly name = computed(() => {
    const level = levels.find(({ status }) => status === this.status());
    return level ? this.converters.getLabel(level.headline) : null;
  });
}
