/**
 * Which columns of the calf list a farm can fill, and the pages in which they stand until the user has
 * made his own.
 */
import type { CalfColumn } from './calf-columns';

/** Only farms with a scale weigh calves. */
export const scaleColumns: ReadonlySet<string> = new Set<CalfColumn>([
  'CALF_weight',
  'CALF_weight_start',
  'CALF_weight_dwg',
  'CALF_amount_offset_weight_current',
]);

/** What a feeder has to be fitted with. */
export const equipmentColumns: ReadonlyMap<string, string> = new Map<CalfColumn, string>([
  ['add_so_r_sum', 'EQUIPMENT_Additive1'],
  ['add_so_l_sum', 'EQUIPMENT_Additive2'],
  ['add_li_r_sum', 'EQUIPMENT_Additive3'],
  ['add_li_l_sum', 'EQUIPMENT_Additive4'],
  ['milk_sum', 'EQUIPMENT_Milk'],
]);

export const defaultPages: readonly (readonly CalfColumn[])[] = [
  [
    'CALF_number',
    'CALF_age',
    'CALF_lom',
    'KRV_number',
    'CALF_pen',
    'next_right',
    'last_visit',
    'width_consumed',
    'width_consumed_yesterday',
    'CALF_day_speed',
    'speeds_alarm',
    'brk',
    'alarm_days_length',
  ],
  [
    'CALF_number',
    'CALF_age',
    'CALF_lom',
    'KRV_number',
    'CALF_grp',
    'bottle_sum',
    'mat_sum',
    'milk_sum',
    'CALF_weight',
    'CALF_weight_dwg',
  ],
  ['CALF_number', 'history'],
];

/** What can be changed, and what one has to know for that. */
export const editPage: readonly CalfColumn[] = [
  'CALF_number',
  'KRV_number',
  'CALF_lom',
  'CALF_pen',
  'CALF_age',
  'CALF_birth',
  'next_right',
  'CALF_grp',
];
