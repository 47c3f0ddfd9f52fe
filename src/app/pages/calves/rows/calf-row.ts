/**
 * One row of the calf list: a copy of the calf's record with what the list sorts by, filters by and
 * shows. The names of its fields stand in the columns (columns/calf-columns.ts) and in the filters
 * that the farm server keeps.
 */
import type { DeviceState } from '../../../core/store/device-records';
import type { Calf, CalfAlarm } from '../../../core/store/records';
import { intOf, isSet } from '../../../core/values';
import { createDayFilter } from '../../../widgets/filters/match-filter';
import { daysSinceTold, movedBy } from './days-told';
import { searchedTag, type FarmView } from './farm-view';
import { timesOf, type RowTimes } from './row-times';

/** A calf whose amount is less is no longer fed. */
const leastAmount = 300;

interface RowKeys {
  CALF_iso: string;
  CALF_number_sort?: number;
  CALF_birth_normalized?: number;
  /** As on screen, where groups are counted from 1. */
  filter_grp?: number;
  /** Number and ear tag. */
  search: string;
  lom_search: string;
  feeder_state: DeviceState | undefined;
  /** Of the feeder's controller. */
  api_version?: number | string;
  packet_version?: number;
  is_alert_calf: boolean;
  /** Milk that waits for the calf, in ml; absent when there is none. */
  credit_sorting?: number;
  has_right: boolean;
}

interface RowAmounts {
  /** The feeder has told nothing of today. */
  isOfPast: boolean;
  today_finish: boolean;
  yesterday_finish: boolean;
  /** Percent of the day's amount; absent when the calf is no longer fed. */
  width_consumed?: number;
  width_consumed_yesterday?: number;
  /** Percent of today's amount that the calf can no longer drink. */
  width_impossible_amount: number;
  /** In the farm's unit. */
  day_consumed?: number;
  day_amount?: number;
  prev_day_consumed?: number;
  prev_day_amount?: number;

  /** Absent where none is fed, so that no filter finds the calf. */
  width_consumed_concentrate?: number;
  width_consumed_yesterday_concentrate?: number;
  day_consumed_concentrate?: number;
  day_amount_concentrate?: number;
  prev_day_consumed_concentrate?: number;
  prev_day_amount_concentrate?: number;
}

interface RowAlarms {
  alert_amount_state?: number;
  /** Percent of the calf's usual speed. */
  speeds_alarm?: number;
  /** Ages within the last seven days at which the calf was on the alarm list. */
  alarm_days_length?: number;
  /** Visits that the calf broke off. */
  break?: number;
}

/** As shown: in the farm's unit. */
interface RowMeasures {
  filter_day_speed?: number;
  speed_yesterday?: number;
  filter_weight?: number;
  filter_weight_start?: number;
  filter_weight_dwg?: number;
  filter_amount_offset_weight?: number;
}

/** The whole stay, as the feeder counts it. */
export type CalfSum =
  'bottle_sum' | 'mat_sum' | 'matext_sum' | 'milk_sum' | `add_${'so' | 'li'}_${'l' | 'r'}_sum`;

/** The filters compare in the farm's unit. */
type RowSums = Partial<Record<CalfSum | `filter_${CalfSum}`, number>> & {
  sum_days_consuming?: number;
  sum_days_total?: number;
};

export type CalfRow = Calf & RowKeys & RowAmounts & RowAlarms & RowMeasures & RowSums & RowTimes;

/** Whether the list names the calf: it stands on a feeder now, and a Vorda feeder has numbered it. */
export function isListed({ feeder, vorda_feeder, CALF_number, list }: Calf): boolean {
  return intOf(list?.active) === 1 && Boolean(feeder || (vorda_feeder && CALF_number));
}

export function rowOf(CALF_iso: string, calf: Calf, farm: FarmView): CalfRow {
  const days = daysSinceTold(calf, farm);
  const known = movedBy(days, calf);
  const amounts = amountsOf(known, days > 0, farm);
  const isFinished = amounts.today_finish && amounts.yesterday_finish;
  const row = Object.assign({}, known, keysOf(CALF_iso, calf, farm), amounts);
  const more = Object.assign(row, alarmsOf(known, amounts), measuresOf(known, farm));
  return Object.assign(more, sumsOf(calf, farm), timesOf(calf, farm, isFinished));
}

function keysOf(CALF_iso: string, calf: Calf, farm: FarmView): RowKeys {
  const { CALF_number, CALF_grp, CALF_birth, CALF_lom, list } = calf;
  const group = intOf(CALF_grp);
  const birth = intOf(CALF_birth);
  const { api_version, packet_version } = farm.versionsOf(calf);
  const tag = searchedTag(CALF_lom, farm);
  return {
    CALF_iso,
    CALF_number_sort: intOf(CALF_number),
    CALF_birth_normalized: birth === undefined ? undefined : createDayFilter(birth),
    // Vorda feeders count their groups as people do.
    filter_grp: group === undefined || calf.vorda_feeder ? group : group + 1,
    search: `${CALF_number ?? ''} ${tag}`,
    lom_search: tag,
    feeder_state: farm.stateOf(calf),
    api_version,
    packet_version,
    is_alert_calf: isSet(list?.alarm),
    credit_sorting: list?.credit || undefined,
    has_right: intOf(calf.CALF_STATUS_HAS_RIGHT) === 1,
  };
}

