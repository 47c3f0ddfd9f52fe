import { Component, computed, inject, signal } from '@angular/core';
import { faFileImport } from '@fortawesome/free-solid-svg-icons';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf } from '../../core/window/dialogs';
import { PermissionsService } from '../../core/session/permissions-service';
import { assignableLifeIds, lifeIdService } from '../../core/format/assignable-life-ids';
import { injectSameRecord } from '../../core/editing/same-record';
import { Converters } from '../../core/format/converters';
import { LifeIdService } from '../../core/format/life-id-service';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { injectAwaited, type Question } from '../../core/transport/asked';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { CellDirective } from '../../widgets/table/cell.directive';
import { ListTable } from '../../widgets/table/list-table';
import { ListTableComponent } from '../../widgets/table/list-table.component';
import { injectEarTagActions, type EarTagAction } from './ear-tag-actions';
import { earTagColumns } from './ear-tag-columns';
import { earTagRow, type EarTagRow } from './ear-tag-row';

/**
 * The ear tags that are registered with the farm, and who bears them. The rows change when the farm
 * server tells of it, never by the app's own commands.
 */
@Component({
  selector: 'app-manage-life-ids',
  imports: [
    CellDirective,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    ListTableComponent,
    NoAnswerComponent,
    PageComponent,
  ],
  templateUrl: './manage-life-ids.component.html',
  styleUrls: ['../../widgets/table/list-page.css', './manage-life-ids.component.css'],
})
export class ManageLifeIdsComponent {
  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly permissions = inject(PermissionsService);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);
  private readonly sameRecord = injectSameRecord();
  private readonly earTagActions = injectEarTagActions();

  /** Until the farm server has told of the service that keeps them, nobody can say that it is missing. */
  protected readonly service = injectAwaited(
    () => Object.keys(this.permissions.getCalfDataManagementStates()).length > 0,
    lifeIdService,
  );
  protected readonly isKept = computed(
    () => this.permissions.getCalfDataManagementStates()['life_id_management'] === 'ONLINE',
  );
  protected readonly isReady = computed(
    () => this.isKept() && this.permissions.cloudConnectionAllowed(),
  );
  /** Ear tags are kept in the cloud. */
  protected readonly isLinked = computed(() => this.dataHandler.localConnectedToVelnetOrIsCloud());
  protected readonly isNarrow = computed(
    (): boolean => this.table.tableHeaderSettings.size() === 'xs',
  );
  /** Where rows are narrow a press on one offers in words what wide ones have buttons for. */
  protected readonly opensRows = computed(
    () => this.isNarrow() && this.isLinked() && !this.config.is_demo_version(),
  );
  private readonly machines = computed(() => ({
    has_dvx: this.devices.getDvxDevices().length > 0,
    has_pvn: this.devices.getPvn4Devices().length > 0,
  }));
  private readonly life_ids = computed(() =>
    this.lifeIds
      .getAssignableLifeIdsObject()
      .map((record) => earTagRow(record, this.lifeIds.displayLifeId(record.LifeId))),
  );

  /** The service has asked for them. */
  protected readonly question: Question = {
    messages: signal([assignableLifeIds().message]),
    hasData: computed(() => this.life_ids().length > 0),
    asOf: signal(undefined),
    isWaiting: computed(() => this.lifeIds.isLoadingLifeIds()),
    failure: computed(() => this.lifeIds.getLifeIdsFailure()),
    again: () => void this.lifeIds.loadLifeIds(),
  };

  protected readonly table = new ListTable<EarTagRow>({
    id: 'life-id-list-container',
    name: 'earmarkers',
    rows: this.life_ids,
    key: 'LifeId',
    rowName: ({ display_life_id }) => display_life_id,
    empty: 'no_life_ids',
    isWaiting: () => this.lifeIds.isLoadingLifeIds(),
    pages: () => [earTagColumns(this.machines(), this.isNarrow())],
    sort: { key: 'box_number', order: true },
    filterType: 'manage_life_id_table_filter_settings',
    rowHeight: 50,
  });

  protected readonly tools = [
    { label: 'import', icon: faFileImport, run: () => this.showImportFileDialog() },
    { label: 'add_earmarker', icon: 'plus', run: () => this.showAddLifeId() },
  ] as const;

  private readonly added = signal<string | undefined>(undefined);
  /** The ear tag that was entered last, until somebody deletes it: its row may be out of view. */
  protected readonly addedTag = computed(
    () => this.life_ids().find(({ LifeId }) => LifeId === this.added())?.display_life_id,
  );

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-life-ids';
  }

  protected actionsOf(row: EarTagRow): EarTagAction[] {
    return this.isLinked() ? this.earTagActions(row, this.machines()) : [];
  }

  protected async chooseAction(row: EarTagRow): Promise<void> {
    if (!this.opensRows()) return;
    const find = () => this.life_ids().find(({ LifeId }) => LifeId === row.LifeId);
    const isSame = this.sameRecord(row.display_life_id, () => find()?.LifeId);
    const choice = await answerOf(this.config, {
      type: 'select_mobile',
      header_no_label: row.display_life_id,
      content: {
        obj_array: this.actionsOf(row).map(({ label }) => ({
          key: label,
          value: this.converters.getLabel(label),
          destroys: label === 'delete',
        })),
      },
    });
    if (!choice || !(await isSame())) return;
    const present = find() ?? row;
    const action = this.actionsOf(present).find(({ label }) => label === choice.key);
    if (action) action.run();
    // Meanwhile somebody has given the ear tag away: this is what can be done with it now.
    else await this.chooseAction(present);
  }

  private async showImportFileDialog(): Promise<void> {
    const result = await answerOf(this.config, {
      type: 'file_upload',
      max_screen_size: true,
      maximum_files: 1,
      return_as_file_url: true,
      dont_compress_images: true,
      approved_file_types: ['csv'],
    });
    const [file] = Array.isArray(result) ? result : (result?.files ?? []);
    if (file?.file_url) this.config.openModal({ type: 'life_id_import_modal', file });
  }

  private async showAddLifeId(): Promise<void> {
    this.added.set(undefined);
    const added = await answerOf(this.config, {
      type: 'app-lom-dialog',
      save_button_type: 'SAVE',
      life_id_array: this.life_ids().map(({ LifeId }) => LifeId),
    });
    if (added) this.added.set(added);
  }
}
