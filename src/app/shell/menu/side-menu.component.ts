import type { ElementRef } from '@angular/core';
import { afterNextRender, Component, computed, inject, Injector, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { closedMenus } from '../../core/window/shared-flags';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { OpenedDetail } from '../frame/opened-detail';
import { injectLeaveFarm } from '../leave-farm';
import { injectAdmission } from '../routes/admission';
import { pages } from '../routes/pages';
import type { MenuGroup } from './menu-groups';
import { groupOf, menuRows } from './menu-rows';
import { SideMenuItemComponent } from './side-menu-item.component';

/** Pages about one farm: a technician chooses it first. */
const farmPages = ['app-calf-list', 'app-feeder-overview', 'app-calf-management'];

/**
 * The way to every page that the user may open. It is built anew with each page, so what is to last
 * (width, open group, scroll position) is kept by `Config`.
 */
@Component({
  selector: 'app-side-menu',
  imports: [LabelPipe, SideMenuItemComponent],
  templateUrl: './side-menu.component.html',
  styleUrl: './side-menu.component.css',
  host: { '(window:resize)': 'setStateClass()', '(keydown.escape)': 'reduceOnPhone()' },
})
export class SideMenuComponent {
  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly leaveFarm = injectLeaveFarm();
  private readonly injector = inject(Injector);
  private readonly devices = inject(DevicesService);
  private readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly openedDetail = inject(OpenedDetail);
  private readonly mayOpen = injectAdmission();
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');

  protected readonly rows = computed(() =>
    menuRows({
      pages,
      mayOpen: this.mayOpen,
      farm: { permissions: this.permissions, devices: this.devices },
      submenus: this.config.submenus(),
      address: this.config.getActivePage(),
    }),
  );

  constructor() {
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state === 'SELECT_FARM') this.closeSubmenus();
        if (state === 'SELECT_FARM' || state === 'VIEWPORT_CHANGED') this.reduceOnPhone();
      });
    this.reduceOnPhone();
    this.showPage();
  }

  /** The narrow menu has no room for words. */
  protected hint(label: LabelKey): string {
    return this.config.getSideMenuState() === 'reduced' ? this.converters.getLabel(label) : '';
  }

  /** The group of the feeders has the name of their family. */
  protected getFeederLabel(): LabelKey {
    if (!this.devices.hasVordaDevices()) return 'dv_';
    return this.devices.hasDvxDevices() ? 'automaten' : 'vorda_';
  }

  private noFarmSelected(): boolean {
    return !this.config.getTechnicianFarmId() && !this.config.getSelectedTechnicianFarmName();
  }

  protected isLocked(path: string): boolean {
    return farmPages.includes(path) && this.login.getUserIsTechnician() && this.noFarmSelected();
  }

  protected navigateTo(path: string, group?: MenuGroup): void {
    this.closeSubmenus(group);
    // Whoever chooses the page that is open wants to see it.
    if (this.config.getActivePage() === `/${path}`) this.openedDetail.close();
    if (!this.isLocked(path)) void this.config.navigate(`/${path}`);
    if (['lg', 'xl'].includes(this.config.window_size())) this.config.setSideMenu('expanded');
  }

  protected openSubmenu(group: MenuGroup): void {
    const wasOpen = this.config.submenus()[group];
    this.closeSubmenus();
    if (wasOpen) return;
    this.config.submenus.update((submenus) => ({ ...submenus, [group]: true }));
    this.config.setSideMenu('expanded');
    afterNextRender(() => this.showGroup(), { injector: this.injector });
  }

  /** Its pages, or as many of them as there is room for under its head. */
  private showGroup(): void {
    const rows = this.list().nativeElement.querySelectorAll('.in-group');
    rows[rows.length - 1]?.scrollIntoView({ block: 'nearest' });
    rows[0]?.previousElementSibling?.scrollIntoView({ block: 'nearest' });
  }

  /** Also who opens a page by its address, or loads it anew, finds it in the menu. */
  private showPage(): void {
    const group = groupOf(pages, this.config.getActivePage());
    const opens = group && !this.config.submenus()[group];
    if (group) this.config.submenus.set({ ...closedMenus, [group]: true });
    afterNextRender(() => {
      const list = this.list().nativeElement;
      list.scrollTop = this.config.sidemenu_scroll_top();
      if (opens) this.showGroup();
      // The page's own row stands below the head of its group.
      [...list.querySelectorAll('.current')].at(-1)?.scrollIntoView({ block: 'nearest' });
    });
  }

  private closeSubmenus(except?: MenuGroup): void {
    this.config.submenus.update((submenus) =>
      except ? { ...closedMenus, [except]: submenus[except] } : closedMenus,
    );
  }

  /** There the open menu hides the page, or leaves it little room. */
  protected reduceOnPhone(): void {
    const { config } = this;
    if (config.isMobileSize() || config.isOnSide()) config.setSideMenu('reduced');
  }

  /** Who draws his window larger or smaller before he has touched the menu gets the fitting one. */
  protected setStateClass(): void {
    if (this.config.getSideMenuState()) return;
    this.config.setSideMenu(this.config.window_size() === 'xl' ? 'reduced' : 'expanded');
  }
}
