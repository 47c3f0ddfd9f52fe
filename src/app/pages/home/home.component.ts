import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PvnSettingsService } from '../../areas/taxis/pvn-settings-service';
import { IconComponent } from '../../controls/icon/icon.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { machineName } from '../../core/store/device-names';
import { DevicesService } from '../../core/store/devices-service';
import { isSet } from '../../core/values';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { injectLeaveFarm } from '../../shell/leave-farm';
import { NotificationsTemplateComponent } from './notifications/notifications-template.component';
import { PvnCurrentEventsComponent } from './taxis/pvn-current-events.component';
import { PvnCurrentTasksComponent } from './taxis/pvn-current-tasks.component';
import { PvnNextTasksComponent } from './taxis/pvn-next-tasks.component';
import { PvnSelectionComponent } from './taxis/pvn-selection.component';
import { PvnSyncStatesComponent } from './taxis/pvn-sync-states.component';
import { PvnTaxiViewComponent } from './taxis/pvn-taxi-view.component';
import { StatusLegendComponent } from '../../widgets/machines/status-legend.component';
import { SystemStatusComponent } from './status/system-status.component';

/** The farm at a glance: which feeder needs somebody, what the milk taxi does, and what the machines have to say. */
@Component({
  selector: 'app-home',
  imports: [
    EmptyComponent,
    IconComponent,
    LabelPipe,
    NotificationsTemplateComponent,
    PageComponent,
    PvnCurrentEventsComponent,
    PvnCurrentTasksComponent,
    PvnNextTasksComponent,
    PvnSelectionComponent,
    PvnSyncStatesComponent,
    PvnTaxiViewComponent,
    StatusLegendComponent,
    SystemStatusComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './home.component.html',
  styleUrl: './home.component.css',
})
export class HomeComponent {
  private readonly converters = inject(Converters);
  protected readonly leaveFarm = injectLeaveFarm();
  protected readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);
  private readonly taxis = inject(PvnSettingsService);

  protected readonly hasFarm = computed(() => this.leaveFarm.hasFarm());
  /** The tiles of the last farm end, and new ones begin. */
  protected readonly display_dashboard = signal(true);

  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  private readonly maySeeTaxis = computed(() => this.permissions.getUserAccess('access', 'pvn'));
  protected readonly showsTaxis = computed(
    () => this.maySeeTaxis() && this.hasFarm() && this.display_dashboard(),
  );
  /** A single taxi needs no choice. The demo shows one. */
  protected readonly hasTaxiChoice = computed(
    () => !this.isDemo() && this.taxis.available_pvn().length !== 1,
  );
  /** The farm may have chosen another one in their place. The chosen one has tiles that tell it. */
  protected readonly silentTaxis = computed(() =>
    this.taxis
      .available_pvn()
      .filter(({ last_state, taxi_id }) => {
        return last_state === 'OFFLINE' && taxi_id !== this.taxis.selected_pvn()?.taxi_id;
      })
      .map((taxi) => machineName(taxi, (key) => this.converters.getLabel(key))),
  );
  /** That there are none is said once, in place of the choice. The demo has no choice. */
  protected readonly hasTaxis = computed(
    () => this.isDemo() || !this.isListed() || this.taxis.available_pvn().length > 0,
  );
  /** Who works with taxis sees the feeders only by right. All others come for the feeders. */
  protected readonly showsStatus = computed(() => {
    if (this.isDemo() || !this.maySeeTaxis()) return true;
    return this.display_dashboard() && this.permissions.getUserAccess('access', 'feeder');
  });
  protected readonly hasDrovik = computed(() => this.permissions.hasDrovik());
  /** The farm has named its machines. */
  protected readonly isListed = computed(() => this.devices.areListed());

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
