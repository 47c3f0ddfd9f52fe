import { Component, computed, effect, inject, signal } from '@angular/core';
import { EmptyComponent } from '../../controls/state/empty.component';
import { PermissionsService } from '../../core/app/permissions-service';
import { Converters } from '../../core/format/converters';
import { DevicesService } from '../../core/store/devices-service';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { CalfListTableComponent } from './list/calf-list-table.component';
import { tabs, views, type ViewName } from './views';

/**
 * The calves of the farm: the list, its two kinds of editing, the archive, and the column pages of
 * both. Each is a component of its own, which the template names; all but the list load when they
 * are first shown.
 */
@Component({
  selector: 'app-calf-list',
  imports: [CalfListTableComponent, EmptyComponent, PageComponent],
  templateUrl: './calf-list.component.html',
  styleUrl: './calf-list.component.css',
})
export class CalfListComponent {
  protected readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);

  protected readonly current_view = signal<ViewName>('VIEW');
  protected readonly view = computed(() => views[this.current_view()]);

  protected readonly tabs = computed(() => {
    const mayChange =
      this.permissions.getUserAccess('manage', 'feeder', 'feeder_calf_list') &&
      this.devices.hasDvxDevices() > 0;
    return tabs.flatMap(({ shows, changesCalves }) =>
      shows.map((name) => ({ name, disabled: Boolean(changesCalves) && !mayChange })),
    );
  });
  protected readonly views = views;

  constructor() {
    const help = inject(HelpService);
    effect(() => (help.current_identifier = this.view().help));
  }
}
