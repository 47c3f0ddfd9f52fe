import { Component, computed, DestroyRef, effect, inject, output } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { CalfListService } from '../columns/calf-list-service';
import { barColumns, barOf } from '../rows/amount-bars';
import type { CalfRow } from '../rows/calf-row';
import { CalfCellComponent } from '../rows/calf-cell.component';
import { boxColumns } from '../rows/cell-boxes';
import {
  CalfHistory110Component,
  CalfHistory160Component,
  CalfHistoryComponent,
} from '../visit-history/visit-history.component';
import { historyDays } from '../visit-history/history-days';
import { historyVariantOf } from '../visit-history/history-variant';
import { injectCalfTable } from './calf-table';
import { Histories } from './histories';
import { HistoryHeadsComponent } from './history-heads.component';
import { Stations } from './stations';

/** The calves of all feeders, to be read. */
@Component({
  selector: 'app-calf-list-table',
  imports: [
    CalfCellComponent,
    CalfHistory110Component,
    CalfHistory160Component,
    CalfHistoryComponent,
    CellDirective,
    HistoryHeadsComponent,
    IconComponent,
    LabelPipe,
    ListTableComponent,
  ],
  templateUrl: './calf-list-table.component.html',
  styleUrl: './calf-list-table.component.css',
  providers: [Stations],
})
export class CalfListTableComponent {
  readonly open_calves_details = output<CalfRow>();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  protected readonly histories = inject(Histories);
  private readonly columns = inject(CalfListService);

  protected readonly table = injectCalfTable({
    name: 'info_kaelberdaten_head',
    pages: () => this.columns.getCalvesListPagesWithColumns(),
    rowsInView: (rows) => this.histories.show(this.historyVisible() ? rows : []),
  });
  /** The page with the visits of the last days, which has a second line of heads. */
  protected readonly historyVisible = computed(
    () => this.table.tableHeaderSettings.columns()[1]?.name === 'history',
  );
  /** Of the diagrams, behind the calf's number and the area beside the columns. */
  protected readonly historyPlace = computed(() =>
    this.table.tableHeaderSettings.page()?.table_offset_left ? 3 : 2,
  );
  protected readonly historyDays = computed(() =>
    historyDays(this.config.window_size(), this.table.tableHeaderSettings.size()),
  );

  protected readonly cellColumns = ['CALF_number', 'CALF_lom', ...boxColumns];
  protected readonly barColumns = barColumns;
  protected readonly variantOf = historyVariantOf;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.histories.show([]));
    effect(() => this.table.tableHeaderSettings.hide_bottom_border.set(this.historyVisible()));
    effect(() => {
      const minute = this.config.minute();
      const sinceEpoch = minute + this.converters.getLocalUTCOffset(minute);
      this.histories.beginDay(Math.floor(sinceEpoch / this.converters.seconds_per_day));
    });
  }

  protected barOf(calf: CalfRow, column: string) {
    return barOf(calf, column, this.converters);
  }
}
