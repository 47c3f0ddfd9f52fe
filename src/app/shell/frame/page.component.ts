import { NgTemplateOutlet } from '@angular/common';
import type { ElementRef } from '@angular/core';
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EmptyComponent } from '../../controls/state/empty.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { LoginService } from '../../core/session/login-service';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { injectLeaveFarm } from '../leave-farm';
import { HelpService } from '../help/help-service';
import { SideMenuComponent } from '../menu/side-menu.component';
import { FooterComponent } from './footer.component';
import { HeaderComponent } from './header.component';
import { injectIdentity } from './identity';
import type { PageIconName } from './page-icons';
import { SkipLinksComponent } from './skip-links.component';

/**
 * What every page behind the login stands in: header, side menu and footer around its own content.
 * Buttons marked with `pageAction` come into the header.
 */
@Component({
  selector: 'app-page',
  imports: [
    EmptyComponent,
    FooterComponent,
    HeaderComponent,
    LabelPipe,
    NgTemplateOutlet,
    SideMenuComponent,
    SkipLinksComponent,
  ],
  templateUrl: './page.component.html',
  styleUrl: './page.component.css',
})
export class PageComponent {
  /** Label key of the title, which also takes the focus when the page opens. */
  readonly label = input.required<LabelKey>();
  readonly icon = input<PageIconName>();
  /** The content takes exactly the room that there is, and scrolls in itself: for tables. */
  readonly fills = input(false);

  /** It says something also to technicians who have not chosen a farm yet. */
  readonly standsAlone = input(false);
  /** What is open in the page has a title of its own, and on a phone takes its place. */
  readonly hidesTitle = input(false);

  // The header's own.
  readonly filterButton = input(false);
  readonly infoButton = input(false);
  readonly hide_menu_and_logout = input(false);
  readonly is_dvx_demo_header = input(false);
  readonly is_pj_demo_header = input(false);
  readonly closeComponentCallback = input<() => void>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  protected readonly leaveFarm = injectLeaveFarm();
  protected readonly identity = injectIdentity();
  private readonly login = inject(LoginService);
  private readonly room = viewChild.required<ElementRef<HTMLElement>>('room');
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');

  protected readonly hasMenu = computed(
    () => !this.hide_menu_and_logout() && this.login.getUserLoggedIn(),
  );
  /** On a phone the open menu lies over the page. */
  protected readonly isCovered = computed(
    () =>
      this.hasMenu() && this.config.isMobileSize() && this.config.getSideMenuState() === 'expanded',
  );
  private readonly wasOnSide = signal(this.config.isOnSide());
  /** Where the choice stands. It leaves one place before it comes to the other, or it would be nowhere. */
  protected readonly choicePlace = computed(() => {
    const isOnSide = this.config.isOnSide();
    if (isOnSide !== this.wasOnSide()) return undefined;
    return isOnSide ? 'header' : 'content';
  });

  constructor() {
    const { config } = this;
    afterRenderEffect(() => this.wasOnSide.set(config.isOnSide()));
    const destroyed = inject(DestroyRef);
    // Whatever was measured before the farm was chosen had no room.
    afterRenderEffect(() => {
      if (this.leaveFarm.hasFarm()) this.converters.calcWidthForAllIdentifier();
    });
    afterNextRender(() => {
      const [room, content] = [this.room().nativeElement, this.content().nativeElement];
      config.setCurrentContent(room);
      config.page_scrollbar_bottom.set(false);
      config.page_scrollbar_top.set(true);
      const sizes = new ResizeObserver(() => {
        config.setPageHasScrollbar(this.fills() ? undefined : content);
        // What was the end may be so no longer, though nobody has scrolled.
        room.dispatchEvent(new Event('scroll'));
      });
      sizes.observe(room);
      sizes.observe(content);
      destroyed.onDestroy(() => sizes.disconnect());
    });
    const help = inject(HelpService);
    destroyed.onDestroy(() => {
      help.current_identifier = undefined;
      config.setCurrentContent(undefined);
      config.setPageHasScrollbar();
    });
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        const room = this.room().nativeElement;
        const scrollTo = (top: number) => room.scrollTo({ top, behavior: 'smooth' });
        if (state === 'SCROLL_TO_BOTTOM') scrollTo(room.scrollHeight);
        if (state === 'SCROLL_TO_TOP') scrollTo(0);
      });
  }
}
