/** Every column that the calf list can show, and what its cells say. */
import {
  faArrowUp,
  faBackwardStep,
  faBottleDroplet,
  faBucket,
  faCakeCandles,
  faCalendarCheck,
  faCalendarDay,
  faCalendarDays,
  faChartLine,
  faCow,
  faDoorOpen,
  faEyeDropper,
  faFaucet,
  faFillDrip,
  faFlag,
  faGauge,
  faGaugeHigh,
  faGaugeSimple,
  faGlassWater,
  faHand,
  faMortarPestle,
  faPeopleGroup,
  faPercent,
  faPlateWheat,
  faPrescriptionBottle,
  faScaleBalanced,
  faScaleUnbalanced,
  faSeedling,
  faSpoon,
  faSuitcaseMedical,
  faTag,
  faTimeline,
  faWeightHanging,
  faWeightScale,
  faWheatAwn,
} from '@fortawesome/free-solid-svg-icons';
import { pageIcons } from '../../../shell/frame/page-icons';
import type { Converters } from '../../../core/format/converters';
import type { Measures } from '../../../core/format/measures';
import type { FieldOf, ListColumn } from '../../../widgets/table-header/columns';
import { barOf } from '../rows/amount-bars';
import type { CalfRow, CalfSum } from '../rows/calf-row';
import { boxOf } from '../rows/cell-boxes';

/**
 * Turns a row into the text of one cell. The converters come with each call, so the catalogue
 * below can be a plain constant that needs no service when it is built.
 */
type Write = (row: CalfRow, converters: Converters) => string;

/**
 * Makes the writer for a cell whose text comes from boxOf, which is asked with the given name. No
 * box, or a box without text, gives an empty cell. The name is a plain string here, so a misspelt
 * one would pass the type check of this function.
 */
const inBox =
  (name: string): Write =>
  (row, converters) =>
    boxOf(row, name, converters)?.text ?? '';

/**
 * Makes the writer for a cell with a bar: what was consumed stands before the amount, so 4 of 6
 * reads "4 / 6".
 */
const overBar =
  (name: string): Write =>
  (row, converters) => {
    // barOf can also give something other than an object. Such a row gets an empty text, as there
    // are no two values to write.
    const bar = barOf(row, name, converters);
    return typeof bar === 'object' ? `${bar.consumed} / ${bar.amount}` : '';
  };

/** A calf that has not drunk has no speed. */
const speed =
  (field: 'filter_day_speed' | 'speed_yesterday'): Write =>
  (row, { measures }) =>
    row[field] ? measures.speed.inColumn(row[field]) : row.isOfPast ? '–' : '';

/**
 * Checks one field and writes another: for milk_sum the row's milk_sum decides whether there is a
 * value, while the text is made from filter_milk_sum. Both have to be filled together. Zero and
 * undefined alike become a dash.
 */
const sum =
  (field: CalfSum, measure: keyof Measures): Write =>
  (row, { measures }) =>
    row[field] ? measures[measure].to(0).inColumn(row[`filter_${field}`]) : '–';

/**
 * The || turns 0 as well as undefined into a dash, while 3 is written as "3".
 */
const days =
  (field: 'sum_days_consuming' | 'sum_days_total'): Write =>
  (row) =>
    String(row[field] || '–');

/**
 * An entry states only what differs from the defaults that are added where calfColumns is built.
 * KRV_number, for instance, gives no sort and no filter_key and so gets its own name for both. An
 * entry without filter_order, such as history, gets no filter defaults. "as const satisfies"
 * checks each entry against ListColumn and still keeps the names as literals, from which
 * CalfColumn is derived.
 */