/** 0 when one of them is unknown. */
const percent = (part?: number, whole?: number) =>
  part !== undefined && whole ? (part / whole) * 100 : 0;

function amountsOf(
  calf: Calf,
  isOfPast: boolean,
  { measures: { feed, milk } }: FarmView,
): RowAmounts {
  const { CALF_day_amount: amount, CALF_prev_day_amount: before } = calf;
  const today_finish = amount !== undefined && amount < leastAmount;
  const yesterday_finish = before !== undefined && before < leastAmount;
  const concentrate = feed.to(2);
  const {
    CALF_concentrate_day_consumed: eaten,
    CALF_concentrate_day_amount: allowed,
    CALF_concentrate_prev_day_consumed: eatenBefore,
    CALF_concentrate_prev_day_amount: allowedBefore,
  } = calf;
  const feedsToday = calf.CALF_concentrate_stomach_empty_time !== undefined;
  return {
    isOfPast,
    today_finish,
    yesterday_finish,
    width_consumed: today_finish || isOfPast ? undefined : percent(calf.CALF_day_consumed, amount),
    width_consumed_yesterday: yesterday_finish
      ? undefined
      : percent(calf.CALF_prev_day_consumed, before),
    width_impossible_amount: today_finish ? 0 : percent(calf.CALF_impossible_amount, amount),
    day_consumed: milk.shown(calf.CALF_day_consumed),
    day_amount: milk.shown(amount),
    prev_day_consumed: milk.shown(calf.CALF_prev_day_consumed),
    prev_day_amount: milk.shown(before),

    width_consumed_concentrate: allowed ? (feedsToday ? percent(eaten, allowed) : 0) : undefined,
    width_consumed_yesterday_concentrate: allowedBefore
      ? percent(eatenBefore, allowedBefore)
      : undefined,
    day_consumed_concentrate: concentrate.shown(eaten),
    day_amount_concentrate: concentrate.shown(allowed),
    prev_day_consumed_concentrate: concentrate.shown(eatenBefore),
    prev_day_amount_concentrate: concentrate.shown(allowedBefore),
  };
}

function alarmsOf(calf: Calf, { today_finish, yesterday_finish }: RowAmounts): RowAlarms {
  const { amount, speed, brk, alarm_days }: CalfAlarm = calf.alarm ?? {};
  const isFed = !today_finish && !yesterday_finish;
  const weekAgo = (intOf(calf.CALF_age) ?? NaN) - 7;
  return {
    alert_amount_state: amount?.state,
    speeds_alarm: speed?.value ?? undefined,
    alarm_days_length: isFed ? alarm_days?.filter((age) => age > weekAgo).length : undefined,
    break: isFed ? (brk?.value ?? undefined) : undefined,
  };
}

function measuresOf(calf: Calf, { measures }: FarmView): RowMeasures {
  const { milk, smallWeight, speed, weight } = measures;
  return {
    // A calf that has not drunk is no slow one.
    filter_day_speed: speed.shown(calf.CALF_day_speed || undefined),
    speed_yesterday: speed.shown(calf.CALF_prev_day_speed || undefined),
    filter_weight: weight.shown(calf.CALF_weight),
    filter_weight_start: weight.shown(calf.CALF_weight_start),
    filter_weight_dwg: smallWeight.shown(calf.CALF_weight_dwg),
    filter_amount_offset_weight: milk.to(0).shown(calf.CALF_amount_offset_weight_current),
  };
}

function sumsOf({ stats = {} }: Calf, { measures }: FarmView): RowSums {
  const { cons_amount, MAT_1, MAT_3, milk } = stats;
  const { ADDITIVE_1, ADDITIVE_2, ADDITIVE_3, ADDITIVE_4 } = stats;
  const [litres, kilograms] = [measures.milk.to(0), measures.feed.to(0)];
  const [solid, liquid] = [measures.smallWeight.to(0), measures.smallVolume.to(0)];
  return {
    sum_days_consuming: stats.days_consuming,
    sum_days_total: stats.days_total,
    bottle_sum: cons_amount,
    filter_bottle_sum: litres.shown(cons_amount),
    mat_sum: MAT_1,
    filter_mat_sum: kilograms.shown(MAT_1),
    matext_sum: MAT_3,
    filter_matext_sum: kilograms.shown(MAT_3),
    milk_sum: milk,
    filter_milk_sum: litres.shown(milk),
    add_so_r_sum: ADDITIVE_1,
    filter_add_so_r_sum: solid.shown(ADDITIVE_1),
    add_so_l_sum: ADDITIVE_2,
    filter_add_so_l_sum: solid.shown(ADDITIVE_2),
    add_li_r_sum: ADDITIVE_3,
    filter_add_li_r_sum: liquid.shown(ADDITIVE_3),
    add_li_l_sum: ADDITIVE_4,
    filter_add_li_l_sum: liquid.shown(ADDITIVE_4),
  };
}
