import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EmptyComponent } from '../../controls/state/empty.component';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { Config } from '../../core/app/config';
import { PermissionsService } from '../../core/app/permissions-service';
import { Converters } from '../../core/format/converters';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { injectLeaveFarm } from '../../shell/leave-farm';
import { NotificationsTemplateComponent } from './notifications/notifications-template.component';
import { StatusLegendComponent } from '../../widgets/machines/status-legend.component';
import { SystemStatusComponent } from './status/system-status.component';

/** The farm at a glance: which feeder needs somebody, and what the machines have to say. */
@Component({
  selector: 'app-home',
  imports: [
    EmptyComponent,
    NotificationsTemplateComponent,
    PageComponent,
    StatusLegendComponent,
    SystemStatusComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './home.component.html',
  styleUrl: './home.component.css',
})
export class HomeComponent {
  protected readonly converters = inject(Converters);
  protected readonly leaveFarm = injectLeaveFarm();
  protected readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);

  /** A technician who has just logged in has not said yet which farm he looks after. */
  protected readonly hasFarm = computed(
    () => !this.leaveFarm.hasChoice() || Boolean(this.config.getSelectedTechnicianFarmName()),
  );
  /** The tiles of the last farm end, and new ones begin. */
  protected readonly display_dashboard = signal(true);

  /** Who works with taxis sees the feeders only by right. All others come for the feeders. */
  protected readonly showsStatus = computed(() => {
    const { permissions } = this;
    const comesForTaxis =
      !this.config.is_demo_version() && permissions.getUserAccess('access', 'pvn');
    if (!comesForTaxis) return true;
    return this.display_dashboard() && permissions.getUserAccess('access', 'feeder');
  });
  protected readonly hasDrovik = computed(() => this.permissions.hasDrovik());
  /** The farm has named its machines. */
  protected readonly isListed = computed(() => Object.keys(this.devices.getDevices()).length > 0);

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-startpage';
    let timer: ReturnType<typeof setTimeout> | undefined;
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state }) => {
        if (state !== 'SELECT_FARM') return;
        clearTimeout(timer);
        this.display_dashboard.set(false);
        timer = setTimeout(() => this.display_dashboard.set(true), 500);
      });
  }
}
