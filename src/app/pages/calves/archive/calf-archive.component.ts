/*
 * Shows the calves that have left as a table, or a note where the farm's controllers keep no
 * archive. Requests go out through injectCollected, one command for each fitting controller, and
 * its state tells the table what is awaited and what is missing. The rows themselves are read from
 * DataHandler and shaped by archiveRow. A row that is opened leaves through the output, so showing
 * its details is left to the parent.
 */
import { Component, computed, inject, output } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { injectCollected } from '../../../core/transport/collected';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTable } from '../../../widgets/table/list-table';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { viewFarm } from '../rows/farm-view';
import { getArchiveCalves } from '../../../areas/calves/calf-commands';
import { archiveRow, type ArchiveRow } from './archive-row';
import { CalfArchiveService } from './calf-archive-service';

/** Since 1.5.0 controllers keep calves that have left. */
const firstPacket = 1_005_000;

/** The calves that have left the feeders of the farm. */
@Component({
  selector: 'app-calf-archive-component',
  imports: [CellDirective, IconComponent, LabelPipe, ListTableComponent],
  template: `
    @if (!isKept()) {
      <p class="note bad">
        <app-icon name="error" />
        {{ 'function_available_until' | label: ('dv_' | label) : '1.5.0' }}
      </p>
    } @else {
      <app-list-table [table]="table" [opens]="true" (open)="open_calves_details.emit($event)">
        <ng-template appCell="CALF_lom" [of]="table" let-calf>
          @if (calf.lom; as lom) {
            <span class="tag">{{ lifeIds.displayLifeId(lom) }}</span>
          } @else {
            <span class="tag missing" aria-hidden="true">{{ lifeIds.displayLifeIdDummy() }}</span>
          }
        </ng-template>
      </app-list-table>
    }
  `,
  styleUrl: '../rows/calf-cell.css',
  styles: ':host { display: contents }',
})
export class CalfArchiveComponent {
  /**
   * Carries the whole row, the type that OpenArchivedCalf.open takes.
   */
  readonly open_calves_details = output<ArchiveRow>();

  private readonly converters = inject(Converters);
  protected readonly lifeIds = inject(LifeIdService);
  /**
   * This is the service from the archive folder, not the class of the same name one folder up.
   */
  private readonly columns = inject(CalfArchiveService);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);
  /**
   * A VORDA controller is asked whatever its version, any other from firstPacket on. Without a
   * packet_version it counts as 0 and is left out unless it is a VORDA.
   */
  private readonly collected = injectCollected(() => {
    const controllers = Object.values(this.devices.getDvxAndVordaDevices());
    // No controllers at all gives undefined, which differs from the empty list that results when
    // there are controllers but none of them keeps an archive.
    if (controllers.length === 0) return undefined;
    return controllers
      .filter(({ type, packet_version = 0 }) => type === 'VORDA' || packet_version >= firstPacket)
      .map(getArchiveCalves);
  }, 'REMOVE_CALF');

  /** Not to be denied before the farm has named its machines. */
  protected readonly isKept = computed(
    () =>
      !this.devices.areListed() ||
      this.permissions.checkDvxVersion(firstPacket) ||
      this.permissions.hasVorda(),
  );
  protected readonly rows = computed(() => {
    const { config, converters, dataHandler, devices, lifeIds } = this;
    // Built once for each computation and shared by all rows.
    const farm = viewFarm({ config, converters, devices, lifeIds });
    // map gives a new array, so the sort in place does not reorder the one from the store. Numbers
    // are compared as numbers, 9 before 12 even as text, and a calf without one counts as 0.
    return dataHandler
      .getArchiveCalves()
      .map((calf) => archiveRow(calf, farm))
      .sort((a, b) => Number(a.number ?? 0) - Number(b.number ?? 0));
  });

  /**
   * Has to stand below rows and collected, because fields are initialised in order. rows is handed
   * over as the computed itself, not its value, so the table can follow later changes.
   */
  protected readonly table = new ListTable<ArchiveRow>({
    id: 'calves-archive-table-container',
    name: 'ur_archive',
    rows: this.rows,
    key: 'row_key',
    // The default keeps a calf without a number from being named "undefined".
    rowName: ({ number = '' }) => String(number),
    awaited: this.collected.awaited,
    missing: this.collected.missing,
    sort: { key: 'time_attach', order: true },
    // A function, so the pages are looked up when the table asks and not fixed when the component
    // is built.
    pages: () => this.columns.getCalfArchivePagesWithColumns(),
    filterType: 'calves_archive_filter_settings',
    catalogue: () => this.columns.getCalfArchiveColumnsAsArray(),
    firstField: { key: 'search', label: 'search_calf', type: 'ear_tag' },
  });
}
