import { Component, computed, inject, input } from '@angular/core';
import { getWeighingAnalysis } from '../../../areas/weighing/weighing-commands';
import { ScaloraService } from '../../../areas/weighing/scalora-service';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { sameJson } from '../../../core/store/tables';
import { HelpService } from '../../../shell/help/help-service';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTable } from '../../../widgets/table/list-table';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { Figures } from '../figures';
import { injectToldByScale, type Scale } from '../told-by-scale';
import { groupCells, periodPage, type Groups } from './period-columns';
import { controlDaysOf, periodRows, type PeriodRow } from './period-rows';

/** The months of a scale in numbers, the latest first. */
@Component({
  selector: 'app-analysis-table',
  imports: [CellDirective, IconComponent, LabelPipe, ListTableComponent, NoAnswerComponent],
  template: `
    @if (!told.isConnected()) {
      <p class="note bad" role="status">
        <app-icon name="offline" />
        {{ 'device_not_connected' | label: scalora().device_name ?? '' }}
      </p>
    } @else if (told.question.failure() && !told.question.hasData()) {
      <app-no-answer [to]="told.question" />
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
  readonly scalora = input.required<Scale>();

  readonly converters = inject(Converters);
  private readonly service = inject(ScaloraService);
  readonly figures = new Figures(this.converters, this.service);

  protected readonly told = injectToldByScale(
    this.scalora,
    (service, pj) => service.getWeighingAnalyse(pj),
    getWeighingAnalysis,
  );
  private readonly pj = this.told.pj;

  private readonly groups = computed(
    (): Groups => {
      const [pj, analysis] = [this.pj(), this.told.data()];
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
    rows: computed(() => periodRows(this.told.data(), this.figures)),
    key: 'identifier',
    rowName: ({ month }) => month,
    empty: 'no_weights_found',
    isWaiting: () => !this.told.question.hasData(),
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
