import { Component, computed, input } from '@angular/core';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { drawings } from './drawings';
import type { IconName } from './icons';

/** One icon, as large as the text around it and in its colour. */
@Component({
  selector: 'app-icon',
  template: `
    @if (icon(); as icon) {
      <svg [attr.viewBox]="'0 0 ' + icon[0] + ' ' + icon[1]">
        <path fill="currentColor" [attr.d]="icon[4]" />
      </svg>
    }
  `,
  styles: `
    :host {
      display: inline-block;
      flex: none;
      width: 1.25em;
      height: 1em;
      line-height: 1;
      vertical-align: -0.125em;
    }
    svg {
      display: block;
      width: 100%;
      height: 100%;
      /* Some reach over their edge, and a clip for each costs the browser time in every frame. */
      overflow: visible;
    }
  `,
  host: {
    '[attr.role]': 'label() ? "img" : null',
    '[attr.aria-label]': 'label() || null',
    '[attr.aria-hidden]': 'label() ? null : true',
  },
})
export class IconComponent {
  /** A name of the table, or a glyph that only some pages load. */
  readonly name = input.required<IconName | Pick<IconDefinition, 'icon'>>();
  /** What the icon says where no text beside it does; without one, readers of the screen skip it. */
  readonly label = input<string>();

  protected readonly icon = computed(() => {
    const name = this.name();
    return (typeof name === 'string' ? drawings()[name] : name)?.icon;
  });
}
