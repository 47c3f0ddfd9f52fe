import {
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import type { OnInit } from '@angular/core';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import type { UploadFile } from '../../../controls/files/upload';
import { IconComponent } from '../../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { Config } from '../../../core/app/config';
import type { ModalBody, ModalRequest, SelectItem } from '../../../core/app/dialogs';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import type { Device } from '../../../core/store/device-records';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk } from '../../../core/transport/ask';
import { isSet } from '../../../core/values';
import { faultsOf, readRows, type ImportFault, type TargetType } from './csv-rows';
import { importRow, type ImportState } from './import-row';

const noDevice: SelectItem = { key: 0, value: '...' };

declare module '../../../core/app/dialogs' {
  interface DialogTypes {
    /** Of one CSV file, chosen as a file object. */
    life_id_import_modal: Dialog<{ file: UploadFile }>;
  }
}

/**
 * The dialog "life_id_import_modal": registers the ear tags of a CSV file, and gives them to the boxes
 * or calves that the file names beside them.
 */
@Component({
  selector: 'life-id-import-modal',
  imports: [
    DialogButtonsComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    OvSelectPpComponent,
  ],
  templateUrl: './life-id-import-modal.component.html',
  styleUrl: './life-id-import-modal.component.css',
  host: { class: 'dialog' },
})
export class LifeIdImportModalComponent implements ModalBody<'life_id_import_modal'>, OnInit {
  readonly settings = input.required<ModalRequest<'life_id_import_modal'>>();
  readonly close = output<undefined>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);
  private readonly ask = injectAsk();

  /** Taxis that know their boxes, and controllers of feeders. */
  private readonly targets = [
    ...inject(PvnSettingsService)
      .available_pvn()
      .filter(({ settings }) => isSet(settings?.['ident'])),
    ...this.devices.getDvxDevices(),
  ].filter(({ device_mac }) => device_mac);
  protected readonly targetItems: readonly SelectItem[] = [
    noDevice,
    ...this.targets.map((device) => ({
      key: device.device_mac,
      value: this.devices.getDeviceName(device),
    })),
  ];
  private readonly target = signal<Device | undefined>(undefined);
  protected readonly targetItem = computed(
    () => this.targetItems.find(({ key }) => key === this.target()?.device_mac) ?? noDevice,
  );
  protected readonly targetType = computed(() => this.target()?.type as TargetType | undefined);

  /** Undefined until the file is read. */
  protected readonly text = signal<string | undefined>(undefined);
  protected readonly csv_separator = signal(';');
  /** Without those that the user takes off; a file that is read in another way has them again. */
  protected readonly rows = linkedSignal(() => {
    const [text = '', separator, target] = [this.text(), this.csv_separator(), this.target()];
    // New settings of the farm do not bring them back.
    return untracked(() => readRows(text, separator, !!target, this.lifeIds));
  });
  protected readonly has_second_column = computed(() =>
    this.rows().some(({ box_number_or_calf }) => box_number_or_calf),
  );

  protected readonly import_state = signal<'WAITING' | 'IMPORTING' | 'FINISHED'>('WAITING');
  protected readonly states = signal<ReadonlyMap<number, ImportState>>(new Map());
  /** Once the import runs, the farm itself says what is wrong. */
  protected readonly faults = computed<ReadonlyMap<number, ImportFault>>(() =>
    this.import_state() === 'WAITING'
      ? faultsOf(this.rows(), this.targetType(), this.lifeIds)
      : new Map(),
  );
  /** The first fault of the file. */
  protected readonly display_error = computed(() => {
    if (this.text() === '') return this.converters.getLabel('error_reading_file');
    const [first] = this.faults();
    if (!first) return '';
    const [line, fault] = first;
    return `${this.converters.getExtLabel('csv_line', line + 1)}: ${this.tell(fault)}`;
  });

  ngOnInit(): void {
    // A file that was moved or locked since it was chosen has nothing to read either.
    const text = this.settings().file.file_url?.text() ?? Promise.resolve('');
    void text.catch(() => '').then((content) => this.text.set(content));
  }

  protected setTarget({ key }: SelectItem): void {
    this.target.set(this.targets.find(({ device_mac }) => device_mac === key));
  }

  protected setCsvSeparator(separator: string | number): void {
    if (separator !== '') this.csv_separator.set(String(separator));
  }

  protected deleteContent(line: number): void {
    this.rows.update((rows) => rows.filter((row) => row.line !== line));
  }

  protected tell(fault: ImportFault): string {
    const { converters } = this;
    switch (fault.error) {
      case 'ERROR_LIFE_ID_FORMAT':
        return converters.getLabel('no_valid_lom');
      case 'ERROR_LIFE_ID_TWICE':
        return converters.getLabel('ear_tag_twice');
      case 'ERROR_BOX_NUMBER':
        return converters.getExtLabel('error_boxes_number_range', 1, fault.highest);
      case 'ERROR_CALF_NUMBER':
        return converters.getExtLabel('error_calf_number_range', 1, fault.highest);
      case 'ERROR_LIFE_ID_ALREADY_USED':
        return converters.getExtLabel('earmark_already_used_for_box', fault.number);
    }
  }

  /** One row after another. Who gives the wait up keeps what was sent, and sees what was not. */
  protected async startImport(): Promise<void> {
    this.import_state.set('IMPORTING');
    const { config, dataHandler, devices } = this;
    const farm = { dataHandler, devices, served: new Set<string | undefined>() };
    const rows = this.rows();
    config.setLoadingScreen({ progress_bar_current: 0, progress_bar_max: rows.length });
    await this.ask.together(
      async (ask) => {
        for (const [at, row] of rows.entries()) {
          const state = await importRow(row, this.target(), ask, farm);
          if (state === 'ABORTED') break;
          this.states.update((states) => new Map(states).set(row.line, state));
          config.setLoadingScreen({ progress_bar_current: at + 1 });
        }
      },
      { loading: 'PROGRESS_BAR' },
    );
    this.import_state.set('FINISHED');
  }
}
