import { Component, computed, inject, input, output } from '@angular/core';
import { readNotes, type ArchiveCalfDetail } from '../../../areas/calves/calf-commands';
import { readChecks } from '../../../areas/health/health-checks';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Converters } from '../../../core/format/converters';
import type { ArchiveCalf } from '../../../core/store/records';
import { intOf, recordOf } from '../../../core/values';
import { CalfChartComponent } from './calf-chart.component';
import { archivedDaysOf } from './calf-days';
import { HealthResultsComponent } from './health-results.component';
import { NoteListComponent } from './note-list.component';
import { focusTitle } from './panel-focus';
import { StatisticComponent } from './statistic.component';

/** One calf of the archive: its curve, sums, notes and health checks. */
@Component({
  selector: 'app-calf-archive-details',
  imports: [
    CalfChartComponent,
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

    <details class="card" name="calf" open>
      <summary><app-icon name="chart" />{{ converters.getLabel('chart') }}</summary>
      <app-calf-chart [days]="days()" [CALF_number]="calf().number" />
    </details>
    @if (calf().summary; as summary) {
      <details class="card" name="calf">
        <summary><app-icon name="sums" />{{ converters.getLabel('stats') }}</summary>
        <app-statistic [summary]="summary" />
      </details>
    }
    @if (detail().notes) {
      <details class="card" name="calf">
        <summary><app-icon name="notes" />{{ converters.getLabel('notes') }}</summary>
        <app-note-list [notes]="notes()" />
      </details>
    }
    <details class="card" name="calf">
      <summary><app-icon name="medical" />{{ converters.getLabel('health_check') }}</summary>
      <app-health-results [checks]="checks()" />
    </details>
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
