import {
  Component,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
  type WritableSignal,
} from '@angular/core';
import { archiveCalf, getSummary, type CalfDetail } from '../../../areas/calves/calf-commands';
import type { HealthCheck } from '../../../areas/health/health-checks';
import { getHealthChecks } from '../../../areas/health/health-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { WaitingRowsComponent } from '../../../controls/waiting/waiting-rows.component';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/app/dialogs';
import { PermissionsService } from '../../../core/app/permissions-service';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { noLimit } from '../../../core/store/device-versions';
import { DevicesService } from '../../../core/store/devices-service';
import type { Calf } from '../../../core/store/records';
import { injectAsk, type Command } from '../../../core/transport/ask';
import { CalfChartComponent } from './calf-chart.component';
import { daysOf } from './calf-days';
import { CalfFormComponent } from './calf-form.component';
import { HealthResultsComponent } from './health-results.component';
import { focusTitle } from './panel-focus';
import { NotesComponent } from './notes.component';
import { StatisticComponent } from './statistic.component';

/** Everything about one calf on a feeder: its curve, sums, notes, and what can be changed. */
@Component({
  selector: 'app-calf-details',
  imports: [
    CalfChartComponent,
    CalfFormComponent,
    HealthResultsComponent,
    IconComponent,
    NotesComponent,
    StatisticComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './calf-details.component.html',
  styleUrl: './details.css',
})
export class CalfDetailsComponent {
  readonly calf = input.required<Calf>();
  /** Comes a little later than the calf. */
  readonly detail = input<CalfDetail>();
  /** What is missing today can still be drunk. */
  readonly is_yellow = input(false);
  /** The `CALF_iso` of the calf that is left. */
  readonly closeModal = output<string | undefined>();

  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);
  private readonly permissions = inject(PermissionsService);
  private readonly ask = injectAsk();

  private readonly form = viewChild(CalfFormComponent);
  private readonly iso = computed(() => this.calf().CALF_iso);
  /** The calf as its feeder knows it now; the list gave it as it stood when it was opened. */
  protected readonly known = computed((): Calf => {
    const { calf, dataHandler } = this;
    return { ...calf(), ...dataHandler.getCalvesListIso()[this.iso() ?? ''] };
  });
  protected readonly days = computed(() => daysOf(this.detail()?.days));
  protected readonly lifeId = computed(() => {
    const { CALF_lom } = this.known();
    return CALF_lom && this.lifeIds.displayLifeId(CALF_lom);
  });
  protected readonly canManage = computed(() =>
    this.permissions.getUserAccess('manage', 'feeder', 'feeder_calf_list'),
  );
  protected readonly summary = signal<unknown>(undefined);
  protected readonly checks = signal<readonly HealthCheck[]>([]);

  constructor() {
    focusTitle();
    effect(() => {
      // The calf comes anew with every message about it.
      this.iso();
      untracked(() => {
        const calf = this.calf();
        const packet = this.devices.getFeeder(calf.feeder)?.packet_version;
        void this.load(this.checks, [], getHealthChecks(calf));
        // Older feeders do not sum up.
        if (calf.vorda_feeder || this.devices.isVersion(packet, 1_005_000, noLimit)) {
          void this.load<unknown>(this.summary, undefined, getSummary(calf));
        }
      });
    });
  }

  /** Asks first when something that was entered is not saved; false when the panel stays. */
  async onClose(): Promise<boolean> {
    if ((await this.form()?.mayLeave()) === false) return false;
    this.closeModal.emit(this.iso());
    return true;
  }

  /** An answer that comes after the panel has turned to another calf is none of its own. */
  private async load<T>(target: WritableSignal<T>, nothing: T, command: Command<T>): Promise<void> {
    const iso = this.iso();
    target.set(nothing);
    const answer = await this.ask(command, { loading: '' });
    if (answer.state === 'done' && iso === this.iso()) target.set(answer.data);
  }

  protected async archive(): Promise<void> {
    const calf = this.calf();
    const result = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'archive_calf',
      content_no_label: this.converters.getExtLabel('question_archiv_calf', calf.CALF_number),
      cancel_button: 'cancel',
      ok_button: 'archive_calf',
    });
    if (!result) return;
    const { state } = await this.ask(archiveCalf(calf), { tellRefusal: true });
    if (state === 'done') void this.onClose();
  }
}
