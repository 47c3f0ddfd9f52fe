import { Component, computed, inject, input, signal } from '@angular/core';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { Interruption } from '../../core/session/interruption';
import { LoginService } from '../../core/session/login-service';
import { OnlineStatus } from '../../core/app/online-status';
import { PermissionsService } from '../../core/session/permissions-service';
import { Converters } from '../../core/format/converters';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { WsHandler } from '../../core/transport/ws-handler';
import { BUILD_SETTINGS } from '../build-settings';
import { ModalDirective } from '../card/modal.directive';
import { ConnectionsComponent } from './connections.component';
import { registerFarmConnections } from './farm-connections';

/**
 * The bar under every page. A lost connection is told here and nowhere else, so that nothing moves; where
 * a page hides it, below the page's table.
 */
@Component({
  selector: 'app-footer',
  imports: [ConnectionsComponent, IconButtonComponent, IconComponent, LabelPipe, ModalDirective],
  templateUrl: './footer.component.html',
  styleUrl: './footer.component.css',
})
export class FooterComponent {
  /** The page is longer than the room that it has. */
  readonly page_has_scrollbar = input(false);
  readonly page_scrollbar_bottom = input(false);
  readonly page_scrollbar_top = input(false);
  /** Px of the side menu beside the page: what the footer has for a page stands below the page. */
  readonly beside = input(0);

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly status = inject(OnlineStatus);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly interruption = inject(Interruption);
  private readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly storeUrl = inject(BUILD_SETTINGS).store_url;
  private readonly wsHandler = inject(WsHandler);

  protected readonly details_open = signal(false);

  protected readonly newerVersion = computed(() => {
    const { login, permissions } = this;
    const canUpdate = permissions.isCloudApp() || permissions.isBrowser();
    return login.getOnlineState() === 'LOGGED_IN_ONLINE' && canUpdate && login.hasNewerVersion();
  });
  protected readonly lastUpdate = computed(() => {
    const isCalfList = this.config.getActivePage() === '/app-calf-list';
    const isOld = isCalfList && !this.devices.isEveryFeederOnline();
    return isOld && !this.page_has_scrollbar() && this.config.last_update_calf_list();
  });

  /** Before the login there is no farm to be connected with. */
  protected readonly showsConnections = computed(() => this.login.getUserLoggedIn());
  protected readonly link = computed(() => {
    if (this.status.allOnline()) return { icon: 'linked', kind: 'good', word: 'online' } as const;
    if (this.status.somethingConnected())
      return { icon: 'linked', kind: 'some', word: 'fehler' } as const;
    if (this.status.nothingOnline())
      return { icon: 'unlinked', kind: 'none', word: 'offline' } as const;
    return undefined;
  });
  protected readonly lost = computed(() => {
    const since = this.interruption.since();
    if (since === undefined) return undefined;
    const time = this.converters.calcDateTime(since, 'shorttime');
    const { length } = this.wsHandler.getOfflineMessages();
    return {
      what: this.interruption.what(),
      since:
        length > 0
          ? this.converters.getExtLabel('connection_lost_entries', time, length)
          : this.converters.getExtLabel('connection_lost_since', time),
    } as const;
  });

  constructor() {
    registerFarmConnections();
  }

  /** A page is loaded anew; the installed app comes from its store. */
  protected showVersionInfo(): void {
    const { config, storeUrl } = this;
    const words = { header: 'ur_update', content: 'please_update' } as const;
    if (this.permissions.isBrowser()) config.openModal({ type: 'update_browser' });
    else config.openModal({ type: storeUrl ? 'update_dialog' : 'info_dialog', ...words });
  }

  protected scroll(where: 'SCROLL_TO_BOTTOM' | 'SCROLL_TO_TOP'): void {
    this.dataHandler.sendMessageCallback(where);
  }
}
