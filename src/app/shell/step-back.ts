import { computed, inject, Injectable } from '@angular/core';
import { CanDeactiveService } from '../core/editing/can-deactive-service';
import { Config } from '../core/app/config';
import { OpenCards } from './card/open-cards';
import { OpenedDetail } from './frame/opened-detail';
import { viewOf } from './loading-screen/views';

/** Whatever can lie on top, in the order in which it does. A calendar is a dialog of the browser's own. */
const layers = '.layer:not([inert]) :is([role=dialog], dialog[open]), app-loadingscreen > .cover';

/**
 * A step back, by whichever button, first ends what lies over the page or is open in it. It does so as
 * the Escape key does: what must be answered stays.
 */
@Injectable({ providedIn: 'root' })
export class StepBack {
  private readonly cards = inject(OpenCards).cards;
  private readonly config = inject(Config);
  private readonly leaving = inject(CanDeactiveService);
  private readonly openedDetail = inject(OpenedDetail);

  private readonly wait = computed(() => viewOf(this.config.loadingscreen().state));
  private readonly isCovered = computed(() => {
    const { config, cards, wait } = this;
    const view = wait();
    const isTold = view !== undefined && !view.isPatient;
    return isTold || config.show_select() || config.isModalOpen() || cards().length > 0;
  });
  /** On a phone it covers the page. */
  private readonly isMenuOpen = computed(
    () => this.config.isMobileSize() && this.config.getSideMenuState() === 'expanded',
  );
  readonly isHeld = computed(
    () => this.isCovered() || this.isMenuOpen() || this.openedDetail.isOpen(),
  );

  /** False when the step leads to the page before. */
  end(): boolean {
    // Sub-tabs, which the Escape key closes without the page.
    const list = document.querySelector<HTMLElement>(':popover-open');
    list?.hidePopover();
    if (list) return true;
    const top = Array.from(document.querySelectorAll<HTMLElement>(layers)).at(-1);
    // A page can be left while it waits, unless it saves what was entered.
    const isSaving = this.wait() !== undefined && this.leaving.hasChange();
    const isOverPage = this.isCovered() || isSaving || top?.matches('dialog');
    if (!isOverPage) return this.closeMenu() || this.openedDetail.close();
    const target = top?.contains(document.activeElement) ? document.activeElement : top;
    const escape = { key: 'Escape', bubbles: true, cancelable: true };
    target?.dispatchEvent(new KeyboardEvent('keydown', escape));
    return true;
  }

  private closeMenu(): boolean {
    const wasOpen = this.isMenuOpen();
    if (wasOpen) this.config.setSideMenu('reduced');
    return wasOpen;
  }
}