const columns = [
  {
    name: 'CALF_number',
    sort: 'CALF_number_sort',
    label: 'calfnr',
    icon: faCow,
    width: 80,
    always_visible: true,
    filter_order: 1,
    filter_key: 'CALF_number_sort',
  },
  {
    name: 'KRV_number',
    label: 'KRV_number',
    icon: pageIcons.feeder,
    width: 80,
    filter_order: 3,
  },
  {
    name: 'CALF_age',
    label: 'NAV_HELP_age_days',
    icon: faCalendarDays,
    width: 65,
    filter_order: 5,
  },
  {
    name: 'CALF_birth',
    label: 'birth',
    icon: faCakeCandles,
    width: 110,
    filter_order: 6,
    filter_type: 'date',
    filter_key: 'CALF_birth_normalized',
    // The text and the sorting use CALF_birth itself, whereas the date filter reads
    // CALF_birth_normalized.
    write: ({ CALF_birth }, converters) => converters.calcDateTime(Number(CALF_birth), 'shortdate'),
  },
  {
    name: 'CALF_lom',
    label: 'lom',
    icon: faTag,
    width: 140,
    breaks: 'between_words',
    filter_order: 7,
    filter_type: 'ear_tag',
    filter_key: 'lom_search',
  },
  { name: 'CALF_pen', label: 'NAV_HELP_pen', icon: faDoorOpen, width: 80, filter_order: 9 },
  {
    name: 'alarm_days_length',
    label: 'NAV_HELP_alarm_days',
    icon: faSuitcaseMedical,
    width: 100,
    filter_order: 11,
    write: inBox('alarm_days_length'),
  },
  {
    name: 'brk',
    label: 'NAV_HELP_count_abort',
    icon: faHand,
    width: 100,
    needs: 50,
    filter_order: 13,
    write: inBox('brk'),
  },
  {
    name: 'CALF_grp',
    sort: 'filter_grp',
    label: 'feeding_group',
    icon: faPeopleGroup,
    width: 60,
    filter_order: 15,
    filter_key: 'filter_grp',
    // Text, sorting and filter all read filter_grp here, so the user filters by what the cell
    // shows.
    write: ({ filter_grp }) => filter_grp,
  },
  {
    name: 'last_visit',
    sort: 'last_visit_timestamp',
    label: 'NAV_HELP_last_visit',
    icon: faBackwardStep,
    width: 90,
    figures: 7,
    filter_order: 17,
    filter_type: 'time',
    filter_key: 'last_visit_normalized_day',
    write: inBox('last_visit'),
  },
  {
    name: 'width_consumed',
    label: 'NAV_HELP_daily_quantities',
    icon: faGlassWater,
    width: 110,
    figures: 0,
    filter_order: 19,
    filter_key: 'day_consumed',
    write: overBar('width_consumed'),
  },
  {
    name: 'width_consumed_yesterday',
    label: 'NAV_HELP_dq_yesterday',
    icon: faCalendarDay,
    width: 110,
    figures: 0,
    filter_order: 21,
    filter_key: 'prev_day_consumed',
    write: overBar('width_consumed_yesterday'),
  },
  {
    name: 'CALF_priority',
    label: 'CALF_priority',
    icon: faArrowUp,
    width: 70,
    figures: 0,
    filter_order: 23,
  },
  {
    name: 'next_right',
    label: 'NAV_HELP_credit',
    icon: faBottleDroplet,
    width: 110,
    figures: 7,
    filter_order: 25,
    filter_type: 'time',
    filter_key: 'next_right_normalized_day',
    write: inBox('next_right'),
  },
  {
    name: 'speeds_alarm',
    label: 'NAV_HELP_status_amount_speed_perc',
    icon: faPercent,
    width: 110,
    filter_order: 27,
    write: inBox('speeds_alarm'),
  },
  {
    name: 'CALF_day_speed',
    label: 'CALF_speed_today',
    icon: faGaugeHigh,
    width: 120,
    filter_order: 29,
    filter_key: 'filter_day_speed',
    write: speed('filter_day_speed'),
  },
  {
    name: 'speed_yesterday',
    label: 'CALF_speed_yesterday',
    icon: faGaugeSimple,
    width: 120,
    filter_order: 31,
    write: speed('speed_yesterday'),
  },
  {
    name: 'add_li_l_sum',
    label: 'add_liquid_l_total',
    icon: faEyeDropper,
    width: 80,
    filter_order: 33,
    filter_key: 'filter_add_li_l_sum',
    write: sum('add_li_l_sum', 'smallVolume'),
  },
  {
    name: 'add_li_r_sum',
    label: 'add_liquid_r_total',
    icon: faPrescriptionBottle,
    width: 80,
    filter_order: 35,
    filter_key: 'filter_add_li_r_sum',
    write: sum('add_li_r_sum', 'smallVolume'),
  },
  {
    name: 'add_so_l_sum',
    label: 'add_solid_l_total',
    icon: faSpoon,
    width: 80,
    filter_order: 37,
    filter_key: 'filter_add_so_l_sum',
    write: sum('add_so_l_sum', 'smallWeight'),
  },
  {
    name: 'add_so_r_sum',
    label: 'add_solid_r_total',
    icon: faMortarPestle,
    width: 80,
    filter_order: 39,
    filter_key: 'filter_add_so_r_sum',
    write: sum('add_so_r_sum', 'smallWeight'),
  },
  {
    name: 'bottle_sum',
    label: 'SUM_consum',
    icon: faFillDrip,
    width: 80,
    filter_order: 41,
    filter_key: 'filter_bottle_sum',
    write: sum('bottle_sum', 'volume'),
  },
  {
    name: 'sum_days_consuming',
    label: 'SUM_days_consuming',
    icon: faCalendarCheck,
    width: 80,
    filter_order: 43,
    write: days('sum_days_consuming'),
  },
  {
    name: 'sum_days_total',
    label: 'SUM_days_total',
    icon: faFlag,
    width: 80,
    filter_order: 45,
    write: days('sum_days_total'),
  },
  {
    name: 'mat_sum',
    label: 'SUM_mat1',
    icon: faBucket,
    width: 80,
    filter_order: 47,
    filter_key: 'filter_mat_sum',
    write: sum('mat_sum', 'weight'),
  },
  {
    name: 'matext_sum',
    label: 'mat_extern_sum',
    icon: faScaleBalanced,
    width: 80,
    filter_order: 49,
    filter_key: 'filter_matext_sum',
    write: sum('matext_sum', 'weight'),
  },
  {
    name: 'milk_sum',
    label: 'SUM_milk',
    icon: faFaucet,
    width: 80,
    filter_order: 51,
    filter_key: 'filter_milk_sum',
    write: sum('milk_sum', 'volume'),
  },
  {
    name: 'CALF_amount_offset_weight_current',
    label: 'current_wean_weight',
    icon: faScaleUnbalanced,
    width: 80,
    filter_order: 53,
    filter_key: 'filter_amount_offset_weight',
    // Written with the milk measure, unlike the weights of the calf below, which use weight and
    // smallWeight.
    write: ({ filter_amount_offset_weight: amount }, { measures }) =>
      measures.milk.to(0).inColumn(amount),
  },
  {
    name: 'CALF_weight',
    label: 'calf_weight',
    icon: faWeightScale,
    width: 80,
    filter_order: 55,
    filter_key: 'filter_weight',
    // Text and filter share filter_weight. Sorting has no field of its own here and falls back to
    // CALF_weight, the name of the column.
    write: ({ filter_weight }, { measures }) => measures.weight.inColumn(filter_weight),
  },
  {
    name: 'CALF_weight_start',
    label: 'start_weight',
    icon: faWeightHanging,
    width: 80,
    filter_order: 57,
    filter_key: 'filter_weight_start',
    write: ({ filter_weight_start }, { measures }) => measures.weight.inColumn(filter_weight_start),
  },
  {
    name: 'CALF_weight_dwg',
    label: 'calf_dwg',
    icon: faChartLine,
    width: 80,
    filter_order: 59,
    filter_key: 'filter_weight_dwg',
    // Uses smallWeight, where the two columns above use weight.
    write: ({ filter_weight_dwg }, { measures }) =>
      measures.smallWeight.inColumn(filter_weight_dwg),
  },
  {
    name: 'CALF_sorvina',
    label: 'current_sorvina',
    icon: faGauge,
    width: 80,
    filter_order: 61,
    // Only undefined leaves the cell empty. Zero is a value of its own and is written as "0 %".
    write: ({ CALF_sorvina: percent }) => (percent === undefined ? '' : `${percent} %`),
  },
  {
    name: 'next_right_concentrate',
    label: 'NAV_HELP_concentrate_credit',
    icon: faWheatAwn,
    width: 80,
    figures: 7,
    filter_order: 63,
    filter_type: 'time',
    filter_key: 'next_right_concentrate_normalized_day',
    write: inBox('next_right_concentrate'),
  },
  {
    name: 'width_consumed_concentrate',
    label: 'NAV_HELP_concentrate_today',
    icon: faPlateWheat,
    width: 110,
    figures: 0,
    filter_order: 65,
    filter_unit: '%',
    write: overBar('width_consumed_concentrate'),
  },
  {
    name: 'width_consumed_yesterday_concentrate',
    label: 'NAV_HELP_concentrate_yesterday',
    icon: faSeedling,
    width: 110,
    figures: 0,
    filter_order: 67,
    filter_unit: '%',
    write: overBar('width_consumed_yesterday_concentrate'),
  },
  { name: 'history', label: 'NAV_HELP_details_behaviour', icon: faTimeline, width: 'MAX' },
] as const satisfies readonly ListColumn<CalfRow>[];

