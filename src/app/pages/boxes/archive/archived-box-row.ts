/** An archived box as the table lists it, with its sums in the farm's units. */
import { birthOf } from '../../../areas/boxes/box-records';
import type { Converters } from '../../../core/format/converters';
import type { LifeIdService } from '../../../core/format/life-id-service';
import { intOf, isRecord, listOf, numberOf, recordOf, textOf, timeOf } from '../../../core/values';
import { createDayFilter } from '../../../widgets/filters/match-filter';
import type { ArchivedBoxRow } from '../columns/archived-box-columns';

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
  { measures: { milk } }: Pick<Converters, 'measures'>,
  lifeIds: Pick<LifeIdService, 'displayLifeId'>,
): ArchivedBox {
  const box = recordOf(value);
  const [file, velmora] = [textOf(box['box_archiv_filename']) ?? '', textOf(box['velmora'])];
  const [number, birth] = [intOf(box['box_number']), birthOf(box['birth'])];
  const [start, end] = [timeOf(box['time_activate']), timeOf(box['time_deactivate'])];
  const tags = listOf(box['life_ids']).flatMap((tag) => textOf(recordOf(tag)['life_id']) ?? []);
  const figures = box['figures_by_label'];
  const sum = (name: string) => milk.shown(numberOf(recordOf(figures)[name]) ?? 0);
  return {
    row_key: `${velmora} ${file}`,
    box_archiv_filename: file,
    velmora,
    taxi_id: textOf(box['taxi_id']) ?? '',
    device_name: textOf(box['device_name']),
    box_number: number,
    search: String(number ?? ''),
    number: intOf(box['number']),
    buckets: intOf(box['buckets']),
    curve: intOf(box['curve']),
    life_ids: tags,
    life_id_search: tags.map((tag) => ` ${tag} ${lifeIds.displayLifeId(tag)}`).join(''),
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
