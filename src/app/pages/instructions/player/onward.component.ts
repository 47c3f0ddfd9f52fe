import { Component, computed, input } from '@angular/core';
import { faChevronDown, faChevronRight } from '@fortawesome/free-solid-svg-icons';
import { IconComponent } from '../../../controls/icon/icon.component';

/** Arrows that show where the next step is, and lead there. */
@Component({
  selector: 'button[appSopOnward]',
  imports: [IconComponent],
  template: `
    @for (arrow of [1, 2, 3]; track arrow) {
      <app-icon [name]="icon()" />
    }
  `,
  styleUrl: './onward.component.css',
  host: {
    class: 'onward',
    '[class.mobile]': 'mobile()',
  },
})
export class SopOnwardComponent {
  /** At the right, not below. */
  readonly mobile = input(false);
  protected readonly icon = computed(() => (this.mobile() ? faChevronRight : faChevronDown));
}
