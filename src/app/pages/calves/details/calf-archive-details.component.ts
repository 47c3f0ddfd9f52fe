import { Component, computed, input, output } from '@angular/core';
import { readNotes, type ArchiveCalfDetail } from '../../../areas/calves/calf-commands';
import { readChecks } from '../../../areas/health/health-checks';
import { FoldComponent } from '../../../controls/fold/fold.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ArchiveCalf } from '../../../core/store/records';
import { intOf } from '../../../core/values';
import { CalfChartComponent } from './calf-chart.component';
import { archivedDaysOf } from './calf-days';
import { HealthResultsComponent } from './health-results.component';
import { NoteListComponent } from './note-list.component';
import { focusTitle } from '../../../widgets/panel-focus';
import { StatisticComponent } from './statistic.component';

/** One calf of the archive: its curve, sums, notes and health checks. */
@Component({
  selector: 'app-calf-archive-details',
  imports: [
    CalfChartComponent,
    FoldComponent,
    HealthResultsComponent,
    IconComponent,
    LabelPipe,
    NoteListComponent,
    StatisticComponent,
  ],
  template: `
    <header>
      <button type="button" class="button" (click)="closeModal.emit()">
        <app-icon name="back" />
        {{ 'back' | label }}
      </button>
      <h2 tabindex="-1">{{ 'calf' | label }} {{ calf().number }}</h2>
    </header>

    <app-fold group="calf" icon="chart" [heading]="'chart' | label" [open]="true">
      <ng-template><app-calf-chart [days]="days()" [CALF_number]="calf().number" /></ng-template>
    </app-fold>
    @if (calf().summary; as summary) {
      <app-fold group="calf" icon="sums" [heading]="'stats' | label">
        <ng-template><app-statistic [summary]="summary" /></ng-template>
      </app-fold>
    }
    @if (detail().notes) {
      <app-fold group="calf" icon="notes" [heading]="'notes' | label">
        <ng-template><app-note-list [notes]="notes()" /></ng-template>
      </app-fold>
    }
    <app-fold group="calf" icon="medical" [heading]="'health_check' | label">
      <ng-template><app-health-results [checks]="checks()" /></ng-template>
    </app-fold>
  `,
  styleUrl: './details.css',
})
export class CalfArchiveDetailsComponent {
  readonly calf = input.required<ArchiveCalf>();
  readonly detail = input.required<ArchiveCalfDetail>();
  readonly closeModal = output();

  protected readonly days = computed(() => {
    const { vorda_api, birth } = this.calf();
    return archivedDaysOf(this.detail().days, vorda_api ? intOf(birth) : undefined);
  });
  protected readonly notes = computed(() => readNotes(this.detail().notes));
  protected readonly checks = computed(() => readChecks(this.detail().health));

  constructor() {
    focusTitle();
  }
}
