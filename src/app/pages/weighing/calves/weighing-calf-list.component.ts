import { Component, computed, inject, input } from '@angular/core';
import { listAnalysedCalves } from '../../../areas/weighing/weighing-commands';
import { ScaloraService } from '../../../areas/weighing/scalora-service';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { Converters } from '../../../core/format/converters';
import { sameJson } from '../../../core/store/tables';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTable } from '../../../widgets/table/list-table';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { Figures } from '../figures';
import { KeptRows } from '../kept-rows';
import { injectToldByScale, type Scale } from '../told-by-scale';
import { calfPages, cellGroups, controlDaysOf, filterFields, type Shape } from './calf-columns';
import { averagesFor, countWeighings, type CalfRow } from './calf-rows';

/** The calves that one scale has weighed, or those of the cloud, with all their weights and gains. */
@Component({
  selector: 'app-calf-list',
  imports: [CellDirective, IconComponent, LabelPipe, ListTableComponent, NoAnswerComponent],
  templateUrl: './weighing-calf-list.component.html',
  styleUrl: './weighing-calf-list.component.css',
})
export class WeighingCalfListComponent {
  readonly scalora = input.required<Scale>();

  readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly keptRows = inject(KeptRows);
  private readonly permissions = inject(PermissionsService);
  private readonly service = inject(ScaloraService);
  readonly figures = new Figures(this.converters, this.service);

  protected readonly told = injectToldByScale(
    this.scalora,
    (service, pj) => service.getListCalvesAnalysed(pj),
    listAnalysedCalves,
  );
  private readonly pj = this.told.pj;

  private readonly analysis = computed(() => this.service.getWeighingAnalyse(this.pj()));

  private readonly shape = computed(
    (): Shape => {
      const pj = this.pj();
      const provider = this.service.getDataproviderConfig(pj);
      const clusters = this.analysis()?.cluster;
      return {
        weighings: countWeighings(this.told.data()?.values()),
        controlDays:
          this.service.pjHasControlDaysActive(pj) && provider?.data
            ? controlDaysOf(provider)
            : undefined,
        clusters: this.service.pjHasClusterActive(pj) && clusters?.length ? clusters : undefined,
      };
    },
    { equal: sameJson },
  );
  private readonly pages = computed(
    () => calfPages(this.shape(), this.config.inner_width(), this),
    { equal: sameJson },
  );
  protected readonly groups = computed(() =>
    cellGroups(this.shape(), this.figures, this.isSmall() ? 'shortdate' : 'date'),
  );

  private readonly calves = computed(() => {
    const { controlDays = [] } = this.shape();
    const [analysis, rowOf] = [this.analysis(), this.keptRows.ofCalf()];
    return Array.from(this.told.data() ?? [], ([iso, calf]) =>
      rowOf(iso, calf, averagesFor(calf, controlDays, analysis)),
    );
  });

  protected readonly table = new ListTable<CalfRow>({
    id: 'calves-table-container',
    name: 'NAV_List_active',
    rows: this.calves,
    key: 'iso',
    rowName: ({ iso_visible_value }) => iso_visible_value,
    empty: 'no_calves_found',
    isWaiting: () => this.told.isConnected() && !this.told.question.hasData(),
    pages: this.pages,
    sort: { key: 'iso_sort_filter', order: false },
    filterType: 'calf_weights_table_filter_settings',
    catalogue: () => filterFields(this.shape(), this.currentPage(), this),
    canSaveFilters: () => this.permissions.getUserAccess('manage', 'pj', 'pj_calves_list'),
    rowHeight: 60,
  });

  private isSmall(): boolean {
    return this.table.tableHeaderSettings.isSmall();
  }

  private currentPage(): number {
    return this.table.tableHeaderSettings.current_page();
  }
}
