import { Component, computed, input } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { pageIcons, type PageIconName } from '../frame/page-icons';

/** What a row of the side menu shows. Whatever stands around it takes the clicks. */
@Component({
  selector: 'app-side-menu-item',
  imports: [IconComponent, LabelPipe],
  template: `
    <span class="icon"><app-icon [name]="glyph()" /></span>
    <span class="label">{{ label() | label }}<ng-content /></span>
    @if (has_submenu()) {
      <app-icon class="angle" [name]="isOpen() ? 'caret-down' : 'next'" />
    }
  `,
  styleUrl: './side-menu-item.component.css',
  host: { '[class.child]': 'is_submenu()' },
})
export class SideMenuItemComponent {
  readonly icon = input.required<PageIconName>();
  readonly label = input.required<LabelKey>();
  readonly has_submenu = input(false);
  /** The group whose state the angle shows. */
  readonly submenu = input('');
  readonly submenus = input<Readonly<Record<string, boolean>>>({});
  readonly is_submenu = input(false);

  protected readonly glyph = computed(() => pageIcons[this.icon()]);
  protected readonly isOpen = computed(() => this.submenus()[this.submenu()] === true);
}
