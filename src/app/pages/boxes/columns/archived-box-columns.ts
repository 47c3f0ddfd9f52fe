/** Every column that the archive of boxes can show. Its rows hold their amounts in the farm's units. */
import {
  faBucket,
  faBullseye,
  faCakeCandles,
  faCalendarCheck,
  faCalendarXmark,
  faChartLine,
  faChartSimple,
  faCow,
  faFaucet,
  faFillDrip,
  faHashtag,
  faPercent,
  faTag,
} from '@fortawesome/free-solid-svg-icons';
import { pageIcons } from '../../../shell/frame/page-icons';
import type { Converters } from '../../../core/format/converters';
import type { ListColumn } from '../../../widgets/table-header/columns';

type MilkSum = 'milk_is_sum' | 'milk_consumed_sum' | 'milk_target_sum' | 'milk_avg';
type Time = 'birth' | 'time_activate' | 'time_deactivate';

/** Without figures of its run a box has no sums. */
export interface ArchivedBoxRow extends Partial<Record<MilkSum | Time, number>> {
  taxi_id: string;
  /** Name of the taxi, or its id while it has none. */
  taxi: string;
  /** Its place among the names of all taxis. */
  taxi_order?: number;
  taxi_identifier: string;
  box_number?: number;
  /** As 15 digits. */
  life_ids: readonly string[];
  /** The first of them, by which the list is sorted. */
  earmarks?: number;
  number?: number;
  buckets?: number;
  curve?: number;
  target_perc?: number;
  life_id_search: string;
  birth_normalized?: number;
  time_activate_normalized?: number;
  time_deactivate_normalized?: number;
}

type Write = (row: ArchivedBoxRow, converters: Converters) => unknown;

const milk =
  (field: MilkSum): Write =>
  (row, { measures }) =>
    measures.milk.inColumn(row[field]);

const date =
  (field: Time): Write =>
  (row, converters) =>
    row[field] ? converters.calcDateTime(row[field], 'shortdate') : '';

const columns = [
  {
    name: 'taxi_id',
    sort: 'taxi_order',
    label: 'Pelvano',
    icon: pageIcons.pvn,
    width: 100,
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
    width: 100,
    always_visible: true,
    filter_order: 3,
  },
  {
    name: 'life_ids',
    sort: 'earmarks',
    label: 'earmarkers',
    icon: faTag,
    width: 180,
    figures: 0,
    filter_order: 5,
    filter_type: 'ear_tag',
    filter_key: 'life_id_search',
    write: ({ life_ids }) => life_ids.join(' '),
  },
  {
    name: 'birth',
    label: 'birth',
    icon: faCakeCandles,
    width: 120,
    filter_order: 7,
    filter_type: 'date',
    filter_key: 'birth_normalized',
    write: date('birth'),
  },
  { name: 'number', label: 'count', icon: faCow, width: 100, filter_order: 9 },
  { name: 'buckets', label: 'buckets', icon: faBucket, width: 100, filter_order: 11 },
  { name: 'curve', label: 'curve', icon: faChartLine, width: 100, filter_order: 13 },
  {
    name: 'milk_is_sum',
    label: 'sum_amount',
    icon: faFaucet,
    width: 100,
    filter_order: 15,
    write: milk('milk_is_sum'),
  },
  {
    name: 'milk_consumed_sum',
    label: 'sum_consumed',
    icon: faFillDrip,
    width: 100,
    filter_order: 17,
    write: milk('milk_consumed_sum'),
  },
  {
    name: 'milk_target_sum',
    label: 'sum_target_amount',
    icon: faBullseye,
    width: 100,
    filter_order: 19,
    write: milk('milk_target_sum'),
  },
  {
    name: 'target_perc',
    label: 'perc_amount_soll',
    icon: faPercent,
    width: 100,
    filter_order: 21,
  },
  {
    name: 'milk_avg',
    label: 'avg_milk_day',
    icon: faChartSimple,
    width: 100,
    filter_order: 23,
    write: milk('milk_avg'),
  },
  {
    name: 'time_activate',
    label: 'adding_date',
    icon: faCalendarCheck,
    width: 120,
    filter_order: 25,
    filter_type: 'date',
    filter_key: 'time_activate_normalized',
    write: date('time_activate'),
  },
  {
    name: 'time_deactivate',
    label: 'removing_date',
    icon: faCalendarXmark,
    width: 120,
    filter_order: 27,
    filter_type: 'date',
    filter_key: 'time_deactivate_normalized',
    write: date('time_deactivate'),
  },
] as const satisfies readonly ListColumn<ArchivedBoxRow>[];

export type ArchivedBoxColumn = (typeof columns)[number]['name'];

/** Sorting and filtering read the field of the column's name where no other is given. */
export const archivedBoxColumns: ReadonlyMap<string, ListColumn<ArchivedBoxRow>> = new Map(
  columns.map((column) => {
    const { name } = column;
    return [
      name,
      { sort: name, align: 'center', filter_type: 'number', filter_key: name, ...column },
    ];
  }),
);
