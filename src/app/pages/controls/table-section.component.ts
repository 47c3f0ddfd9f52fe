import { Component, signal } from '@angular/core';
import { createDayFilter } from '../../widgets/filters/match-filter';
import { CellDirective } from '../../widgets/table/cell.directive';
import { ListTable } from '../../widgets/table/list-table';
import { ListTableComponent } from '../../widgets/table/list-table.component';
import { inventHerd } from './invented-calves';
import { inventedPages, type Row } from './invented-columns';

/** How a table page is made: its data, its columns, and the cells that are more than a text. */
@Component({
  selector: 'app-table-section',
  imports: [CellDirective, ListTableComponent],
  template: `
    <h2>Table of 10,000 calves</h2>
    <app-list-table [table]="table" [opens]="true" (open)="opened.set($event.number)">
      <ng-template appCell="drunk" [of]="table" let-calf>
        <div
          class="amount"
          [style.background-size]="(100 * calf.drunk) / calf.allowed + '% 100%'"
        ></div>
        <small>{{ calf.drunk }} / {{ calf.allowed }} l</small>
      </ng-template>
      <ng-template appCell="weighing" [of]="table" let-calf>
        {{ calf.age }} d, {{ calf.weight.toFixed(1) }} kg, {{ calf.growth }} g
      </ng-template>
    </app-list-table>
    <output>{{ opened() }}</output>
  `,
  styles: `
    :host {
      display: block;
    }
    app-list-table {
      height: 600px;
      max-height: 90vh;
    }
    .amount {
      height: 8px;
      border-radius: var(--radius-small);
      background: linear-gradient(var(--accent) 0 0) no-repeat var(--line);
    }
  `,
})
export class TableSectionComponent {
  protected readonly opened = signal<number | undefined>(undefined);

  private readonly herd = signal(
    inventHerd(10_000).map((calf): Row => ({ ...calf, birth_day: createDayFilter(calf.birth) })),
  );
  readonly table = new ListTable<Row>({
    id: 'controls-table',
    name: 'calves',
    rows: this.herd,
    key: 'id',
    rowName: (calf) => `Calf ${calf.number}`,
    pages: () => inventedPages,
    sort: { key: 'number', order: true },
    filterType: 'controls_table_filter_settings',
    canSaveFilters: () => true,
    switches: [
      {
        name: 'filter_is_alarm_calf',
        icon: 'warning',
        label: 'alarm_list',
        keeps: ({ drunk: amount, allowed }) => amount < allowed / 2,
      },
    ],
    touchAnywhere: false,
  });
}
