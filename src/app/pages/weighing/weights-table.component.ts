import { Component, computed, inject, input } from '@angular/core';
import { listWeighing } from '../../areas/weighing/weighing-commands';
import { ScaloraService } from '../../areas/weighing/scalora-service';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { Converters } from '../../core/format/converters';
import { CellDirective } from '../../widgets/table/cell.directive';
import { ListTable } from '../../widgets/table/list-table';
import { ListTableComponent } from '../../widgets/table/list-table.component';
import { IdentityComponent } from './identity.component';
import { KeptRows } from './kept-rows';
import { injectToldByScale, type Scale } from './told-by-scale';
import { weighingColumns } from './weighing-columns';
import { identitiesOf, type ListedWeighing, type WeighingRow } from './weighing-row';

/** The weighings of one scale, or of the cloud, the newest first. */
@Component({
  selector: 'app-weights-table',
  imports: [
    CellDirective,
    IconButtonComponent,
    IconComponent,
    IdentityComponent,
    LabelPipe,
    ListTableComponent,
    NoAnswerComponent,
  ],
  template: `
    @if (told.question.failure() && told.isConnected() && !told.question.hasData()) {
      <app-no-answer [to]="told.question" />
    } @else {
      <app-list-table [table]="table" [opens]="mayEdit()" (open)="editWeight($event)">
        <ng-template appCell="start" [of]="table">
          @if (mayEdit()) {
            <button type="button" class="button bare" appIconButton="edit" label="edit"></button>
          }
        </ng-template>
        <ng-template appCell="weight" [of]="table" let-row>
          @if (row.weight_sort !== undefined) {
            <span class="weight">
              <strong>{{ numberOf(row) }}</strong> {{ converters.measures.weight.unit }}
            </span>
          }
        </ng-template>
        <ng-template appCell="identifier" [of]="table" let-row>
          @for (identity of identitiesOf(row); track identity.mode) {
            <app-identity [identity]="identity" />
          }
        </ng-template>
      </app-list-table>
    }
    @if (!told.isConnected()) {
      <p class="note bad" role="status">
        <app-icon name="offline" />
        {{ 'device_not_connected' | label: scalora().device_name ?? '' }}
      </p>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--space-8);
      min-height: 0;
    }
    /* One reads it across the barn. */
    .weight {
      display: inline-block;
      color: var(--text-soft);
      text-align: end;
    }
    strong {
      display: inline-block;
      min-width: 4.5ch;
      color: var(--text);
      font-size: 1.25rem;
      text-align: end;
    }
  `,
})
export class WeightsTableComponent {
  readonly scalora = input.required<Scale>();

  protected readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly keptRows = inject(KeptRows);
  private readonly permissions = inject(PermissionsService);
  private readonly service = inject(ScaloraService);

  protected readonly told = injectToldByScale(
    this.scalora,
    (service, pj) => service.getListWeighings(pj),
    listWeighing,
  );
  private readonly pj = this.told.pj;
  protected readonly mayEdit = computed(() =>
    this.permissions.getUserAccess('manage', 'pj', 'pj_weighing_list'),
  );

  protected readonly table = new ListTable<ListedWeighing>({
    id: 'weights-table-container',
    name: 'NAV_List',
    rows: computed(() => (this.told.data() ?? []).map(this.keptRows.ofWeighing())),
    key: 'row_id',
    rowName: (row) =>
      [this.weightOf(row), ...this.identitiesOf(row).map(({ text }) => text)].join(' '),
    empty: () =>
      this.pj() !== 'CLOUD' && this.told.isConnected() ? 'no_weights_found' : 'no_data_available',
    isWaiting: () => this.told.isConnected() && !this.told.question.hasData(),
    pages: () => weighingColumns,
    // No column has this key: until somebody sorts, none is marked.
    sort: { key: 'time', order: false },
    filterType: 'weights_table_filter_settings',
    rowHeight: 50,
  });

  protected weightOf({ weight_sort }: WeighingRow): string {
    return this.converters.measures.weight.inColumn(weight_sort);
  }

  /** Without the unit, which is smaller. */
  protected numberOf(row: WeighingRow): string {
    return this.weightOf(row).replace(/\u00a0.*/, '');
  }

  protected identitiesOf(row: WeighingRow) {
    return identitiesOf(row, this.service, this.converters);
  }

  protected editWeight({ entry }: ListedWeighing): void {
    if (!this.mayEdit()) return;
    this.config.openModal({
      type: 'edit_weight',
      header: 'NAV_WeighingDetail',
      content: { pj: this.pj(), entry },
    });
  }
}
