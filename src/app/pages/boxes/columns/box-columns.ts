/** Every column that the box list can show, and what its cells say. */
import {
  faBucket,
  faBullseye,
  faCakeCandles,
  faCalendarDays,
  faChartLine,
  faChartSimple,
  faClock,
  faClockRotateLeft,
  faCow,
  faFaucet,
  faFillDrip,
  faGlassWater,
  faHashtag,
  faPercent,
  faRepeat,
  faTag,
  faTemperatureArrowDown,
  faTemperatureArrowUp,
  faTemperatureHalf,
  faThermometer,
} from '@fortawesome/free-solid-svg-icons';
import { pageIcons } from '../../../shell/frame/page-icons';
import type { Converters } from '../../../core/format/converters';
import type { ListColumn } from '../../../widgets/table-header/columns';
import type { BoxRow, MilkSum, Temperature } from '../rows/box-row';

type Write = (row: BoxRow, converters: Converters) => string;

/** What was never measured or dosed is 0. */
const temperature =
  (field: Temperature): Write =>
  (row, { measures }) =>
    row.box[field] ? measures.temperature.inColumn(row[field]) : '';

const milk =
  (field: MilkSum): Write =>
  (row, { measures }) =>
    row.box[field] ? measures.milk.inColumn(row[field]) : '';

const drunk =
  (field: 'amount_consumed' | 'amount_consumed_yesterday'): Write =>
  (row, { measures }) =>
    measures.milk.inColumn(row[field]);

const columns = [
  {
    name: 'taxi_id',
    sort: 'taxi_order',
    label: 'Pelvano',
    icon: pageIcons.pvn,
    width: 120,
    always_visible: true,
    breaks: 'anywhere',
    filter_order: 1,
    filter_type: 'string',
    filter_key: 'taxi_identifier',
    write: ({ taxi }) => taxi,
  },
  {
    name: 'box_number',
    label: 'box',
    icon: faHashtag,
    width: 80,
    always_visible: true,
    filter_order: 3,
  },
  {
    name: 'earmarks',
    label: 'earmarkers',
    icon: faTag,
    width: 180,
    filter_order: 5,
    figures: 0,
    filter_type: 'ear_tag',
    filter_key: 'life_id_filter',
  },
  { name: 'age', label: 'age', icon: faCalendarDays, width: 80, filter_order: 7 },
  {
    name: 'birth',
    label: 'birth',
    icon: faCakeCandles,
    width: 110,
    filter_order: 8,
    filter_type: 'date',
    filter_key: 'birth_normalized',
    write: ({ birth }, converters) => (birth ? converters.calcDateTime(birth, 'shortdate') : ''),
  },
  { name: 'number', label: 'count', icon: faCow, width: 80, filter_order: 9 },
  { name: 'buckets', label: 'buckets', icon: faBucket, width: 80, filter_order: 11 },
  { name: 'curve', label: 'curve', icon: faChartLine, width: 80, filter_order: 13 },
  {
    name: 'amount_consumed',
    label: 'dosing_today',
    icon: faGlassWater,
    width: 110,
    figures: 0,
    filter_order: 15,
    write: drunk('amount_consumed'),
  },
  {
    name: 'amount_consumed_yesterday',
    label: 'dosing_yesterday',
    icon: faClockRotateLeft,
    width: 110,
    figures: 0,
    filter_order: 17,
    write: drunk('amount_consumed_yesterday'),
  },
  {
    name: 'last_action',
    label: 'timestamp_last_dosing',
    icon: faClock,
    width: 140,
    filter_order: 19,
    filter_type: 'date',
    filter_key: 'last_action_normalized',
    write: ({ last_action, is_recent }, converters) =>
      last_action ? converters.calcDateTime(last_action, is_recent ? 'time' : 'shortdate') : '',
  },
  {
    name: 'last_action_temp',
    label: 'temperature_last_dosing',
    icon: faThermometer,
    width: 70,
    filter_order: 21,
    write: temperature('last_action_temp'),
  },
  {
    name: 'milk_target_sum',
    label: 'sum_target_amount',
    icon: faBullseye,
    width: 100,
    filter_order: 23,
    write: milk('milk_target_sum'),
  },
  {
    name: 'milk_consumed_sum',
    label: 'sum_consumed',
    icon: faFillDrip,
    width: 100,
    filter_order: 25,
    write: milk('milk_consumed_sum'),
  },
  {
    name: 'milk_avg',
    label: 'avg_milk_day',
    icon: faChartSimple,
    width: 100,
    filter_order: 27,
    write: milk('milk_avg'),
  },
  {
    name: 'temperature_avg',
    label: 'avg_temp_no_colon',
    icon: faTemperatureHalf,
    width: 100,
    filter_order: 29,
    write: temperature('temperature_avg'),
  },
  {
    name: 'target_perc',
    label: 'perc_amount_soll',
    icon: faPercent,
    width: 100,
    filter_order: 31,
    write: ({ target_perc: percent }, converters) =>
      percent ? `${Math.floor(percent)} ${converters.getLabel('percent')}` : '',
  },
  {
    name: 'milk_is_sum',
    label: 'sum_amount',
    icon: faFaucet,
    width: 100,
    filter_order: 33,
    write: milk('milk_is_sum'),
  },
  {
    name: 'temperature_min',
    label: 'minimum_temperature',
    icon: faTemperatureArrowDown,
    width: 100,
    filter_order: 35,
    write: temperature('temperature_min'),
  },
  {
    name: 'temperature_max',
    label: 'maximum_temperature',
    icon: faTemperatureArrowUp,
    width: 100,
    filter_order: 37,
    write: temperature('temperature_max'),
  },
  {
    name: 'number_of_dosings',
    label: 'chart_all_data',
    icon: faRepeat,
    width: 100,
    filter_order: 39,
    write: ({ number_of_dosings: count }) => (count ? String(Math.floor(count)) : ''),
  },
] as const satisfies readonly ListColumn<BoxRow>[];

export type BoxColumn = (typeof columns)[number]['name'];

/** Sorting and filtering read the field of the column's name where no other is given. */
export const boxColumns: ReadonlyMap<string, ListColumn<BoxRow>> = new Map(
  columns.map((column) => {
    const { name } = column;
    return [
      name,
      { sort: name, align: 'center', filter_type: 'number', filter_key: name, ...column },
    ];
  }),
);
