/** The sums over a calf's life in the farm's units, as the farm server's settings name them. */
import type { Converters } from '../../../core/format/converters';
import { labelKey } from '../../../core/format/label-keys';
import type { Settings } from '../../../core/store/records';
import { intOf, isRecord, recordOf, textOf } from '../../../core/values';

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
    const sum = sums[key];
    if (!isRecord(setting) || sum === undefined || sum === null) return [];
    const { label, unit, unit_type, unit_label, divider } = setting;
    const kind = textOf(unit_type) ?? '';
    const chosen = recordOf(settings)[kind];
    const own =
      unit && kind !== 'dateformat' && (typeof chosen === 'number' || typeof chosen === 'string')
        ? chosen
        : undefined;
    const value = Number(divider) ? Number(sum) / Number(divider) : sum;
    const converted =
      own === undefined ? value : (converters.calcunits(intOf(unit), own, value) ?? '');
    const fixed = textOf(unit_label);
    return {
      label: converters.getLabel(labelKey(textOf(label) ?? key)),
      value:
        kind === 'dateformat'
          ? converters.calcIsoDate(settings.dateformat, textOf(value))
          : converters.writeDecimals(textOf(converted) ?? Number(converted)),
      unit:
        own !== undefined
          ? converters.getUnits(own)
          : fixed
            ? converters.getLabel(labelKey(fixed))
            : '',
    };
  });
}
