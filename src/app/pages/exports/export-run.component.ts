import { faFileArrowDown } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import {
  cancelExport,
  getExportFile,
  getExportState,
  startExport,
  toldState,
  type ExportDevice,
  type ExportType,
} from '../../areas/exports/export-commands';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk } from '../../core/transport/ask';
import { injectAsked } from '../../core/transport/asked';
import { isSet } from '../../core/values';
import type { ExportFormComponent } from './export-form.component';
import { fileNameOf } from './export-name';

const outcomes = {
  FINISHED: { text: 'export_finished', kind: 'good', icon: 'check' },
  CANCELED: { text: 'export_canceled', kind: 'warn', icon: 'warning' },
  ERROR: { text: 'export_error', kind: 'bad', icon: 'error' },
} as const satisfies Record<string, { text: LabelKey; kind: string; icon: IconName }>;

/** One kind of file: the server is asked for it, tells how far it is, and keeps the last one. */
@Component({
  selector: 'app-export-run',
  imports: [IconComponent, LabelPipe, NoAnswerComponent, WaitButtonComponent],
  templateUrl: './export-run.component.html',
  styleUrl: './export-run.component.css',
})
export class ExportRunComponent {
  readonly type = input.required<ExportType>();
  /** What is exported; nothing while it is not its turn to be asked about. */
  readonly device = input<ExportDevice>();
  readonly label = input.required<LabelKey>();
  readonly icon = input<IconName>();
  /** How the name of the file begins in the link, and on the device. */
  readonly linkName = input.required<string>();
  readonly fileName = input.required<string>();
  /** How the file is to be written. */
  readonly form = input.required<ExportFormComponent>();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly ask = injectAsk();
  protected readonly download = faFileArrowDown;

  protected readonly asked = injectAsked(
    () => {
      const device = this.device();
      return device && getExportState(device, this.type());
    },
    {
      answers: {
        GET_EXPORT_STATE: (told) => toldState(told, this.device() ?? {}, this.type()),
        GET_PJ_EXPORT_STATE: (told) => toldState(told, this.device() ?? {}, this.type()),
      },
    },
  );
  /** Others are asked about once this one has been, whatever came of it, and then stay. */
  readonly hasAsked = linkedSignal<{ device: string; isOver: boolean }, boolean>({
    source: () => ({
      device: JSON.stringify(this.device()),
      isOver: this.asked.hasData() || this.asked.failure() !== undefined,
    }),
    computation: ({ device, isOver }, before) =>
      isOver || (before?.value === true && before.source.device === device),
  });

  protected readonly outcome = computed(() => {
    const state = this.asked.data()?.state;
    return state && state !== 'EXPORTING' ? outcomes[state] : undefined;
  });
  protected readonly file = computed(() => {
    const { state, file_name, file_timestamp = 0 } = this.asked.data() ?? {};
    if (!file_name || state === 'EXPORTING') return undefined;
    // The demo has files of feeders alone.
    if (this.type() === 'weighings' && isSet(this.config.is_demo_version())) return undefined;
    return {
      file_name,
      file_timestamp,
      name: fileNameOf(this.linkName(), file_timestamp, file_name),
    };
  });

  protected async start(): Promise<void> {
    const [device, form] = [this.device(), this.form()];
    if (!device) return;
    const user_id = this.dataHandler.getUserId();
    const data = { ...form.settings(), ...form.range(), user_id };
    await this.ask(startExport(device, this.type(), data), { tellRefusal: 'export_error' });
  }

  protected async cancel(): Promise<void> {
    const device = this.device();
    if (device) await this.ask(cancelExport(device, this.type()), { tellRefusal: true });
  }

  protected async downloadFile(): Promise<void> {
    const [device, file] = [this.device(), this.file()];
    if (!device || !file) return;
    const command = getExportFile(device, this.type(), file.file_name);
    const answer = await this.ask(command, { tellRefusal: 'export_not_saved' });
    if (answer.state !== 'done') return;
    const { base64_file, filename } = answer.data;
    const name = fileNameOf(this.fileName(), file.file_timestamp, filename);
    if (await this.converters.openFile(document, base64_file, name)) return;
    this.config.openModal({
      type: 'info_dialog',
      header: 'caution',
      content: 'export_not_saved',
    });
  }
}
