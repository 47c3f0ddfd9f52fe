import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import { archiveCalf, getCalfDetail, getSummary } from '../../../areas/calves/calf-commands';
import { getHealthChecks } from '../../../areas/health/health-commands';
import { FoldComponent } from '../../../controls/fold/fold.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf } from '../../../core/window/dialogs';
import { PermissionsService } from '../../../core/session/permissions-service';
import { injectSameRecord } from '../../../core/editing/same-record';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { noLimit } from '../../../core/store/device-versions';
import { DevicesService } from '../../../core/store/devices-service';
import type { Calf } from '../../../core/store/records';
import { injectAsk } from '../../../core/transport/ask';
import { injectAsked } from '../../../core/transport/asked';
import type { CalfRow } from '../rows/calf-row';
import { timeOnFeeders } from '../rows/farm-view';
import { HealthReadyComponent } from '../../../widgets/health/health-ready.component';
import { HealthscorerCalfDetailsComponent } from '../../../widgets/health/healthscorer-calf-details.component';
import { CalfChartComponent } from './calf-chart.component';
import { daysOf, isOpenToday } from './calf-days';
import { CalfFormComponent } from './calf-form.component';
import { HealthResultsComponent } from './health-results.component';
import { focusTitle } from '../../../widgets/panel-focus';
import { NotesComponent } from './notes.component';
import { StatisticComponent } from './statistic.component';

/** Everything about one calf on a feeder: its curve, sums, notes, and what can be changed. */
@Component({
  selector: 'app-calf-details',
  imports: [
    CalfChartComponent,
    CalfFormComponent,
    HealthReadyComponent,
    HealthResultsComponent,
    HealthscorerCalfDetailsComponent,
    FoldComponent,
    IconComponent,
    NoAnswerComponent,
    NotesComponent,
    StatisticComponent,
    LabelPipe,
  ],
  templateUrl: './calf-details.component.html',
  styleUrl: './details.css',
})
export class CalfDetailsComponent {
  readonly calf = input.required<CalfRow>();
  /** The `CALF_iso` of the calf that is left. */
  readonly closeModal = output<string | undefined>();

  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);
  private readonly permissions = inject(PermissionsService);
  private readonly ask = injectAsk();
  private readonly sameRecord = injectSameRecord();

  private readonly form = viewChild(CalfFormComponent);
  protected readonly iso = computed(() => this.calf().CALF_iso);
  /** As its feeder knows it now, which may be another one than when the calf was opened. */
  protected readonly known = computed((): Calf => {
    const present = this.dataHandler.getCalvesListIso()[this.iso()];
    return { ...(present ?? this.calf()) };
  });
  /** Somebody may archive it meanwhile. */
  protected readonly isGone = computed(
    () => this.dataHandler.getCalvesListIso()[this.iso()] === undefined,
  );
  /** The days of its life and their sums change when it drinks, when it grows older, and with its birth. */
  private readonly progress = computed(() => {
    const { CALF_age, CALF_day_consumed } = this.known();
    return JSON.stringify([CALF_age, CALF_day_consumed]);
  });
  protected readonly life = injectAsked(() => getCalfDetail(this.known()), {
    renewed: this.progress,
  });
  protected readonly days = computed(() => daysOf(this.life.data()?.days));
  protected readonly isOpenToday = computed(() => {
    const { CALF_impossible_amount } = this.known();
    const { local_time } = timeOnFeeders(this.config, this.converters);
    return isOpenToday({ CALF_impossible_amount, local_time }, this.days());
  });
  protected readonly lifeId = computed(() => {
    const { CALF_lom } = this.known();
    return CALF_lom && this.lifeIds.displayLifeId(CALF_lom);
  });
  protected readonly canManage = computed(() =>
    this.permissions.getUserAccess('manage', 'feeder', 'feeder_calf_list'),
  );
  /** Older feeders do not sum up. */
  protected readonly summary = injectAsked(
    () => {
      const calf = this.known();
      const packet = this.devices.getFeeder(calf.feeder)?.packet_version;
      const sumsUp = calf.vorda_feeder || this.devices.isVersion(packet, 1_005_000, noLimit);
      return sumsUp ? getSummary(calf) : undefined;
    },
    { renewed: this.progress },
  );
  /** Who judges calves in two levels finds these checks here, and not the older ones of the feeder. */
  protected readonly hasTwoLevels = computed(() =>
    this.permissions.getUserAccess('access', 'health_score_v2'),
  );
  protected readonly checks = injectAsked(() =>
    this.hasTwoLevels() ? undefined : getHealthChecks(this.known()),
  );

  constructor() {
    focusTitle();
  }

  /** Asks first when something that was entered is not saved; false when the panel stays. */
  async onClose(): Promise<boolean> {
    if ((await this.form()?.mayLeave()) === false) return false;
    this.closeModal.emit(this.iso());
    return true;
  }

  protected async archive(): Promise<void> {
    const { CALF_number } = this.known();
    const name = `${this.converters.getLabel('calf')} ${CALF_number ?? ''}`;
    // A new calf may have no number yet.
    const isSame = this.sameRecord(name, () =>
      this.isGone() ? undefined : [this.known().CALF_number],
    );
    const result = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'archive_calf',
      content_no_label: this.converters.getExtLabel('question_archiv_calf', CALF_number),
      cancel_button: 'cancel',
      ok_button: 'archive_calf',
    });
    if (!result || !(await isSame())) return;
    const { state } = await this.ask(archiveCalf(this.known()), { tellRefusal: true });
    if (state === 'done') void this.onClose();
  }
}