/**
 * Derived from the array, so a new column joins this type by itself. fieldOf then makes the
 * compiler check that its name is a field of CalfRow; a column named otherwise needs an exception
 * there, as brk has with break.
 */
export type CalfColumn = (typeof columns)[number]['name'];

/** Sorting and filtering read the field of the column's name where no other is given. */
const fieldOf = (name: CalfColumn): FieldOf<CalfRow> => (name === 'brk' ? 'break' : name);

/**
 * Keyed by plain strings, so a name that is not in the catalogue can be looked up and gives
 * undefined. The map keeps the order of the array, and names have to be unique, as a later entry
 * would replace an earlier one.
 */
export const calfColumns: ReadonlyMap<string, ListColumn<CalfRow>> = new Map(
  columns.map((column) => {
    // For most columns this is the name itself; for brk it is break.
    const field = fieldOf(column.name);
    // Takes the filter for one of numbers. Columns with dates, times or ear tags name their own
    // filter_type, as last_visit does with "time".
    const filter = { filter_type: 'number', filter_key: field } as const;
    // Asks whether the key is present, not for its value, and so also narrows the type of the
    // entry.
    const isFilter = 'filter_order' in column;
    // The order of the spreads is the rule: defaults first, the column's own entries last, so
    // these win. For CALF_number both sort and filter_key begin as CALF_number and end as
    // CALF_number_sort, while filter_type stays "number". For history isFilter is false, and
    // spreading false adds nothing.
    return [column.name, { sort: field, align: 'center', ...(isFilter && filter), ...column }];
  }),
);
