import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { Config } from '../../core/app/config';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { PhoneRoom } from '../phone-room';

/** A view of a page, or with sub-tabs a group of them. */
export interface TabMenuItem {
  /** Unique in its menu. */
  item_id: string;
  icon?: IconName | Pick<IconDefinition, 'icon'>;
  label: LabelKey;
  disabled?: boolean;
  /** The page marks the tab of the view that it shows. */
  selected?: boolean;
  callback?: () => void;
  subtabs?: readonly TabMenuItem[];
}

/** Px that stay free right of the last tab, and of a list of sub-tabs. */
const margin = 15;

let count = 0;

/**
 * The views of a page as a row of tabs. Where their names do not fit, and at the lower edge of small
 * windows, each is an icon alone.
 */
@Component({
  selector: 'app-tab-menu',
  imports: [IconComponent, LabelPipe],
  templateUrl: './tab-menu.component.html',
  styleUrl: './tab-menu.component.css',
  host: {
    role: 'navigation',
    '[class.bottom]': 'display_tabs_on_bottom()',
    '[hidden]': 'display_tabs_on_bottom() && room.hasKeyboard()',
    '[class.icons]': 'display_mobile()',
    '[class.iphone]': 'config.is_iphone && config.custom_orientation() === "portrait"',
  },
})
export class TabMenuComponent {
  readonly tabs = input.required<readonly TabMenuItem[]>();
  readonly display_tabs_on_bottom = input(false);

  protected readonly config = inject(Config);
  protected readonly room = inject(PhoneRoom);
  protected readonly id = `tabs-${++count}`;

  /** All tabs with their names, unseen: so wide the row would be. */
  private readonly copy = viewChild.required<ElementRef<HTMLElement>>('copy');
  private readonly isTooWide = signal(false);
  protected readonly display_mobile = computed(
    () => this.display_tabs_on_bottom() || this.isTooWide(),
  );
  /** The sub-tabs that are open, and their tab. */
  protected readonly opened = signal<{ list: HTMLElement; tab: HTMLElement } | undefined>(
    undefined,
  );

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = inject(DestroyRef);
    // Also when the phone is turned, which may bring the tabs to the other edge.
    afterRenderEffect(() => {
      this.config.inner_height();
      this.display_mobile();
      this.place();
    });
    afterNextRender(() => {
      const copy = this.copy().nativeElement;
      const sizes = new ResizeObserver(() => {
        this.isTooWide.set(innerWidth - copy.getBoundingClientRect().right < margin);
        this.place();
      });
      sizes.observe(host);
      sizes.observe(copy);
      destroyed.onDestroy(() => sizes.disconnect());
    });
  }

  /** The sub-tab that comes first is always the one next to its tab. */
  protected subtabsOf({ subtabs = [] }: TabMenuItem): readonly TabMenuItem[] {
    return this.display_tabs_on_bottom() ? subtabs.toReversed() : subtabs;
  }

  /** Those that open may do so before others close. */
  protected toggle({ newState }: ToggleEvent, list: HTMLElement, tab: HTMLElement): void {
    if (newState === 'open') this.opened.set({ list, tab });
    else if (this.opened()?.list === list) this.opened.set(undefined);
  }

  /** The list of sub-tabs comes to its tab, as far as the window reaches. */
  private place(): void {
    const opened = this.opened();
    if (!opened) return;
    const { list, tab } = opened;
    const { left, top, bottom, width } = tab.getBoundingClientRect();
    const isAbove = this.display_tabs_on_bottom();
    const { style } = list;
    style.minWidth = `${width}px`;
    // At the edge it would be narrower than it can be.
    style.left = '0';
    style.left = `${Math.min(left, innerWidth - list.offsetWidth - margin)}px`;
    style.top = isAbove ? '' : `${bottom}px`;
    style.bottom = isAbove ? `${innerHeight - top}px` : '';
  }

  protected selectSubtab(subtab: TabMenuItem, list: HTMLElement): void {
    list.hidePopover();
    subtab.callback?.();
  }
}
