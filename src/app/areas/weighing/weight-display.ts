/** How weighings read on every screen: the weight in steps of the scales, and who was weighed. */
import type { Converters } from '../../core/format/converters';
import { isSet, intOf, numberOf } from '../../core/values';
import type { Settings } from '../../core/store/records';
import type { WeighingEntry } from './weighing-records';

/** A weighing with what tables show, sort and filter by. */
export interface ShownWeighing extends WeighingEntry {
  /** As received: an ear tag of 15 digits, an ISO number or a calf's own number. */
  identifier?: string;
  is_lom?: boolean;
  is_iso?: boolean;
  is_number?: boolean;
  is_temporary?: boolean;
  is_id_unidentified?: boolean;
  /** In the farm's unit; missing when nothing was weighed. */
  weight_sort?: number;
  /** The ear tag as people read it. */
  iso_visible_value?: string;
  identifier_sort?: string;
}

/**
 * A weight in the farm's unit, in the steps in which scales show it: 0.2 kg, 10 g or half a pound. What
 * lies between two steps goes up to the next one, and what has hundredths is rounded first.
 */
export function roundWeight(value: number, { weight, smallweight }: Settings): number {
  if (!isSet(weight) && !isSet(smallweight)) return value;
  // Without the traces of binary fractions, which would make 1.1 another tenth than 35.3.
  const tenths = Number((value * 10).toFixed(6));
  switch (intOf(weight)) {
    case 1:
      return Math.round(tenths % 2 === 1 ? tenths + 1 : tenths) / 10;
    case 2:
      return Math.ceil(Math.round(value) / 10) * 10;
    case 3:
      return Math.round(tenths % 5) === 0 ? Math.round(tenths) / 10 : Math.ceil(tenths / 5) / 2;
    default:
      return value;
  }
}

type Identity = Pick<
  ShownWeighing,
  | 'identifier'
  | 'is_lom'
  | 'is_iso'
  | 'is_number'
  | 'is_temporary'
  | 'is_id_unidentified'
  | 'iso_visible_value'
  | 'identifier_sort'
>;

const nobody = { is_lom: false, is_iso: false, is_number: false, is_temporary: false };

export function identityOf(entry: WeighingEntry, converters: Converters): Identity {
  const { lom, id_unidentified, id_data } = entry;
  if (lom) {
    const tag = String(converters.LOMToPrettyPrint(converters.convertLOM(lom, 'alpha2')));
    return Object.assign({}, nobody, {
      is_lom: true,
      identifier: lom,
      iso_visible_value: tag,
      identifier_sort: `${tag} ${tag.replace(/\s/g, '')} ${lom}`,
    });
  }
  if (id_unidentified === undefined || id_unidentified === null) return {};
  const mode = id_data?.id_mode;
  if (mode !== 'id_number' && mode !== 'id_iso') return { is_id_unidentified: true };
  const identifier = String(id_data?.[mode] ?? '');
  return {
    ...nobody,
    is_id_unidentified: true,
    [mode === 'id_iso' ? 'is_iso' : 'is_number']: true,
    identifier,
    identifier_sort: identifier,
  };
}

/** From kg, as every screen shows it. */
export function shownWeight(kilograms: unknown, converters: Converters, settings: Settings) {
  const value = converters.measures.weight.to(2).shown(numberOf(kilograms));
  return value === undefined ? undefined : roundWeight(value, settings);
}
