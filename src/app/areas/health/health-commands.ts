/** The health checks of calves: those that feeders keep, and those that the server keeps by ear tag. */
import type { Command } from '../../core/transport/ask';
import { toAny, type AnyCalfAddress } from '../calves/calf-commands';
import { readChecks, type HealthCheck } from './health-checks';

export const getHealthChecks = (calf: AnyCalfAddress): Command<HealthCheck[]> => ({
  message: { cmd: 'GET_HEALTHSCORE', ...toAny(calf) },
  read: readChecks,
  isDone: ({ cmd, data }) => cmd === 'GET_HEALTHSCORE' && Array.isArray(data),
});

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
