/** The checks of one calf, and how new ones join those that the farm has. */
import { sameJson } from '../../core/store/tables';
import { listOf, recordOf, textOf, timeOf } from '../../core/values';
import { getDisease, type DiseaseRules } from './findings';
import { getValuationState, overviewOf } from './points';
import type { HealthScoreDetail, HealthScoreOverview } from './valuation-records';
import { readDetail, readOverview } from './valuation-readers';

/** One check of one calf. */
export interface Check {
  /** The calf's ear tag. */
  lifeId: string;
  overview: HealthScoreOverview;
  detail: HealthScoreDetail;
}

/** All checks of one calf, as the farm has them. */
export interface CalfRecord {
  lifeId: string;
  overviews: readonly HealthScoreOverview[];
  /** Absent until somebody has asked for them. */
  details?: readonly HealthScoreDetail[];
}

/** The new ones stand at the end, and replace those of the same moment. */
export function withEntries<Entry extends { timestamp: number }>(
  list: readonly Entry[],
  added: readonly Entry[],
): readonly Entry[] {
  if (added.length === 0) return list;
  const moments = new Set(added.map(({ timestamp }) => timestamp));
  return [...list.filter(({ timestamp }) => !moments.has(timestamp)), ...added];
}

export function withChecks(
  { lifeId, overviews, details }: CalfRecord,
  checks: readonly Check[],
): Required<CalfRecord> {
  return {
    lifeId,
    overviews: withEntries(
      overviews,
      checks.map(({ overview }) => overview),
    ),
    details: withEntries(
      details ?? [],
      checks.map(({ detail }) => detail),
    ),
  };
}

/**
 * The record as the farm has it by now. Others may have checked the calf since it was listed, or it was
 * not listed at all: what came of such a check is worked out anew.
 */
export function upToDate(
  { lifeId, overviews }: CalfRecord,
  details: readonly HealthScoreDetail[],
  rules: DiseaseRules,
): CalfRecord {
  const known = new Map(overviews.map((overview) => [overview.timestamp, overview]));
  const news = details
    .map((detail) => overviewOf(detail, getDisease(detail, rules)))
    .filter(({ timestamp, points, state }) => {
      const before = known.get(timestamp);
      return before?.points !== points || before.state !== state;
    });
  const inOrder = withEntries(overviews, news).toSorted((a, b) => a.timestamp - b.timestamp);
  return { lifeId, overviews: news.length > 0 ? inOrder : overviews, details };
}

/**
 * Two people may have taken up the same unfinished check, each on his own device. What the first one has
 * finished stays, and the other's takes the next moment: the same one again, should its answer be lost.
 * Whoever has gone no further than both had begun adds nothing.
 */
export function besideOthers(
  checks: readonly Check[],
  details: readonly HealthScoreDetail[],
): Check[] {
  return checks.flatMap((check) => {
    let { timestamp } = check.overview;
    const own = readDetail(check.detail);
    const hasGoneOn = (other: HealthScoreDetail) =>
      other.timestamp === timestamp &&
      getValuationState(other) === 'lvl2' &&
      sameJson(other.level_1, own?.level_1);
    if (check.overview.state === 'lvl1' && details.some(hasGoneOn)) return [];
    const isTaken = (other: HealthScoreDetail) =>
      other.timestamp === timestamp &&
      getValuationState(other) === 'lvl2' &&
      !sameJson(other, { ...own, timestamp });
    while (details.some(isTaken)) timestamp++;
    return {
      ...check,
      overview: { ...check.overview, timestamp },
      detail: { ...check.detail, timestamp },
    };
  });
}

/** By their moments, as the store takes them; what has none is left out. */
export function byMoment(entries: unknown): Record<string, unknown> {
  return Object.fromEntries(
    listOf(entries).flatMap((entry) => {
      const time = timeOf(recordOf(entry)['timestamp']);
      return time ? [[time, entry]] : [];
    }),
  );
}

/** What this device has kept. */
export function readCheck(data: unknown): Check | undefined {
  const check = recordOf(data);
  const lifeId = textOf(check['lifeId']);
  const overview = readOverview(check['overview']);
  const detail = readDetail(check['detail']);
  return lifeId && overview && detail ? { lifeId, overview, detail } : undefined;
}
