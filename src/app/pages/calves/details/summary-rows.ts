/** The sums over a calf's life in the farm's units, as the farm server's settings name them. */
import type { Converters } from '../../../core/format/converters';
import { labelKey } from '../../../core/format/label-keys';
import { numberOrText } from '../../../core/store/device-readers';
import type { Settings } from '../../../core/store/records';
import { intOf, isRecord, numberOf, recordOf, textOf } from '../../../core/values';

export interface SummaryRow {
  label: string;
  value: string;
  unit: string;
}

type Writers = Pick<
  Converters,
  'calcIsoDate' | 'calcunits' | 'getLabel' | 'getUnits' | 'writeDecimals'
>;

export function summaryRows(
  summary: unknown,
  settings: Settings,
  converters: Writers,
): SummaryRow[] {
  const sums = recordOf(summary);
  return Object.entries(recordOf(settings.summary_settings)).flatMap(([key, setting]) => {
    const sum = numberOrText(sums[key]);
    if (!isRecord(setting) || sum === undefined) return [];
    const { label, unit, unit_type, unit_label, divider } = setting;
    const kind = textOf(unit_type) ?? '';
    const chosen = recordOf(settings)[kind];
    const own =
      unit && kind !== 'dateformat' && (typeof chosen === 'number' || typeof chosen === 'string')
        ? chosen
        : undefined;
    const [number, parts] = [numberOf(sum), numberOf(divider)];
    const value = number !== undefined && parts ? number / parts : sum;
    // An amount that is no number has no unit either.
    if (own !== undefined && numberOf(value) === undefined) return [];
    const converted =
      own === undefined ? value : (converters.calcunits(intOf(unit), own, value) ?? '');
    const fixed = textOf(unit_label);
    return {
      label: converters.getLabel(labelKey(textOf(label) ?? key)),
      value:
        kind === 'dateformat'
          ? converters.calcIsoDate(settings.dateformat, textOf(value))
          : converters.writeDecimals(converted),
      unit:
        own !== undefined
          ? converters.getUnits(own)
          : fixed
            ? converters.getLabel(labelKey(fixed))
            : '',
    };
  });
}
