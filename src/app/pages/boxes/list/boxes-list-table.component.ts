import { Component, output } from '@angular/core';
import { CellDirective } from '../../../widgets/table/cell.directive';
import { ListTableComponent } from '../../../widgets/table/list-table.component';
import { BoxCellComponent, cellColumns } from '../rows/box-cell.component';
import type { BoxRow } from '../rows/box-row';
import { injectBoxTable } from './box-table';

/** The boxes of all milk taxis, to be read. */
@Component({
  selector: 'app-boxes-list-table',
  imports: [BoxCellComponent, CellDirective, ListTableComponent],
  template: `
    <app-list-table [table]="table" [opens]="true" (open)="open_box.emit($event)">
      @for (column of cellColumns; track column) {
        <ng-template [appCell]="column" [of]="table" let-box>
          <app-box-cell
            [box]="box"
            [column]="column"
            [isSmall]="table.tableHeaderSettings.isSmall()"
          />
        </ng-template>
      }
    </app-list-table>
  `,
  styles: ':host { display: contents }',
})
export class BoxesListTableComponent {
  readonly open_box = output<BoxRow>();

  protected readonly table = injectBoxTable({ name: 'boxes_list' });
  protected readonly cellColumns = cellColumns;
}
