import { faBox, faCalendarWeek, faMagnifyingGlass } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { CalendarService } from '../../areas/calendar/calendar-service';
import { getTaxiExport, type TaxiExport } from '../../areas/exports/taxi-export-commands';
import { IconComponent } from '../../controls/icon/icon.component';
import { OvSelectPpComponent } from '../../controls/select/ov-select-pp.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { Config } from '../../core/app/config';
import type { Refusal } from '../../core/window/dialogs';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { Converters } from '../../core/format/converters';
import { labelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { injectAsk } from '../../core/transport/ask';
import { numberOf, recordOf } from '../../core/values';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { isFromVersion, servers } from '../../widgets/machines/machine-kinds';
import { ExportFormComponent } from './export-form.component';
import { ownNameOf } from './export-name';

/** Files of the boxes of milk taxis and of their work. */
@Component({
  selector: 'app-pvn4-export',
  imports: [
    ExportFormComponent,
    IconComponent,
    LabelPipe,
    MachineChoiceComponent,
    OvSelectPpComponent,
    PageComponent,
    WaitButtonComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './pvn4-export.component.html',
  styles: `
    .files {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-16);
      align-items: end;
      margin-top: var(--space-16);
    }
  `,
})
export class Pvn4ExportComponent {
  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);
  private readonly ask = injectAsk();
  private readonly form = viewChild.required(ExportFormComponent);

  protected readonly icons = { boxes: faBox, summary: faCalendarWeek, details: faMagnifyingGlass };
  protected readonly servers = injectMachines(servers, {
    fits: isFromVersion(1_000_000),
    keepsEntries: true,
    showsOne: false,
  });
  protected readonly isListed = computed(() => this.devices.areListed());
  /** On the farm network the one that answers is meant. */
  protected readonly hasServer = computed(
    () => this.permissions.isLocal() || this.servers.machine() !== undefined,
  );
  protected readonly silent = computed(() => {
    const server = this.servers.chosen();
    if (this.permissions.isLocal() || !server || server.isOnline) return undefined;
    return this.converters.getExtLabel('device_not_connected', server.short);
  });

  protected readonly processes = inject(CalendarService)
    .getExportTypesAsArray()
    .map(({ key, value }) => ({ key, value: this.converters.getLabel(labelKey(value)) }));
  protected readonly process_type = signal('PVN_FEEDING_PROCESS');
  protected readonly process = computed(() =>
    this.processes.find(({ key }) => key === this.process_type()),
  );

  protected readonly isRunning = signal(false);
  /** Takes the bar away when the server has fallen silent. */
  private barTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-export';
    inject(DestroyRef).onDestroy(() => clearTimeout(this.barTimer));
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state, data }) => {
        if (state !== 'GET_boxes_export_progress' && state !== 'GET_process_export_progress')
          return;
        const progress = numberOf(recordOf(recordOf(data)['data'])['progress']);
        if (progress && this.isRunning()) this.showProgress(progress);
      });
  }

  protected exportBoxes(): Promise<void> {
    return this.export({ export_type: 'SUMMARY' });
  }

  protected processExport(export_type: TaxiExport['export_type']): Promise<void> {
    return this.export({ process_type: this.process_type(), export_type });
  }

  /** As the file is to be written now, whether that is saved or not. */
  private async export(what: Pick<TaxiExport, 'export_type' | 'process_type'>): Promise<void> {
    const data = { export_settings: this.form().settings(), ...what, ...this.form().range() };
    const server = { velmora: this.servers.machine()?.velmora };
    this.isRunning.set(true);
    const command = getTaxiExport(server, data);
    const answer = await this.ask(command, { outlastsPage: true });
    this.isRunning.set(false);
    clearTimeout(this.barTimer);
    if (answer.state === 'aborted') return;
    if (answer.state === 'refused') {
      return this.tell('export_error', { message: command.message, word: answer.word });
    }
    if (answer.state !== 'done') return this.tell('export_error');
    const { file_content, filename } = answer.data;
    const isSaved = await this.converters.openFile(document, file_content, ownNameOf(filename));
    if (!isSaved) this.tell('export_not_saved');
  }

  private tell(content: 'export_error' | 'export_not_saved', refusal?: Refusal): void {
    const words = { header: 'fehler', content, refusal, ok_button: 'ok' } as const;
    this.config.openModal({ type: 'info_dialog', ...words });
  }

  private showProgress(progress: number): void {
    clearTimeout(this.barTimer);
    const state = progress < 100 ? 'PROGRESS_BAR_NO_CANCEL' : '';
    this.config.setLoadingScreen({ state, progress_bar_current: progress, progress_bar_max: 100 });
    const hide = () => {
      const isBar = this.config.loadingscreen().state === 'PROGRESS_BAR_NO_CANCEL';
      if (isBar) this.config.setLoadingScreen({ state: '' });
    };
    if (state) this.barTimer = setTimeout(hide, progress >= 80 ? 60_000 : 30_000);
  }
}
