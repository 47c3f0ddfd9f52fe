import { Component, computed, DestroyRef, effect, inject, input } from '@angular/core';
import { faCircleQuestion, faFilter } from '@fortawesome/free-solid-svg-icons';
import { VncDvxDemoService, VncPjDemoService } from '../../areas/displays/display-demos';
import { SopService } from '../../areas/instructions/sop-service';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import type { LabelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { HelpButtonComponent } from '../help/help-button.component';
import { injectLeaveFarm } from '../leave-farm';
import { StepBack } from '../step-back';
import { injectIdentity } from './identity';
import { LogoComponent } from './logo.component';
import { OpenedDetail } from './opened-detail';
import { pageIcons, type PageIconName } from './page-icons';
import { SkipLinksComponent } from './skip-links.component';

/** Pages that people without a login reach from the login page, and leave again. */
const openPages = ['/app-registration', '/app-health-scorer'];

/**
 * The bar over a page: where one is and for whom, and the way to the menu, back and out. The phone's
 * back button ends in `goBack` of the newest header.
 */
@Component({
  selector: 'app-header',
  imports: [
    HelpButtonComponent,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    LogoComponent,
    SkipLinksComponent,
  ],
  templateUrl: './header.component.html',
  styleUrl: './header.component.css',
  host: { '[style.min-height.px]': 'config.header_height()' },
})
export class HeaderComponent {
  readonly label = input.required<LabelKey>();
  readonly icon = input<PageIconName>();
  readonly filterButton = input(false);
  readonly infoButton = input(false);
  readonly hide_menu_and_logout = input(false);
  readonly is_dvx_demo_header = input(false);
  readonly is_pj_demo_header = input(false);
  /** Closes what the page has opened. The next step back calls it, once, and stays on the page. */
  readonly closeComponentCallback = input<() => void>();

  protected readonly config = inject(Config);
  protected readonly permissions = inject(PermissionsService);
  protected readonly sop = inject(SopService);
  protected readonly leaveFarm = injectLeaveFarm();
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  private readonly openedDetail = inject(OpenedDetail);
  private readonly stepBack = inject(StepBack);
  private readonly feederDemo = inject(VncDvxDemoService);
  private readonly scaleDemo = inject(VncPjDemoService);

  protected readonly glyph = computed(() => {
    const icon = this.icon();
    return icon && pageIcons[icon];
  });
  protected readonly filterIcon = faFilter;
  /** An open filter bar tells it by itself. */
  protected readonly hidesRows = computed(
    () => this.config.hide_filter() && this.config.filter_hides_rows(),
  );
  protected readonly guideIcon = faCircleQuestion;
  protected readonly size = this.config.window_size;
  protected readonly menuIcon = computed(() => {
    const isOpen = this.config.getSideMenuState() !== 'reduced';
    if (this.size() === 'xl') return isOpen ? 'previous' : 'next';
    return isOpen ? 'close' : 'menu';
  });
  private readonly isWide = computed(() => ['lg', 'xl'].includes(this.size()));
  private readonly page = computed(() => this.config.getActivePage());
  protected readonly identity = injectIdentity();
  protected readonly timeLeft = computed(() => {
    if (this.is_dvx_demo_header() && !this.feederDemo.drovik_no_timeout())
      return this.feederDemo.time_left();
    if (this.is_pj_demo_header() && !this.scaleDemo.scalora_no_timeout())
      return this.scaleDemo.time_left();
    return '';
  });
  protected readonly isDemo = computed(() => this.is_dvx_demo_header() || this.is_pj_demo_header());
  /** Whoever has opened the page by its address has no page to go back to. */
  protected readonly showsLogin = computed(() => {
    const isGuest = openPages.includes(this.page()) && !this.login.getUserLoggedIn();
    return this.page() === '/product_dsgvo' || (isGuest && !this.showsBack());
  });
  protected readonly showsGuide = computed(
    () => this.page() === '/sop' && this.sop.current() === 'view',
  );
  protected readonly showsLogo = this.isWide;
  protected readonly showsBack = computed(
    () =>
      !this.isDemo() &&
      (this.config.pages.length > 1 || this.openedDetail.isOpen()) &&
      (!this.isWide() || (openPages.includes(this.page()) && !this.login.getUserLoggedIn())),
  );
  protected readonly canGoBack = computed(
    () => openPages.includes(this.page()) || this.login.getUserLoggedIn(),
  );

  constructor() {
    const token = this.config.getHeaderComponentToken();
    this.config.registerHeaderComponent(token, () => this.goBack());
    effect(() => this.openedDetail.set(this.closeComponentCallback()));
    inject(DestroyRef).onDestroy(() => {
      this.config.removeHeaderComponent(token);
      this.openedDetail.set(undefined);
    });
  }

  goBack(): void {
    if (!this.stepBack.end()) this.config.previousPage();
  }

  protected onMenuButton(): void {
    this.config.switchSideMenu();
    if (this.config.getSideMenuState() === 'expanded') this.config.scrollToTop();
  }

  protected goToLogin(): void {
    void this.config.navigate('/app-login-dialog');
  }

  protected toggleFilter(): void {
    this.config.hide_filter.update((isHidden) => !isHidden);
    this.dataHandler.sendMessageCallback('FILTER_CHANGED', this.config.hide_filter());
    this.dataHandler.sendMessageCallback('VIEWPORT_CHANGED');
  }

  protected toggleInfo(): void {
    this.config.show_info.update((isShown) => !isShown);
    this.dataHandler.sendMessageCallback('VIEWPORT_CHANGED');
    this.dataHandler.sendMessageCallback('INFO_CHANGED');
  }
}
