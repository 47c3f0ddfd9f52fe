/** The checks of one calf, and how new ones join those that the farm has. */
import { sameJson } from '../../core/store/tables';
import { listOf, recordOf, textOf, timeOf } from '../../core/values';
import { isPartOf } from './answers';
import { getDisease, type DiseaseRules } from './findings';
import { getValueFromOption, overviewOf } from './points';
import type { HealthScoreDetail, HealthScoreOverview } from './valuation-records';
import { readDetail, readOverview } from './valuation-readers';

/** One check of one calf. */
export interface Check {
  /** The calf's ear tag. */
  lifeId: string;
  overview: HealthScoreOverview;
  detail: HealthScoreDetail;
  /** In Unix seconds. */
  saved: number;
  /**
   * The half done check that it goes on with, and whose moment it keeps. The farm does not know when it
   * was finished: what somebody else has found in between, and sends only afterwards, counts as newer.
   */
  begun?: HealthScoreDetail;
  /** One that others had left half done when this one was made beside it. */
  open?: HealthScoreOverview;
}

/** All checks of one calf, as the farm has them. */
export interface CalfRecord {
  lifeId: string;
  overviews: readonly HealthScoreOverview[];
  /** Absent until somebody has asked for them. */
  details?: readonly HealthScoreDetail[];
}

/** Oldest first. The new ones replace those of the same moment. */
export function withEntries<Entry extends { timestamp: number }>(
  list: readonly Entry[],
  added: readonly Entry[],
): readonly Entry[] {
  if (added.length === 0) return list;
  const moments = new Set(added.map(({ timestamp }) => timestamp));
  const others = list.filter(({ timestamp }) => !moments.has(timestamp));
  return [...others, ...added].toSorted((a, b) => a.timestamp - b.timestamp);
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

/** Without the actions, which stay as they were laid down on the day of the check. */
const outcomeOf = ({ diseases, state }: HealthScoreOverview) => [
  state,
  ...diseases.map(({ ext_label }) => ext_label),
];

/** Only a check that was half done is gone on with. */
const isNews = (now: HealthScoreOverview, before?: HealthScoreOverview) =>
  before?.points !== now.points ||
  (before.state === 'lvl1' && !sameJson(outcomeOf(before), outcomeOf(now)));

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
    .filter((overview) => isNews(overview, known.get(overview.timestamp)));
  return { lifeId, overviews: withEntries(overviews, news), details };
}

/**
 * The checks as they join those that the farm has by now, where others may have gone on with the same
 * half done check. What somebody has found is never replaced, and what adds nothing to it is left out.
 */
export function besideOthers(
  checks: readonly Check[],
  details: readonly HealthScoreDetail[],
): Check[] {
  return checks.reduce<Check[]>((news, check) => {
    const stored = withEntries(
      details,
      news.map(({ detail }) => detail),
    );
    const timestamp = momentBeside(check, stored);
    if (timestamp === undefined) return news;
    const { overview, detail } = check;
    const moved = {
      ...check,
      overview: { ...overview, timestamp },
      detail: { ...detail, timestamp },
    };
    return [...news, moved];
  }, []);
}

/** Nothing when all that was found is there already. */
function momentBeside(
  { begun, detail, open, saved }: Check,
  stored: readonly HealthScoreDetail[],
): number | undefined {
  const at = (moment: number) => stored.find(({ timestamp }) => timestamp === moment);
  const isThere = (other: HealthScoreDetail) => isPartOf(detail, other);
  const firstFree = (from: number, step: 1 | -1) => {
    let moment = from;
    for (let other = at(moment); other; other = at(moment)) {
      if (isThere(other)) return undefined;
      moment += step;
    }
    return moment;
  };
  const { timestamp } = detail;
  const points = getValueFromOption(detail);
  const finished = open && at(open.timestamp);
  const isNewest = finished && stored.every((other) => other.timestamp <= finished.timestamp);
  // This one may have waited for long, and somebody has found worse in the open one meanwhile.
  if (isNewest && getValueFromOption(finished) > Math.max(open.points, points))
    return firstFree(finished.timestamp, -1);
  const there = at(timestamp);
  if (there && isThere(there)) return undefined;
  // Those that began as one stand one second after the other.
  const asOne: HealthScoreDetail[] = [];
  for (let other = there; other; other = at(other.timestamp + 1)) asOne.push(other);

  const last = asOne.at(-1)?.timestamp ?? timestamp;
  const isPassed = stored.some((other) => other.timestamp > last && other.timestamp <= saved);
  // Nothing stands at the moment of its beginning, or that is no longer the newest.
  if (begun && (!there || isPassed)) return firstFree(saved, 1);
  const isOnlyBegun = (other: HealthScoreDetail) =>
    isPartOf(other, detail) || (begun && isPartOf(other, begun));
  if (!there || isOnlyBegun(there)) return timestamp;
  if (begun && isThere(begun)) return undefined;
  // Nobody is to miss the worst of them: it is the newest.
  return firstFree(timestamp, asOne.every((other) => getValueFromOption(other) <= points) ? 1 : -1);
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
  if (!lifeId || !overview || !detail) return undefined;
  const saved = timeOf(check['saved']) ?? overview.timestamp;
  const [begun, open] = [readDetail(check['begun']), readOverview(check['open'])];
  return { lifeId, overview, detail, saved, begun, open };
}
