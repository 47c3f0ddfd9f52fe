/** Commands about ear tags and the health checks kept under them. */
import type { Command } from '../../core/transport/ask';

/** A local day as the server counts it: 20270131. */
export type LifeIdDay = number;

const timeout = 10_000;
const healthScores = { detail: 'HealthScores' };

/** The ear tags on which something was done between two days, or only those with a health check. */
export const getLifeIdOverview = (
  days: { LastActionByDayStart: LifeIdDay; LastActionByDayEnd: LifeIdDay },
  onlyHealthScores = false,
): Command => ({
  message: { cmd: 'GET_LIFE_ID_OVERVIEW', data: days, ...(onlyHealthScores && healthScores) },
  timeout,
});

export const getLifeIdDetail = (LifeId: string): Command => ({
  message: { cmd: 'GET_LIFE_ID_DETAIL', data: { LifeId }, ...healthScores },
  timeout,
});

/** Stores the health checks of one ear tag, each under its time. */
export const syncLifeIds = (data: {
  LifeId: string;
  HealthScoreOverviews: Record<string, unknown>;
  HealthScoreDetails: Record<string, unknown>;
}): Command => ({ message: { cmd: 'SYNC_LIFE_IDS', data }, timeout });
