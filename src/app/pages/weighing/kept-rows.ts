import { computed, inject, Injectable } from '@angular/core';
import { ScaloraService } from '../../areas/weighing/scalora-service';
import { weighingId } from '../../areas/weighing/weighing-list';
import type { AnalysedCalf, WeighingEntry } from '../../areas/weighing/weighing-records';
import { Converters } from '../../core/format/converters';
import { DataHandler } from '../../core/store/data-handler';
import { sameJson } from '../../core/store/tables';
import { calfRow, type Averages, type CalfRow } from './calves/calf-rows';
import { Figures } from './figures';
import { weighingRow, type ListedWeighing } from './weighing-row';

/**
 * The rows of weighings and of weighed calves. There are thousands of them, so they outlast their page,
 * and each is made anew only when what it shows has changed.
 */
@Injectable({ providedIn: 'root' })
export class KeptRows {
  private readonly dataHandler = inject(DataHandler);
  private readonly scalora = inject(ScaloraService);
  private readonly figures = new Figures(inject(Converters), this.scalora);

  /** What every row is written with. */
  private readonly units = computed(
    () => {
      const { weight, smallweight, lom } = this.dataHandler.getSettings();
      return { weight, smallweight, lom, units: this.dataHandler.getUnits() };
    },
    { equal: sameJson },
  );

  readonly ofWeighing = computed(() => {
    this.units();
    const rows = new WeakMap<WeighingEntry, ListedWeighing>();
    return (entry: WeighingEntry): ListedWeighing => {
      const known = rows.get(entry);
      if (known) return known;
      const row = Object.assign(weighingRow(entry, this.scalora), {
        row_id: weighingId(entry),
        entry,
      });
      rows.set(entry, row);
      return row;
    };
  });

  /** `averages`: what the others weighed with which the calf is compared. */
  readonly ofCalf = computed(() => {
    this.units();
    const rows = new WeakMap<AnalysedCalf, { row: CalfRow; averages: Averages }>();
    return (iso: string, calf: AnalysedCalf, averages: Averages): CalfRow => {
      const known = rows.get(calf);
      if (known && sameJson(known.averages, averages)) return known.row;
      const row = calfRow(iso, calf, averages, this.figures);
      rows.set(calf, { row, averages });
      return row;
    };
  });
}
