import { Component, computed, input, output } from '@angular/core';
import { SopColors, SopIcons } from '../../../../areas/instructions/sop-icons';
import type { SopIcon } from '../../../../areas/instructions/sop-records';
import { labelKey } from '../../../../core/format/label-keys';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { SopIconComponent } from '../../sop-icon.component';

/** An icon and its colour, all in view: `<sop-edit-icon [icon]="part" (changed)="…" />`. */
@Component({
  selector: 'sop-edit-icon',
  imports: [LabelPipe, SopIconComponent],
  template: `
    <div role="group" [attr.aria-label]="'icons' | label">
      @for (name of names; track name) {
        @let text = nameOf(name) | label;
        <button
          type="button"
          class="button"
          [title]="text"
          [attr.aria-label]="text"
          [attr.aria-pressed]="name === icon().icon"
          (click)="change({ icon: name })"
        >
          <app-sop-icon [icon]="{ type: 'ICON', icon: name, color: icon().color }" />
        </button>
      }
    </div>
    <strong>{{ 'color' | label }}</strong>
    <div role="group" [attr.aria-label]="'color' | label">
      @for (color of colors; track color.color) {
        <button
          type="button"
          class="button"
          [attr.aria-pressed]="color.color === shownColor()"
          (click)="change({ color })"
        >
          <app-sop-icon [icon]="{ type: 'ICON', icon: icon().icon, color }" />
          {{ labelKey(color.color) | label }}
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    strong {
      display: block;
      margin-bottom: var(--space-4);
    }
    div {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-8);
    }
    .button {
      padding-inline: var(--space-8);
    }
    div + strong {
      margin-top: var(--space-16);
    }
    [aria-pressed='true'] {
      outline: 3px solid var(--accent-strong);
      outline-offset: -2px;
      background: var(--accent-soft);
    }
  `,
})
export class SopEditIconComponent {
  readonly icon = input.required<SopIcon>();
  readonly changed = output<SopIcon>();

  protected readonly labelKey = labelKey;
  protected readonly nameOf = (icon: string) => labelKey(`icon_${icon}`);
  protected readonly names = Object.keys(SopIcons).sort();
  protected readonly colors = Object.values(SopColors);
  protected readonly shownColor = computed(() => this.icon().color?.color);

  protected change(change: Partial<SopIcon>): void {
    this.changed.emit({ ...this.icon(), ...change });
  }
}
