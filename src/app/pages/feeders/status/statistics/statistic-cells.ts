/** How the rows of statistics read in the farm's own units. */
import type { Measures } from '../../../../core/format/measures';
import { numberOf } from '../../../../core/values';
import type { StatisticName, StatisticRow, StatisticValue } from './statistic-rows';

interface Format {
  unit: (measures: Measures) => string;
  shown: (value: number, measures: Measures) => number | undefined;
}

const round1 = (value: number) => Math.round(value * 10) / 10;

const milk: Format = {
  unit: ({ milk }) => milk.unit,
  shown: (value, { milk }) => milk.shown(value),
};
const powder: Format = {
  unit: ({ feed }) => feed.unit,
  shown: (value, { feed }) => feed.to(1).shown(value),
};

const formats: Partial<Record<StatisticName, Format>> = {
  STATUS_consumed: milk,
  NAV_HELP_status_amount_act: milk,
  NAV_HELP_status_amount_est: milk,
  NAV_HELP_status_amount_milk: {
    unit: ({ volume }) => volume.unit,
    shown: (value, { volume }) => volume.shown(Math.round(value / 1000)),
  },
  NAV_HELP_status_amount_mat: powder,
  NAV_HELP_status_amount_mat2: powder,
  consumption_speed: {
    unit: ({ speed }) => speed.unit,
    shown: (value, { speed }) => speed.shown(Math.round(value)),
  },
  // Feeders weigh in the farm's units.
  weight: { unit: ({ weight }) => weight.unit, shown: round1 },
  weight_dwg: { unit: ({ smallWeight }) => smallWeight.unit, shown: round1 },
};

export const unitOf = (name: StatisticName, measures: Measures): string =>
  formats[name]?.unit(measures) ?? '';

/** A figure, two counts as they came, or a dash for what cannot be told. */
export function cellOf(
  name: StatisticName,
  value: StatisticValue,
  measures: Measures,
): StatisticValue {
  const format = formats[name];
  if (!format) return value;
  const number = numberOf(value);
  return (number === undefined ? undefined : format.shown(number, measures)) ?? '–';
}

/** What a feeder is fitted with decides what is worth a row. */
export interface Fitted {
  milk: boolean;
  /** A second store of powder beside the feeder. */
  mat3: boolean;
  scale: boolean;
}

const ofStations: readonly StatisticName[] = [
  'NAV_HELP_status_amount_mat',
  'count_visits',
  'consumption_speed',
  'STATUS_consumed',
  'NAV_HELP_status_amount_milk',
];

export function isShown(
  { name, items }: StatisticRow,
  { milk, mat3, scale }: Fitted,
  isStation: boolean,
): boolean {
  if (items.length === 0 || (isStation && !ofStations.includes(name))) return false;
  switch (name) {
    case 'NAV_HELP_status_amount_milk':
      return milk;
    case 'NAV_HELP_status_amount_mat2':
      return mat3;
    case 'weight':
    case 'weight_dwg':
      return scale;
    case 'STATUS_consumed':
      return isStation;
    default:
      return true;
  }
}
