import { Component, computed, effect, inject, output, signal, untracked } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { unixNow } from '../../../controls/pickers/calendar';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { LoginService } from '../../../core/app/login-service';
import { PermissionsService } from '../../../core/app/permissions-service';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import type { Device } from '../../../core/store/device-records';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk } from '../../../core/transport/ask';
import type { Failure, Question } from '../../../core/transport/asked';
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
  imports: [CellDirective, IconComponent, ListTableComponent, NoAnswerComponent],
  template: `
    @if (!isKept()) {
      <p class="note bad">
        <app-icon name="error" />
        {{
          converters.getExtLabel('function_available_until', converters.getLabel('dv_'), '1.5.0')
        }}
      </p>
    } @else {
      <app-list-table [table]="table" [opens]="true" (open)="open_calves_details.emit($event)">
        @if (rows().length > 0) {
          <app-no-answer overHeader [to]="missing" />
        }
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
  readonly open_calves_details = output<ArchiveRow>();

  protected readonly converters = inject(Converters);
  protected readonly lifeIds = inject(LifeIdService);
  private readonly columns = inject(CalfArchiveService);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly ask = injectAsk();
  private readonly device_requested = new Set<string>();
  /** Controllers that have not answered yet; nothing until they were asked. */
  private readonly unanswered = signal<number | undefined>(undefined);

  /** Unix seconds. */
  private readonly asked_at = signal(0);
  /** Why a controller gave no calves. */
  private readonly failure = signal<Failure | undefined>(undefined);
  private readonly awaited: Question = {
    messages: signal([]),
    hasData: computed(() => this.unanswered() === 0 && !this.failure()),
    asOf: signal(undefined),
    isWaiting: computed(() => this.unanswered() !== 0),
    failure: computed(() => (this.unanswered() === 0 ? this.failure() : undefined)),
    again: () => {
      this.device_requested.clear();
      this.failure.set(undefined);
      this.askControllers();
    },
  };

  /** The calves of the others are there: above them it says whose are not. */
  protected readonly missing: Question = {
    ...this.awaited,
    hasData: signal(true),
    asOf: computed(() => this.awaited.failure() && this.asked_at()),
  };

  /** Not to be denied before the farm has named its machines. */
  protected readonly isKept = computed(
    () =>
      Object.keys(this.devices.getDevices()).length === 0 ||
      this.permissions.checkDvxVersion(firstPacket) ||
      this.permissions.hasVorda(),
  );
  protected readonly rows = computed(() => {
    const { config, converters, dataHandler, devices } = this;
    const farm = viewFarm({ config, converters, devices });
    return dataHandler
      .getArchiveCalves()
      .map((calf) => archiveRow(calf, farm))
      .sort((a, b) => Number(a.number ?? 0) - Number(b.number ?? 0));
  });

  protected readonly table = new ListTable<ArchiveRow>({
    id: 'calves-archive-table-container',
    name: 'ur_archive',
    rows: this.rows,
    key: 'row_key',
    rowName: ({ number = '' }) => String(number),
    awaited: this.awaited,
    sort: { key: 'time_attach', order: true },
    pages: () => this.columns.getCalfArchivePagesWithColumns(),
    filterType: 'calves_archive_filter_settings',
    catalogue: () => this.columns.getCalfArchiveColumnsAsArray(),
    firstField: { key: 'search', label: 'search_calf' },
  });

  constructor() {
    effect(() => {
      if (this.login.getOnlineState() !== 'LOGGED_IN_ONLINE') return;
      this.devices.getDvxAndVordaDevices();
      untracked(() => this.askControllers());
    });
  }

  private askControllers(): void {
    const controllers = Object.values(this.devices.getDvxAndVordaDevices());
    if (controllers.length === 0) return;
    this.unanswered.update((count = 0) => count);
    this.asked_at.set(unixNow());
    for (const device of controllers) {
      if (this.device_requested.has(device.device_mac)) continue;
      this.device_requested.add(device.device_mac);
      const keepsCalves = device.type === 'VORDA' || (device.packet_version ?? 0) >= firstPacket;
      if (keepsCalves) void this.askFor(device);
    }
  }

  private async askFor(device: Device): Promise<void> {
    this.unanswered.update((count = 0) => count + 1);
    const command = getArchiveCalves(device);
    const answer = await this.ask(command, { loading: '' });
    if (answer.state !== 'done' && answer.state !== 'aborted') {
      this.failure.set({ ...answer, message: command.message });
    }
    this.unanswered.update((count = 0) => count - 1);
  }
}
