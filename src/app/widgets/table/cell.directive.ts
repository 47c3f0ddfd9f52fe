import { Directive, inject, input, TemplateRef } from '@angular/core';
import type { ListTable } from './list-table';

export interface CellContext<Row> {
  $implicit: Row;
  index: number;
}

/**
 * What one column shows of a row, where that is more than a text. The name "start" stands for the
 * place before the first column.
 *
 *     <ng-template appCell="history" [of]="table" let-calf>…</ng-template>
 */
@Directive({ selector: 'ng-template[appCell]' })
export class CellDirective<Row extends object> {
  readonly column = input.required<string>({ alias: 'appCell' });
  /** Types the row in the template. */
  readonly of = input.required<ListTable<Row>>();

  readonly template = inject<TemplateRef<CellContext<Row>>>(TemplateRef);

  static ngTemplateContextGuard<Row extends object>(
    _cell: CellDirective<Row>,
    context: unknown,
  ): context is CellContext<Row> {
    return Boolean(context);
  }
}
