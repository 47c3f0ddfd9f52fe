/** What frames every page: the header's way back, the side menu and the footer. */
import { computed, signal } from '@angular/core';
import type { WindowSize } from './window-size';

export type SideMenuState = 'reduced' | 'expanded';

export class PageFrame {
  readonly show_footer = signal(true);
  readonly footer_height = computed(() => (this.show_footer() ? 46 : 0));
  /** None until the side menu was drawn or a page was opened on a phone. */
  readonly side_menu = signal<SideMenuState | undefined>(undefined);
  /** The page is taller than the room between header and footer. */
  readonly page_has_scrollbar = signal(false);
  private current_content?: HTMLElement;
  private header_components: { token: number; callback: () => void }[] = [];
  private header_component_token = 0;

  constructor(private readonly size: WindowSize) {}

  /** On small windows the menu covers the page or is gone. `notch` is the room beside a camera. */
  getMenuWidth(notch: number): number {
    const reduced = this.side_menu() === 'reduced';
    const width = this.size.inner_width();
    if (this.size.isMobile()) return reduced ? 0 : width;
    return (reduced ? 76 : 300) + notch;
  }

  setPageHasScrollbar(element?: HTMLElement): void {
    const room = this.size.inner_height() - this.size.header_height() - this.footer_height();
    this.page_has_scrollbar.set(element !== undefined && element.offsetHeight > room);
  }

  setCurrentContent(container: HTMLElement | undefined): void {
    this.current_content = container;
  }

  scrollToTop(): void {
    this.current_content?.scrollTo({ top: 0 });
  }

  getHeaderComponentToken(): number {
    return ++this.header_component_token;
  }

  registerHeaderComponent(token: number, callback: () => void): void {
    this.header_components.push({ token, callback });
  }

  removeHeaderComponent(token: number): void {
    this.header_components = this.header_components.filter((header) => header.token !== token);
  }

  /** Two headers exist while one page replaces another: the newest answers. */
  triggerHeaderComponent(): void {
    this.header_components.at(-1)?.callback();
  }
}
