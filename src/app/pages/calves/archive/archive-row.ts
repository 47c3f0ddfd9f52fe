/** An archived calf as the table lists it, with its sums in the farm's units. */
import type { Measures } from '../../../core/format/measures';
import type { ArchiveCalf } from '../../../core/store/records';
import { intOf, numberOf, recordOf } from '../../../core/values';
import { createDayFilter } from '../../../widgets/filters/match-filter';
import { searchedTag, type FarmView } from '../rows/farm-view';

export interface ArchiveRow extends ArchiveCalf {
  /** Tells the row from others: feeders number their records on their own. */
  row_key: string;
  KRV_number?: number;
  /** Text that the search field looks through. */
  search: string;
  lom_search: string;
  time_attach_normalized: number;
  time_detach_normalized: number;
  feeding_group: number;
  /** With one decimal. */
  percentage_amount: string;
  days_on_alarmlist: number;

  // Whole numbers, in the farm's unit of volume …
  total_amount_consumed: number;
  milk_consumption_total: number;
  milk_consumption_first_month: number;
  // … and of weight.
  mat_consumption_total: number;
  mat_ext_consumption_total: number;
  mat_consumption_first_month: number;
  milk_solids_consumption_total: number;
  milk_solids_consumption_first_month: number;
  concentrate_sum: number;

  average_drinking_speed: number;
  start_weight: number;
  end_weight: number;
  /** In the small unit of weight. */
  average_growth: number;
}

export function archiveRow(
  calf: ArchiveCalf,
  farm: Pick<FarmView, 'displayLifeId' | 'measures'>,
): ArchiveRow {
  const { measures } = farm;
  const summary = recordOf(calf.summary);
  const number = (name: string) => numberOf(summary[name]) ?? 0;
  const shown = (measure: keyof Measures, name: string) =>
    measures[measure].shown(number(name)) ?? 0;
  const whole = (measure: 'milk' | 'feed', name: string) => Math.trunc(shown(measure, name));
  const [target, drunk] = [number('TotalAmount'), number('TotalAmountConsumed')];
  const { number: calfNumber = '', lom } = calf;
  const tag = searchedTag(lom, farm);
  return {
    ...calf,
    row_key: [calf.api, calf.vorda_api, calf.calf_archiv_filename].join(),
    KRV_number: intOf(summary['FeederNumber']),
    search: `${calfNumber}${tag}`,
    lom_search: tag,
    time_attach_normalized: createDayFilter(intOf(calf.time_attach)),
    time_detach_normalized: createDayFilter(intOf(calf.time_detach)),
    feeding_group: number('FeedingGroup'),
    percentage_amount: (target && drunk ? (100 / target) * drunk : 0).toFixed(1),
    days_on_alarmlist: number('DaysOnAlarmList'),
    total_amount_consumed: whole('milk', 'TotalAmountConsumed'),
    milk_consumption_total: whole('milk', 'MilkConsumptionTotal'),
    milk_consumption_first_month: whole('milk', 'MilkConsumptionFirstMonth'),
    mat_consumption_total: whole('feed', 'MATConsumptionTotal'),
    mat_ext_consumption_total: whole('feed', 'MATExternConsumptionTotal'),
    mat_consumption_first_month: whole('feed', 'MATConsumptionFirstMonth'),
    milk_solids_consumption_total: whole('feed', 'MilkSolidsConsumptionTotal'),
    milk_solids_consumption_first_month: whole('feed', 'MilkSolidsConsumptionFirstMonth'),
    concentrate_sum: whole('feed', 'TotalConcentrateConsumedAmount'),
    average_drinking_speed: shown('speed', 'AverageDrinkingSpeed'),
    start_weight: shown('weight', 'StartWeight'),
    end_weight: shown('weight', 'EndWeight'),
    average_growth: shown('smallWeight', 'AverageGrowth'),
  };
}
