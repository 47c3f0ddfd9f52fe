/** Every column that the archive of calves can show. The keys name fields of a row (archive-row.ts). */
import {
  faBucket,
  faCalendarCheck,
  faCalendarXmark,
  faChartLine,
  faCow,
  faFaucet,
  faFillDrip,
  faGaugeHigh,
  faGlassWater,
  faJar,
  faJarWheat,
  faMortarPestle,
  faPeopleGroup,
  faPercent,
  faScaleBalanced,
  faSuitcaseMedical,
  faTag,
  faWeightHanging,
  faWeightScale,
  faWheatAwn,
} from '@fortawesome/free-solid-svg-icons';
import type { LabelKey } from '../../../core/format/label-keys';
import { pageIcons } from '../../../shell/frame/page-icons';
import type { Measures } from '../../../core/format/measures';
import type { ColumnType, FieldOf, ListColumn } from '../../../widgets/table-header/columns';
import type { ArchiveRow } from './archive-row';

type Column = readonly [
  name: string,
  label: LabelKey,
  icon: ListColumn<ArchiveRow>['icon'],
  width: number,
  /** Place among the fields of the filter bar. */
  order: number,
  /** Field by which it sorts and, where no other is given, filters. */
  key: FieldOf<ArchiveRow>,
  filter?: FieldOf<ArchiveRow>,
];

// prettier-ignore
const columns: readonly Column[] = [
  ['CALF_number', 'calfnr', faCow, 100, 1, 'number'],
  ['feeder', 'KRV_number', pageIcons.feeder, 100, 3, 'KRV_number'],
  ['CALF_lom', 'earmarkers', faTag, 140, 4, 'lom', 'lom_search'],
  ['time_attach', 'adding_date', faCalendarCheck, 120, 5, 'time_attach', 'time_attach_normalized'],
  ['time_detach', 'removing_date', faCalendarXmark, 120, 6, 'time_detach', 'time_detach_normalized'],
  ['FeedingGroup', 'feeding_group', faPeopleGroup, 60, 7, 'feeding_group'],
  ['percentage_amount', 'prozentualer_abruf', faPercent, 90, 9, 'percentage_amount'],
  ['sum_mat_3', 'mat_extern_sum', faScaleBalanced, 90, 17, 'mat_ext_consumption_total'],
  ['MATConsumptionTotal', 'SUM_mat1', faBucket, 80, 19, 'mat_consumption_total'],
  ['MATConsumptionFirstMonth', 'SUM_mat1_month', faMortarPestle, 80, 21, 'mat_consumption_first_month'],
  ['MilkSolidsConsumptionTotal', 'SUM_milk_solids', faJarWheat, 80, 23, 'milk_solids_consumption_total'],
  ['MilkSolidsConsumptionFirstMonth', 'SUM_milk_solids_month', faJar, 80, 25, 'milk_solids_consumption_first_month'],
  ['MilkConsumptionTotal', 'SUM_milk', faFaucet, 80, 29, 'milk_consumption_total'],
  ['TotalAmountConsumed', 'total_amount_consumed', faFillDrip, 80, 31, 'total_amount_consumed'],
  ['DaysOnAlarmList', 'NAV_HELP_alarm_days', faSuitcaseMedical, 80, 33, 'days_on_alarmlist'],
  ['AverageDrinkingSpeed', 'NAV_HELP_status_amount_speed_ltr', faGaugeHigh, 80, 35, 'average_drinking_speed'],
  ['StartWeight', 'start_weight', faWeightHanging, 80, 37, 'start_weight'],
  ['AverageGrowth', 'daily_increase', faChartLine, 80, 39, 'average_growth'],
  ['EndWeight', 'last_weighing', faWeightScale, 80, 41, 'end_weight'],
  ['concentrate_sum', 'sum_concentrate_consum', faWheatAwn, 80, 43, 'concentrate_sum'],
  ['milk_consumption_first_month', 'SUM_milk_month', faGlassWater, 80, 45, 'milk_consumption_first_month'],
];

const measured: Partial<Record<FieldOf<ArchiveRow>, keyof Measures>> = {
  total_amount_consumed: 'milk',
  milk_consumption_total: 'milk',
  milk_consumption_first_month: 'milk',
  mat_consumption_total: 'feed',
  mat_ext_consumption_total: 'feed',
  mat_consumption_first_month: 'feed',
  milk_solids_consumption_total: 'feed',
  milk_solids_consumption_first_month: 'feed',
  concentrate_sum: 'feed',
  start_weight: 'weight',
  end_weight: 'weight',
  average_growth: 'smallWeight',
  average_drinking_speed: 'speed',
};

function writerOf(field: FieldOf<ArchiveRow>): ListColumn<ArchiveRow>['write'] {
  const name = measured[field];
  if (name) {
    // The sums of a whole life come without decimals.
    const isSum = name === 'milk' || name === 'feed';
    return (row, { measures: { [name]: measure } }) =>
      (isSum ? measure.to(0) : measure).inColumn(Number(row[field]));
  }
  if (field === 'time_attach' || field === 'time_detach') {
    return (row, converters) => converters.calcDateTime(Number(row[field]), 'shortdate');
  }
  if (field === 'percentage_amount') {
    return (row, converters) => `${converters.writeDecimals(row.percentage_amount)} %`;
  }
  return (row) => row[field];
}

function filterTypeOf(key: FieldOf<ArchiveRow>): ColumnType {
  if (key === 'lom_search') return 'ear_tag';
  return key.endsWith('_normalized') ? 'date' : 'number';
}

export const archiveColumns: ReadonlyMap<string, ListColumn<ArchiveRow>> = new Map(
  columns.map(([name, label, icon, width, filter_order, sort, filter_key = sort]) => [
    name,
    {
      name,
      label,
      icon,
      width,
      sort,
      filter_order,
      filter_key,
      align: 'center',
      breaks: name === 'CALF_lom' ? 'between_words' : undefined,
      always_visible: name === 'CALF_number',
      filter_type: filterTypeOf(filter_key),
      write: writerOf(sort),
    },
  ]),
);

export const archivePages: readonly (readonly string[])[] = [
  [
    'CALF_number',
    'CALF_lom',
    'feeder',
    'time_attach',
    'time_detach',
    'FeedingGroup',
    'MATConsumptionTotal',
    'MATConsumptionFirstMonth',
    'MilkSolidsConsumptionTotal',
    'MilkSolidsConsumptionFirstMonth',
  ],
  [
    'CALF_number',
    'CALF_lom',
    'feeder',
    'MilkConsumptionTotal',
    'TotalAmountConsumed',
    'DaysOnAlarmList',
    'AverageDrinkingSpeed',
    'StartWeight',
    'AverageGrowth',
    'EndWeight',
  ],
];
