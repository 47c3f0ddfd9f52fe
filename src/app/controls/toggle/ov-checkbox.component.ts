import { Component, computed, inject, input } from '@angular/core';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { IconComponent } from '../icon/icon.component';
import type { IconName } from '../icon/icons';
import { colors, lightColors } from './colors';
import { Toggle } from './toggle';

/** A tap flips it at once. */
@Component({
  selector: 'app-ov-checkbox',
  imports: [IconComponent, LabelPipe],
  template: `
    <label [class.locked]="isLocked()" [class.plain]="isPlain()">
      <input
        type="checkbox"
        [attr.aria-label]="name()"
        [class.light]="isLight()"
        [style.--fill]="fill()"
        [checked]="ticked()"
        [disabled]="isLocked()"
        (change)="flip()"
      />
      @if (shownIcon(); as icon) {
        <app-icon [name]="icon" />
      }
      @if (label(); as key) {
        <span [class.unseen]="compact()">{{ key | label }}</span>
      }
    </label>
  `,
  styleUrl: './toggle.css',
})
export class OvCheckboxComponent extends Toggle {
  /** One of the words in the table of colours; any other gives the usual blue. */
  readonly color = input<string>();
  readonly icon = input<IconName>();
  /** False leaves the icon out. */
  readonly fa = input(true);
  /** Where there is little room, the icon tells what the label says to readers of the screen. */
  readonly compact = input(false);
  /** It only tells a state, as in a table, and has no frame that asks for a tap. */
  readonly isPlain = input(false);
  /** The box stands in the legend of feeding curves, which has no room for icons on some windows. */
  readonly feeding_curves = input(false);

  private readonly config = inject(Config);

  protected readonly fill = computed(() => new Map(Object.entries(colors)).get(this.color() ?? ''));
  protected readonly isLight = computed(() => lightColors.has(this.color() ?? ''));
  protected readonly shownIcon = computed(() => {
    const hasNoRoom = this.feeding_curves() && this.config.window_size() === 'md';
    return this.fa() && !hasNoRoom ? this.icon() : undefined;
  });

  protected flip(): void {
    this.ticked.update((ticked) => !ticked);
    this.output.emit({ state: this.ticked() });
  }
}
