/** A list that a taxi keeps, and that its server tells anew with each change. */
import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { TaxiAddress } from '../../../areas/taxis/taxi-settings-commands';
import { DataHandler } from '../../../core/store/data-handler';
import type { Command } from '../../../core/transport/ask';
import { injectAsked, type Asked } from '../../../core/transport/asked';
import { listOf, recordOf, textOf } from '../../../core/values';

interface Told<List> {
  event: 'EVENT_pvn4_curves' | 'EVENT_pvn4_dosing_level' | 'EVENT_pvn4_timer';
  get: (taxi: TaxiAddress) => Command<List>;
  /** The records in what is told. */
  rows?: (data: unknown) => unknown;
  /** What is on show with what was told. */
  take: (data: unknown, known: List) => List;
}

/**
 * Whatever does not say of which taxi it is, or holds no records, is only a reason to ask: a page never
 * shows what another taxi has.
 */
export function injectToldByTaxi<List>(
  taxi: () => TaxiAddress | undefined,
  { event, get, rows = (data) => data, take }: Told<List>,
): Asked<List> {
  const asked = injectAsked(() => {
    const asks = taxi();
    return asks && get(asks);
  });
  inject(DataHandler)
    .getMessage()
    .pipe(takeUntilDestroyed())
    .subscribe((told) => {
      if (told.state !== event) return;
      const { pvn4_taxi_id, data } = recordOf(told.data);
      const first = recordOf(listOf(rows(data))[0]);
      const about = textOf(pvn4_taxi_id) ?? textOf(first['taxi_id']);
      if (about !== undefined && about !== taxi()?.taxi_id) return;
      if (about === undefined || Object.keys(first).length === 0) asked.again();
      else asked.change((known) => take(data, known));
    });
  return asked;
}
