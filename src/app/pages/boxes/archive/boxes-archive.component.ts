import { Component, computed, DestroyRef, inject, output, signal } from '@angular/core';
import type { BoxDetail } from '../../../areas/boxes/box-detail';
import { getArchiveBox, getArchiveBoxes } from '../../../areas/boxes/box-dialog-commands';
import { PvnBoxesArchiveService } from '../../../areas/boxes/boxes-archive-service';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { lasting } from '../../../core/app/lasting';
import { PermissionsService } from '../../../core/session/permissions-service';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk } from '../../../core/transport/ask';
import { injectCollected } from '../../../core/transport/collected';
import { HelpService } from '../../../shell/help/help-service';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTable } from '../../../widgets/table/list-table';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { injectWayBack } from '../../../widgets/panel-focus';
import { ArchivedBoxListColumns } from '../columns/archived-box-list-columns';
import { BoxArchiveDetailsComponent } from '../detail/box-archive-details.component';
import { inOrder } from '../rows/box-row';
import { archivedBoxRow, type ArchivedBox } from './archived-box-row';

/** The rows come by themselves, soon after a server has agreed. */
const rowsDelay = 1500;

/** The boxes that are no longer in use, and over them the one that is open. */
@Component({
  selector: 'app-boxes-archive-component',
  imports: [BoxArchiveDetailsComponent, CellDirective, ListTableComponent],
  template: `
    @if (opened(); as box) {
      <app-box-archive-details [box]="box" (close)="closeBoxDetails()" />
    }
    <app-list-table
      [hidden]="opened()"
      [table]="table"
      [opens]="true"
      (open)="openBoxDetails($event)"
    >
      <ng-template appCell="life_ids" [of]="table" let-box>
        @for (tag of box.life_ids; track tag) {
          <div class="tag">{{ lifeIds.displayLifeId(tag) }}</div>
        }
      </ng-template>
    </app-list-table>
  `,
  styles: `
    :host {
      display: contents;
    }
    .tag {
      white-space: nowrap;
    }
  `,
})
export class BoxesArchiveComponent {
  /** True while a box is open: the page then hides its tabs. */
  readonly hide_tabs = output<boolean>();

  private readonly archive = inject(PvnBoxesArchiveService);
  private readonly columns = inject(ArchivedBoxListColumns);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly help = inject(HelpService);
  protected readonly lifeIds = inject(LifeIdService);
  private readonly permissions = inject(PermissionsService);
  private readonly taxis = inject(PvnSettingsService);
  private readonly ask = injectAsk();
  private readonly wayBack = injectWayBack();

  /** On the farm network a lone server needs no name. */
  private readonly collected = injectCollected(() => {
    if (!this.devices.areListed()) return undefined;
    const servers = this.devices.getVelmoraPvnDevices();
    const isAlone = this.permissions.isLocal() && servers.length < 2;
    return isAlone ? [getArchiveBoxes()] : servers.map(({ velmora }) => getArchiveBoxes(velmora));
  }, 'EVENT_delete_pvn4_box');
  /** Those that the table sorts alike stand in the same order on every device. */
  protected readonly rows = computed(() => {
    const view = {
      measures: this.converters.measures,
      displayLifeId: (lifeId: string) => this.lifeIds.displayLifeId(lifeId),
      taxiName: (taxi_id: string) => this.taxis.getTaxiNameByTaxiId(taxi_id),
    };
    const boxes = this.archive.getArchiveBoxes().map((box) => archivedBoxRow(box, view));
    const taxis = inOrder(boxes.map(({ taxi }) => taxi));
    return this.converters.multiSortArray(
      boxes.map((box) => ({ ...box, taxi_order: taxis.indexOf(box.taxi) })),
      [{ key: 'box_number' }, { key: 'taxi_order' }, { key: 'row_key', datatype: 'string' }],
    );
  });
  private readonly isEmpty = lasting(
    () => this.collected.awaited.hasData() && this.rows().length === 0,
    rowsDelay,
  );

  protected readonly table = new ListTable<ArchivedBox>({
    id: 'boxes-archive-table-container',
    name: 'archived_boxes',
    rows: this.rows,
    key: 'row_key',
    rowName: ({ box_number, taxi }) => `${box_number}, ${taxi}`,
    awaited: {
      ...this.collected.awaited,
      hasData: this.isEmpty,
      isWaiting: computed(() => !this.isEmpty() && !this.collected.awaited.failure()),
    },
    missing: this.collected.missing,
    sort: { key: 'birth', order: true },
    pages: () => this.columns.getBoxesArchivePagesWithColumns(),
    filterType: 'boxes_archive_filter_settings',
    catalogue: () => this.columns.getBoxArchiveColumnsAsArray(),
    firstField: { key: 'search', label: 'search_box' },
  });

  protected readonly opened = signal<BoxDetail | undefined>(undefined);

  constructor() {
    this.help.current_identifier = 'velmora-help-taxi-archive';
    inject(DestroyRef).onDestroy(() => this.opened() && this.tellHeader(null));
  }

  protected async openBoxDetails(box: ArchivedBox): Promise<void> {
    const { box_archiv_filename, velmora, taxi: taxi_name } = box;
    this.wayBack.begin();
    const command = getArchiveBox(box_archiv_filename, velmora);
    const answer = await this.ask(command, { tellRefusal: true });
    if (answer.state !== 'done') return;
    this.opened.set({ ...answer.data, taxi_name });
    this.hide_tabs.emit(true);
    this.help.current_identifier = 'velmora-help-taxi-archive-details';
    this.tellHeader(() => this.closeBoxDetails());
  }

  protected closeBoxDetails(): void {
    this.opened.set(undefined);
    this.hide_tabs.emit(false);
    this.help.current_identifier = 'velmora-help-taxi-archive';
    this.tellHeader(null);
    this.wayBack.end();
  }

  /** The next step back closes the box. */
  private tellHeader(close: (() => void) | null): void {
    this.dataHandler.sendMessageCallback('SET_HEADER_BACK_BUTTON_CALLBACK', close);
  }
}
