/** An archived box as the table lists it, with its sums in the farm's units. */
import { toldDay } from '../../../core/format/days';
import { intOf, isRecord, listOf, numberOf, recordOf, textOf, timeOf } from '../../../core/values';
import { createDayFilter } from '../../../widgets/filters/match-filter';
import type { ArchivedBoxRow } from '../columns/archived-box-columns';
import { earmarkOf, inBothCases, type BoxesView } from '../rows/box-row';

export interface ArchivedBox extends ArchivedBoxRow {
  /** Servers name their files on their own. */
  row_key: string;
  box_archiv_filename: string;
  velmora?: string;
  /** Text that the search field looks through. */
  search: string;
}

const dayOf = (time: number | undefined) => (time ? createDayFilter(time) : undefined);

export function archivedBoxRow(
  value: unknown,
  { displayLifeId, measures, taxiName }: Pick<BoxesView, 'displayLifeId' | 'measures' | 'taxiName'>,
): ArchivedBox {
  const box = recordOf(value);
  const [file, velmora] = [textOf(box['box_archiv_filename']) ?? '', textOf(box['velmora'])];
  const [number, birth] = [intOf(box['box_number']), toldDay(box['birth'])];
  const [start, end] = [timeOf(box['time_activate']), timeOf(box['time_deactivate'])];
  const tags = listOf(box['life_ids']).flatMap((tag) => textOf(recordOf(tag)['life_id']) ?? []);
  const taxi_id = textOf(box['taxi_id']) ?? '';
  const taxi = textOf(box['device_name']) || (taxiName(taxi_id) ?? taxi_id);
  const figures = box['figures_by_label'];
  const sum = (name: string) => measures.milk.shown(numberOf(recordOf(figures)[name]) ?? 0);
  return {
    row_key: `${velmora} ${file}`,
    box_archiv_filename: file,
    velmora,
    taxi_id,
    taxi,
    taxi_identifier: inBothCases(taxi),
    box_number: number,
    search: String(number ?? ''),
    number: intOf(box['number']),
    buckets: intOf(box['buckets']),
    curve: intOf(box['curve']),
    life_ids: tags,
    earmarks: earmarkOf(tags),
    life_id_search: tags.map((tag) => ` ${tag} ${displayLifeId(tag)}`).join(''),
    birth,
    time_activate: start,
    time_deactivate: end,
    birth_normalized: dayOf(birth),
    time_activate_normalized: dayOf(start),
    time_deactivate_normalized: dayOf(end),
    ...(isRecord(figures) && {
      milk_is_sum: sum('milk_is_sum'),
      milk_consumed_sum: sum('milk_consumed_sum'),
      milk_target_sum: sum('milk_target_sum'),
      milk_avg: sum('milk_avg'),
      target_perc: numberOf(figures['target_perc']) ?? 0,
    }),
  };
}
