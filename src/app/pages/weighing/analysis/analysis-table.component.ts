import { Component, computed, inject, input } from '@angular/core';
import { getWeighingAnalysis } from '../../../areas/weighing/weighing-commands';
import { ScaloraService } from '../../../areas/weighing/scalora-service';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Converters } from '../../../core/format/converters';
import type { Device } from '../../../core/store/device-records';
import { sameJson } from '../../../core/store/tables';
import { injectAwaited } from '../../../core/transport/asked';
import { HelpService } from '../../../shell/help/help-service';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTable } from '../../../widgets/table/list-table';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { Figures } from '../figures';
import { groupCells, periodPage, type Groups } from './period-columns';
import { controlDaysOf, periodRows, type PeriodRow } from './period-rows';

/** The months of a scale in numbers, the latest first. */
@Component({
  selector: 'app-analysis-table',
  imports: [CellDirective, IconComponent, ListTableComponent, NoAnswerComponent],
  template: `
    @if (!isConnected()) {
      <p class="note bad" role="status">
        <app-icon name="offline" />
        {{ converters.getExtLabel('device_not_connected', scalora().device_name ?? '') }}
      </p>
    } @else if (question.failure() && !question.hasData()) {
      <app-no-answer [to]="question" />
    } @else {
      <app-list-table [table]="table">
        @for (group of cells(); track group.column) {
          <ng-template [appCell]="group.column" [of]="table" let-row>
            @let averages = group.averages(row);
            @if (averages?.weight || averages?.gain) {
              <div class="averages">
                @if (averages?.weight; as weight) {
                  <span [title]="countOf(averages?.weightCount)">
                    Ø {{ figures.weightText(weight) }}
                  </span>
                }
                @if (averages?.gain; as gain) {
                  <span [title]="countOf(averages?.gainCount)">
                    Ø {{ figures.shownGainText(gain) }}
                  </span>
                }
              </div>
            } @else {
              -
            }
          </ng-template>
        }
      </app-list-table>
    }
  `,
  styles: `
    :host {
      display: block;
      min-height: 0;
    }
    .averages {
      display: grid;
      line-height: 1.25;
      white-space: nowrap;
    }
  `,
})
export class AnalysisTableComponent {
  /** The cloud has a MAC only. */
  readonly scalora = input.required<Pick<Device, 'device_mac' | 'device_name' | 'last_state'>>();

  readonly converters = inject(Converters);
  private readonly service = inject(ScaloraService);
  readonly figures = new Figures(this.converters, this.service);

  private readonly pj = computed(() => this.scalora().device_mac);
  protected readonly isConnected = computed(
    () => this.pj() === 'CLOUD' || this.scalora().last_state === 'ONLINE',
  );
  private readonly analysis = computed(() => this.service.getWeighingAnalyse(this.pj()));
  protected readonly question = injectAwaited(
    () => this.analysis() !== undefined,
    () => (this.isConnected() ? getWeighingAnalysis(this.pj()) : undefined),
  );

  private readonly groups = computed(
    (): Groups => {
      const [pj, analysis] = [this.pj(), this.analysis()];
      const hasDays =
        this.service.pjHasControlDaysActive(pj) && this.service.getDataproviderConfig(pj)?.data;
      return {
        clusters: this.service.pjHasClusterActive(pj) ? (analysis?.cluster ?? []) : [],
        controlDays: hasDays ? controlDaysOf(analysis) : [],
      };
    },
    { equal: sameJson },
  );
  private readonly pages = computed(() => [periodPage(this.groups(), this)], { equal: sameJson });
  protected readonly cells = computed(() => groupCells(this.groups()));

  protected readonly table = new ListTable<PeriodRow>({
    id: 'analysis-table-container',
    name: 'analysis',
    rows: computed(() => periodRows(this.analysis(), this.figures)),
    key: 'identifier',
    rowName: ({ month }) => month,
    empty: 'no_weights_found',
    isWaiting: () => !this.question.hasData(),
    pages: this.pages,
    // No column has this key: until somebody sorts, none is marked.
    sort: { key: 'latest', order: false },
    filterType: 'analysis_table_filter_settings',
    rowHeight: 50,
  });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-scalora-analyse-table';
  }

  protected countOf(count: number | undefined): string {
    return count ? this.converters.getExtLabel('cnt_overview_weighings_value', count) : '';
  }
}
