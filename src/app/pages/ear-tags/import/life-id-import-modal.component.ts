import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import type { OnInit } from '@angular/core';
import { injectHolderName } from '../../../areas/ear-tags/holders';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import type { UploadFile } from '../../../controls/files/upload';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { StateComponent } from '../../../controls/state/state.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest, SelectItem } from '../../../core/window/dialogs';
import { registerEntries } from '../../../core/editing/section-entries';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { Changes } from '../../../core/store/changes';
import { DevicesService } from '../../../core/store/devices-service';
import { isSet } from '../../../core/values';
import { outcomes } from '../../../shell/dialogs/save-outcomes';
import { EndlessScrollDirective } from '../../../widgets/endless-scroll/endless-scroll.directive';
import { ScrollBarDirective } from '../../../widgets/endless-scroll/scroll-bar.directive';
import { ScrollSettings } from '../../../widgets/endless-scroll/scroll-settings';
import {
  faultsOf,
  readRows,
  type ImportFault,
  type ImportTarget,
  type LifeIdImportRow,
} from './csv-rows';
import { injectImportRows, type ImportOutcome } from './import-rows';

const noDevice: SelectItem = { key: 0, value: '...' };

declare module '../../../core/window/dialogs' {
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
    EndlessScrollDirective,
    IconButtonComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvSelectPpComponent,
    ScrollBarDirective,
    StateComponent,
  ],
  templateUrl: './life-id-import-modal.component.html',
  styleUrl: './life-id-import-modal.component.css',
  host: { class: 'dialog', '(keydown.escape)': 'escape($event)' },
})
export class LifeIdImportModalComponent implements ModalBody<'life_id_import_modal'>, OnInit {
  readonly settings = input.required<ModalRequest<'life_id_import_modal'>>();
  readonly close = output<undefined>();

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);
  private readonly holderName = injectHolderName();
  private readonly importRows = injectImportRows();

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
  protected readonly targetItem = signal(noDevice);
  protected readonly target = computed(() => {
    const device = this.targets.find(({ device_mac }) => device_mac === this.targetItem().key);
    return device as ImportTarget | undefined;
  });

  /** Undefined until the file is read. */
  protected readonly text = signal<string | undefined>(undefined);
  protected readonly csv_separator = signal(';');
  private readonly read = computed(() => {
    const [text = '', separator, target] = [this.text(), this.csv_separator(), this.target()];
    // New settings of the farm do not bring back what the user takes off.
    return untracked(() => readRows(text, separator, !!target, this.lifeIds));
  });
  /** Without those that the user takes off; a file that is read in another way has them again. */
  protected readonly rows = linkedSignal(() => this.read());
  protected readonly has_second_column = computed(() =>
    this.rows().some(({ box_number_or_calf }) => box_number_or_calf),
  );

  protected readonly import_state = signal<'WAITING' | 'IMPORTING' | 'FINISHED'>('WAITING');
  private readonly isRunning = computed(() => this.import_state() === 'IMPORTING');
  /** By line. Changed in place: there may be thousands. */
  private readonly outcomes = new Map<number, ImportOutcome | undefined>();
  private readonly outcomeChanges = new Changes();
  /** The same as the page was last told of it. */
  private readonly results = computed(() => {
    this.outcomeChanges.watch();
    return new Map(this.outcomes);
  });
  /** Once the import runs, the farm itself says what is wrong. */
  private readonly faults = computed<ReadonlyMap<number, ImportFault>>(() =>
    this.import_state() === 'WAITING'
      ? faultsOf(this.rows(), this.target(), this.lifeIds)
      : new Map(),
  );
  /** Lines that need somebody come first. */
  protected readonly listed = computed(() => {
    const [faults, state] = [this.faults(), this.import_state()];
    const rankOf = ({ line }: LifeIdImportRow) => {
      if (state === 'FINISHED') return outcomes[this.results().get(line)?.state ?? 'done'].rank;
      return faults.has(line) ? 0 : 1;
    };
    return [...this.rows()].sort((a, b) => rankOf(a) - rankOf(b));
  });
  protected readonly scroll = new ScrollSettings<LifeIdImportRow>({
    itemMinimumHeight: 50,
    enableTouchMoveGlobal: false,
    positionIdentifierKey: 'line',
    order: () => this.import_state(),
  });

  /** The first fault of the file. */
  protected readonly display_error = computed(() => {
    const [text, [first]] = [this.text(), this.faults()];
    if (text === undefined) return '';
    if (first) return this.tell(...first);
    if (this.rows().length > 0) return '';
    if (text === '') return this.converters.getLabel('error_reading_file');
    return this.converters.getLabel(text.trim() ? 'csv_no_rows' : 'csv_blank_lines');
  });
  protected readonly progress = computed(() => this.results().size);
  protected readonly summary = computed(() => {
    if (this.import_state() !== 'FINISHED') return undefined;
    const all = this.rows().length;
    const failed = [...this.results().values()].filter((outcome) => outcome && !isDone(outcome));
    const text = this.converters.getExtLabel('csv_saved', all - failed.length, all);
    return { text, isWhole: failed.length === 0 };
  });

  /** Rows that say why are higher. */
  protected readonly reasons = computed(
    () => this.faults().size + [...this.results().values()].filter((result) => result?.why).length,
  );

  protected readonly isStopped = signal(false);

  constructor() {
    registerEntries({
      hasChanges: () =>
        ({
          WAITING: this.rows() !== this.read(),
          IMPORTING: !this.isStopped(),
          FINISHED: false,
        })[this.import_state()],
      drop: () => (this.isRunning() ? this.isStopped.set(true) : this.rows.set(this.read())),
    });
    inject(DestroyRef).onDestroy(() => this.isStopped.set(true));
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Each stage takes away the button that had the focus.
    afterRenderEffect({
      read: () => {
        if (this.import_state() === 'WAITING') return;
        element.querySelector<HTMLElement>('app-dialog-buttons button')?.focus();
      },
    });
  }

  ngOnInit(): void {
    // A file that was moved or locked since it was chosen has nothing to read either.
    const text = this.settings().file.file_url?.text() ?? Promise.resolve('');
    void text.catch(() => '').then((content) => this.text.set(content));
  }

  protected setCsvSeparator(separator: string | number): void {
    if (separator !== '') this.csv_separator.set(String(separator));
  }

  protected deleteContent(line: number): void {
    this.rows.update((rows) => rows.filter((row) => row.line !== line));
  }

  /** How a line stands: what is wrong with it, or what came of it. */
  protected stateOf({ line }: LifeIdImportRow) {
    const fault = this.faults().get(line);
    const outcome = this.results().get(line);
    const isNumber = fault?.error === 'ERROR_BOX_NUMBER' || fault?.error === 'ERROR_CALF_NUMBER';
    return {
      isFault: fault !== undefined,
      wrong: fault && (isNumber ? 'number' : 'tag'),
      why: fault ? this.tell(line, fault) : outcome?.why && this.inLine(line, outcome.why),
      outcome:
        outcome &&
        (isDone(outcome) || !outcome.isRegistered ? outcomes[outcome.state] : registered),
    };
  }

  private tell(line: number, fault: ImportFault): string {
    return this.inLine(line, this.reasonOf(fault));
  }

  private inLine(line: number, text: string): string {
    return `${this.converters.getExtLabel('csv_line', line + 1)}: ${text}`;
  }

  private reasonOf(fault: ImportFault): string {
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
      case 'ERROR_LIFE_ID_ALREADY_USED': {
        const isBox = 'box_number' in fault.holder;
        const kind = converters.getLabel(isBox ? 'box' : 'calf');
        const holder = `${kind} ${this.holderName(fault.life_id, fault.holder)}`;
        return converters.getExtLabel('earmark_already_used_for_box', holder);
      }
    }
  }

  /** Neither a key nor a step back cuts off an import that runs. */
  protected escape(event: Event): void {
    if (this.isRunning()) event.preventDefault();
  }

  protected async startImport(): Promise<void> {
    this.import_state.set('IMPORTING');
    const note = ({ line }: LifeIdImportRow, outcome?: ImportOutcome) => {
      this.outcomes.set(line, outcome);
      this.outcomeChanges.tellSometimes();
    };
    await this.importRows(this.rows(), this.target(), this.isStopped, note);
    this.outcomeChanges.tell();
    this.import_state.set('FINISHED');
  }
}

/** But its calf or box did not get it. */
const registered = { kind: 'warning', word: 'csv_registered' } as const;
const isDone = ({ state }: ImportOutcome) => state === 'done';
