/** What a cell of the calf list says, where that is a text and nothing more. */
import { inject } from '@angular/core';
import { Converters } from '../../../core/format/converters';
import type { Measures } from '../../../core/format/measures';
import type { CalfRow } from './calf-row';

/** Values that are already in the farm's unit, with the name of that unit. */
const measured: Partial<Record<string, [field: keyof CalfRow, measure: keyof Measures]>> = {
  CALF_day_speed: ['filter_day_speed', 'speed'],
  speed_yesterday: ['speed_yesterday', 'speed'],
  CALF_weight: ['filter_weight', 'weight'],
  CALF_weight_start: ['filter_weight_start', 'weight'],
  CALF_weight_dwg: ['filter_weight_dwg', 'smallWeight'],
  CALF_amount_offset_weight_current: ['filter_amount_offset_weight', 'volume'],
};

const sums: typeof measured = {
  bottle_sum: ['filter_bottle_sum', 'volume'],
  mat_sum: ['filter_mat_sum', 'weight'],
  matext_sum: ['filter_matext_sum', 'weight'],
  milk_sum: ['filter_milk_sum', 'volume'],
  add_so_r_sum: ['filter_add_so_r_sum', 'smallWeight'],
  add_so_l_sum: ['filter_add_so_l_sum', 'smallWeight'],
  add_li_r_sum: ['filter_add_li_r_sum', 'smallVolume'],
  add_li_l_sum: ['filter_add_li_l_sum', 'smallVolume'],
};

const speeds = new Set(['CALF_day_speed', 'speed_yesterday']);
const dayCounts = new Set(['sum_days_consuming', 'sum_days_total']);
const none = '–';

export function cellText(row: CalfRow, column: string, converters: Converters): string {
  const field = row[column as keyof CalfRow];
  const write = ([value, measure]: [keyof CalfRow, keyof Measures]) => {
    const number = row[value];
    if (typeof number !== 'number' || Number.isNaN(number)) return '';
    return `${converters.writeDecimals(number)} ${converters.measures[measure].unit}`;
  };
  const isZero = !field;
  const sum = sums[column];
  if (sum) return isZero ? none : write(sum);
  if (dayCounts.has(column)) return isZero ? none : String(Number(field));
  const measure = measured[column];
  // A calf that has not drunk has no speed.
  if (measure) return isZero && speeds.has(column) ? '' : write(measure);
  switch (column) {
    case 'CALF_birth':
      return String(converters.calcDateTime(Number(field), 'shortdate') || '');
    case 'CALF_grp':
      // Vorda feeders count their groups as people do.
      return String((row.vorda_feeder ? row.CALF_grp_sort : row.filter_grp) ?? '');
    case 'CALF_sorvina':
      return field === undefined || field === null ? '' : `${Number(field)} %`;
    default:
      return typeof field === 'string' || typeof field === 'number' ? String(field) : '';
  }
}

export function injectCellText(): (row: CalfRow, column: string) => string {
  const converters = inject(Converters);
  return (row, column) => cellText(row, column, converters);
}
