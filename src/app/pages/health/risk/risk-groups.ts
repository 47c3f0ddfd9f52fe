/** Which calves need somebody, by the newest of their health checks. */
import type { HealthScoreOverview } from '../../../areas/health/valuation-records';

/** In the order of their counts. */
export const filters = ['lvl1', 'ill', 'warning_3', 'warning_2', 'warning_1'] as const;
export type RiskGroup = (typeof filters)[number];

/** More than so many percent of the worst result. */
const warnings = [
  ['warning_3', 70],
  ['warning_2', 40],
  ['warning_1', 20],
] as const;

/** A calf without a check is in no group. */
export function groupsOf(newest: HealthScoreOverview | undefined): RiskGroup[] {
  if (!newest) return [];
  const { state, diseases, points, max_points } = newest;
  const warning = warnings.find(([, percent]) => points * 100 > percent * max_points);
  return filters.filter(
    (group) =>
      (group === 'lvl1' && state === 'lvl1') ||
      (group === 'ill' && diseases.length > 0) ||
      group === warning?.[0],
  );
}
