/**
 * What is sent of a corrected weighing. Whatever nobody has typed goes back as it was received: a scale
 * takes the whole weighing, and what is missing there is lost.
 */
import type { Identification, WeighingEntry } from '../../areas/weighing/weighing-records';
import type { Converters } from '../../core/format/converters';
import { keyOf } from '../../core/store/tables';
import { numberOf } from '../../core/values';
import type { WeighingRow } from './weighing-row';

/** What the form shows of a weighing. */
export interface WeighingForm {
  /** In kg. */
  weight?: number;
  container?: number;
  /** In letters and digits. */
  eartag: string;
}

type Ids = Pick<Converters, 'convertLOM' | 'isValidLOM' | 'LOMToNormalPrint' | 'LOMToPrettyPrint'>;

/** As 15 digits; nothing for what is no ear tag, or one of a country without a number. */
export function earTagOf(typed: string, converters: Ids): string | undefined {
  const tag = String(converters.LOMToNormalPrint(typed.trim()));
  if (!converters.isValidLOM(tag)) return undefined;
  const lom = converters.convertLOM(tag, 'nummerisch15', 15);
  return lom && /^\d{15}$/.test(lom) ? lom : undefined;
}

export function formOf(row: WeighingRow, converters: Ids): WeighingForm {
  const { lom, id_data, container, weight } = row;
  const mode = id_data?.id_mode;
  const known = mode === 'id_iso' || mode === 'id_number' ? keyOf(id_data?.[mode]) : '';
  return {
    weight: numberOf(weight),
    container: container === undefined ? undefined : Number(container),
    eartag: String(
      converters.LOMToPrettyPrint(converters.convertLOM(lom || known, 'alpha2') ?? ''),
    ),
  };
}

/** An emptied ear tag changes nothing. */
export function editedWeighing(
  row: WeighingRow,
  { weight, container, eartag = '' }: Partial<WeighingForm>,
  converters: Ids,
): WeighingEntry {
  const lom = earTagOf(eartag, converters);
  const id_data = row.id_data && identification(row.id_data, lom && eartag);
  const weighing: Record<string, unknown> = {
    ...row,
    ...(weight !== undefined && { weight }),
    ...(container !== undefined && { container }),
    ...(id_data && { id_data }),
    ...(lom && { lom, id_unidentified: undefined }),
  };
  if (!weighing['lom']) weighing['id_unidentified'] ??= row.identifier ?? 0;
  for (const field of ofTables) delete weighing[field];
  return weighing;
}

/** What tables reckon for themselves, and scales refuse. */
const ofTables = [
  ...['is_lom', 'is_iso', 'is_number', 'is_temporary', 'is_id_unidentified'],
  ...['identifier_sort', 'filter_visible', 'weight_sort', 'identifier_lom'],
];

/** Of the three ways to know a calf only the one in use; what is typed is known in the same way. */
function identification(known: Identification, typed?: string): Identification {
  const { id_mode, id_iso, id_number, id_temporary, ...others } = known;
  const ids = { id_iso, id_number, id_temporary };
  const isTyped = typed && (id_mode === 'id_iso' || id_mode === 'id_number');
  const entries = Object.entries({
    ...others,
    id_mode,
    ...(id_mode && { [id_mode]: isTyped ? typed : ids[id_mode] }),
  });
  return Object.fromEntries(entries.filter(([, value]) => value !== null));
}
