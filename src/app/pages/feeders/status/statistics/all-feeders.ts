/** What all feeders of a farm come to together: sums, and means weighed by milk or by calves. */
import { shownDays, type DayField, type DayMap } from '../../../../areas/feeders/day-statistics';
import {
  getRows,
  getVisitsPerCalf,
  noDay,
  type AbortedVisits,
  type DayValues,
  type StatisticRow,
} from './statistic-rows';

const round1 = (value: number) => Math.round(value * 10) / 10;

/** What a controller has told of its days. */
export interface ControllerDays {
  total: DayMap;
  aborted: AbortedVisits;
}

export function sumsForAllFeeders(controllers: readonly ControllerDays[]): StatisticRow[] {
  const days: Record<number, DayValues> = {};
  for (let day = 0; day < shownDays; day++) {
    const told = controllers.flatMap(({ total }) => total[day] ?? []);
    if (told.length === 0) continue;
    const sum = (field: DayField) => told.reduce((sum, one) => sum + (one[field] ?? 0), 0);
    const orDash = (value: number) => (Number.isFinite(value) ? round1(value) : noDay);
    /** Of those who know it: what nobody has measured is missing or 0. */
    const mean = (field: DayField, by: DayField, known = field) => {
      const measured = told.filter((one) => one[known] && one[field] !== undefined);
      const all = measured.reduce((sum, one) => sum + (one[field] ?? 0) * (one[by] ?? 0), 0);
      return round1(all / measured.reduce((sum, one) => sum + (one[by] ?? 0), 0) || 0);
    };
    const [calves, drunk, due] = [sum('CALVES'), sum('DAY_CONSUMED'), sum('DAY_AMOUNT')];
    const visits = sum('DAY_VISIT_TOTAL');
    const broken = controllers.reduce(
      (sum, { total, aborted }) => sum + (total[day]?.[aborted] ?? 0),
      0,
    );
    days[day] = {
      NAV_HELP_status_amount_speed_perc_corr: orDash((drunk / due) * 100),
      NAV_HELP_status_amount_act: orDash(drunk / calves),
      NAV_HELP_status_amount_est: orDash(due / calves),
      NAV_HELP_status_amount_mat: round1(sum('MAT_1')),
      NAV_HELP_status_amount_mat2: round1(sum('MAT_3')),
      NAV_HELP_status_amount_milk: round1(sum('milk')),
      consumption_speed: mean('DAY_SPEED', 'DAY_CONSUMED'),
      count_visits: `${Math.round(broken)} / ${Math.round(visits)}`,
      count_visits_per_calf: getVisitsPerCalf(broken, calves, visits),
      NAV_HELP_status_amount_alarms: `${Math.round(sum('ALARM_CALVES'))} / ${Math.round(calves)}`,
      weight: mean('WEIGHT_avg', 'CALVES'),
      // Calves that are weighed may have gained nothing.
      weight_dwg: mean('DWG_avg', 'CALVES', 'WEIGHT_avg'),
    };
  }
  return getRows(days, noDay);
}
