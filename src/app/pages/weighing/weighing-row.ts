/** A weighing as the table lists it, and by what people tell who was weighed. */
import type { ScaloraService } from '../../areas/weighing/scalora-service';
import type { IdMode, WeighingEntry } from '../../areas/weighing/weighing-records';
import type { ShownWeighing } from '../../areas/weighing/weight-display';
import { isTicked } from '../../controls/toggle/toggle';
import type { Converters } from '../../core/format/converters';
import { keyOf } from '../../core/store/tables';
import { intOf } from '../../core/values';
import { createDayFilter } from '../../widgets/filters/match-filter';

export interface WeighingRow extends ShownWeighing {
  /** The day, for filters. */
  time_filter?: number;
}

/** With what tells it from the other rows. */
export interface ListedWeighing extends WeighingRow {
  row_id: string;
  /** As the scale has told it. */
  entry: WeighingEntry;
}

export function weighingRow(entry: WeighingEntry, scalora: ScaloraService): WeighingRow {
  const time = intOf(entry.time);
  const time_filter = time === undefined ? undefined : createDayFilter(time);
  return Object.assign(scalora.getWeightObj(entry), { time_filter });
}

export interface Identity {
  mode: IdMode | 'lom';
  text: string;
  /** Of a temporary id. */
  colour?: string;
}

const modes: readonly unknown[] = ['id_iso', 'id_number', 'id_temporary'] satisfies IdMode[];
const isMode = (mode: unknown): mode is IdMode => modes.includes(mode);

/** What the scale knew the calf by, then the ear tag that somebody has entered for it. */
export function identitiesOf(
  entry: WeighingEntry,
  scalora: ScaloraService,
  converters: Converters,
): Identity[] {
  const { lom, id_data } = entry;
  const mode = id_data?.id_mode;
  const tag = lom ? String(converters.LOMToPrettyPrint(converters.convertLOM(lom, 'alpha2'))) : '';
  const own: Identity | undefined = isMode(mode)
    ? { mode, text: keyOf(id_data?.[mode]), colour: colourOf(entry, scalora) }
    : undefined;
  const isRepeated = own && converters.LOMToPrettyPrint(own.text) === tag;
  return [
    ...(own && !isRepeated ? [own] : []),
    ...(tag ? [{ mode: 'lom', text: tag } as const] : []),
  ];
}

/** Nothing for a colour that the scale does not use any more. */
function colourOf(entry: WeighingEntry, scalora: ScaloraService): string | undefined {
  const { id_mode, id_temporary } = entry.id_data ?? {};
  if (id_mode !== 'id_temporary') return undefined;
  const known = scalora.getWeighingConfig(entry.mac, intOf(id_temporary));
  return known && isTicked(known.active) && known.name
    ? scalora.getTemporaryColour(entry)
    : undefined;
}
