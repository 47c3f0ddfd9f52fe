import { Component, computed, inject, input } from '@angular/core';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { IconComponent } from '../icon/icon.component';
import type { IconName } from '../icon/icons';

export type StateKind = 'normal' | 'warning' | 'alarm';

const glyphs: Record<StateKind, IconName> = { normal: 'check', warning: 'warning', alarm: 'close' };

/**
 * How a machine or a calf is, in a word beside a glyph:
 * `<app-state kind="alarm">Offline</app-state>`. An interruption makes it old and takes nothing away.
 */
@Component({
  selector: 'app-state',
  imports: [IconComponent, LabelPipe],
  template: `
    <app-icon [name]="asOf() === undefined ? (icon() ?? glyphs[kind()]) : 'clock'" />
    <span>
      <span class="word"><ng-content /></span>
      @if (asOf() !== undefined) {
        {{ 'as_of' | label: time() }}
      }
    </span>
  `,
  styleUrl: './state.component.css',
  host: { '[class]': "asOf() === undefined ? kind() : 'old'" },
})
export class StateComponent {
  readonly kind = input<StateKind>('normal');
  /** In place of the glyph of its kind. */
  readonly icon = input<IconName>();
  /** Unix seconds of the last message, once the state may have changed since. */
  readonly asOf = input<number>();

  private readonly converters = inject(Converters);
  protected readonly glyphs = glyphs;
  protected readonly time = computed(() => {
    const time = this.asOf() ?? 0;
    const form = this.converters.isToday(time) ? 'shorttime' : 'shortdateshorttime_comma';
    return this.converters.calcDateTime(time, form);
  });
}
