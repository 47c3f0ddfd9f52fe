import { Component, computed, input } from '@angular/core';
import { partPictures } from './pictures';

/** The picture of a feeder or of one of its parts. */
@Component({
  selector: 'app-part-picture',
  template: `
    <svg viewBox="0 0 24 24">
      <path
        fill="none"
        stroke="currentColor"
        stroke-width="2"
        stroke-linejoin="round"
        stroke-linecap="round"
        [attr.d]="lines()"
      />
    </svg>
  `,
  styles: `
    :host {
      flex: none;
      width: 24px;
      height: 24px;
    }
    svg {
      display: block;
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class PartPictureComponent {
  /** The name that the feeder gives the part, such as "MIXER". */
  readonly part = input.required<string>();

  protected readonly lines = computed(() => partPictures.get(this.part()) ?? null);
}
