import { Component, computed, inject, input, output } from '@angular/core';
import { readNotes, type ArchiveCalfDetail } from '../../../areas/calves/calf-commands';
import { readChecks } from '../../../areas/health/health-checks';
import { FoldComponent } from '../../../controls/fold/fold.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Converters } from '../../../core/format/converters';
import type { ArchiveCalf } from '../../../core/store/records';
import { intOf, recordOf } from '../../../core/values';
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
    NoteListComponent,
    StatisticComponent,
  ],
  template: `
    <header>
      <button type="button" class="button" (click)="closeModal.emit()">
        <app-icon name="back" />
        {{ converters.getLabel('back') }}
      </button>
      <h2 tabindex="-1">{{ converters.getLabel('calf') }} {{ calf().number }}</h2>
    </header>

    <app-fold group="calf" icon="chart" [heading]="converters.getLabel('chart')" [open]="true">
      <ng-template><app-calf-chart [days]="days()" [CALF_number]="calf().number" /></ng-template>
    </app-fold>
    @if (calf().summary; as summary) {
      <app-fold group="calf" icon="sums" [heading]="converters.getLabel('stats')">
        <ng-template><app-statistic [summary]="summary" /></ng-template>
      </app-fold>
    }
    @if (detail().notes) {
      <app-fold group="calf" icon="notes" [heading]="converters.getLabel('notes')">
        <ng-template><app-note-list [notes]="notes()" /></ng-template>
      </app-fold>
    }
    <app-fold group="calf" icon="medical" [heading]="converters.getLabel('health_check')">
      <ng-template><app-health-results [checks]="checks()" /></ng-template>
    </app-fold>
  `,
  styleUrl: './details.css',
})
export class CalfArchiveDetailsComponent {
  readonly calf = input.required<ArchiveCalf>();
  readonly detail = input.required<ArchiveCalfDetail>();
  readonly closeModal = output();

  protected readonly converters = inject(Converters);
  protected readonly days = computed(() => {
    const { vorda_api, birth } = this.calf();
    return archivedDaysOf(recordOf(this.detail().days), vorda_api ? intOf(birth) : undefined);
  });
  protected readonly notes = computed(() => readNotes(this.detail().notes));
  protected readonly checks = computed(() => readChecks(this.detail().health));

  constructor() {
    focusTitle();
  }
}
