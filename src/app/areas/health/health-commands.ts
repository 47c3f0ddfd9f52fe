/** The health checks of calves: those that feeders keep, and those that the server keeps by ear tag. */
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import { isSet, recordOf, textOf } from '../../core/values';
import { toAny, type AnyCalfAddress } from '../calves/calf-commands';
import { readChecks, type HealthCheck } from './health-checks';
import { readActions, readEach, readOverview } from './valuation-readers';
import { findings, type DiseaseRules } from './findings';
import type { HealthScoreOverview } from './valuation-records';
import type { HealthScore } from './score-groups';

export const getHealthChecks = (calf: AnyCalfAddress): Command<HealthCheck[]> => ({
  message: { cmd: 'GET_HEALTHSCORE', ...toAny(calf) },
  read: readChecks,
  isDone: ({ cmd, data }) => cmd === 'GET_HEALTHSCORE' && Array.isArray(data),
});

/** It may wait for a connection: the server's answer is nobody's to read. */
export const setHealthScore = (calf: AnyCalfAddress, data: HealthScore): Command => ({
  message: { cmd: 'SET_HEALTHSCORE', ...toAny(calf), data },
});

/** A photo of a calf for those who make the pictures of the health check. */
export const saveImage = (data: { description: string; image: string }): Command => ({
  message: { cmd: 'SAVE_IMAGE', data },
});

/** What the farm does about each finding, by its condition. */
export type FarmActions = ReadonlyMap<string, readonly string[]>;

function readSettings(data: unknown): FarmActions {
  return new Map(
    findings.flatMap(({ condition }) => {
      const actions = readActions(recordOf(recordOf(data)[condition])['do']);
      return actions ? [[condition, actions]] : [];
    }),
  );
}

export const getHealthscorerSettings = (): Command<FarmActions> => ({
  message: { cmd: 'GET_HEALTHSCORER_SETTINGS' },
  read: readSettings,
  isDone: (reply) => saysNoError(reply) && isSet(reply.data),
});

/** The farm server takes the rules only all together. */
export const setHealthscorerSettings = (rules: DiseaseRules): Command => ({
  message: { cmd: 'SET_HEALTHSCORER_SETTINGS', data: Object.fromEntries(rules) },
  isDone: saysNoError,
});

/** The user agrees to the notice of use. His next login tells since when. */
export const acceptHealthscorerAgreement = (): Command => ({
  message: { cmd: 'ACCEPT_HEALTHSCORER_AGREEMENT' },
});

/** The store of ear tags has less patience than others. */
const timeout = 10_000;

/** What came of the checks of one calf, oldest first. */
export interface CalfOverviews {
  lifeId: string;
  overviews: readonly HealthScoreOverview[];
}

function readOverviews(data: unknown): CalfOverviews[] {
  return readEach(data, (calf) => {
    const { LifeId, HealthScores } = recordOf(calf);
    const lifeId = textOf(LifeId);
    return lifeId ? { lifeId, overviews: readEach(HealthScores, readOverview) } : undefined;
  });
}

/** The calves on which something was done in so many seconds; `dayOf` writes a day of the farm as 20270131. */
export const getLifeIdOverview = (
  seconds: number,
  dayOf: (timestamp: number) => number,
): Command<CalfOverviews[]> => ({
  message: { cmd: 'GET_LIFE_ID_OVERVIEW' },
  timed: () => {
    const now = Math.floor(Date.now() / 1000);
    const data = { LastActionByDayStart: dayOf(now - seconds), LastActionByDayEnd: dayOf(now) };
    return { data };
  },
  read: readOverviews,
  timeout,
});

/** The checks of one calf as they are stored: whoever stores others beside them must not change them. */
export const getLifeIdDetail = (LifeId: string): Command => ({
  message: { cmd: 'GET_LIFE_ID_DETAIL', data: { LifeId }, detail: 'HealthScores' },
  timeout,
});

/** Stores the health checks of one calf, each under its time. */
export const syncLifeIds = (data: {
  LifeId: string;
  HealthScoreOverviews: Record<string, unknown>;
  HealthScoreDetails: Record<string, unknown>;
}): Command => ({ message: { cmd: 'SYNC_LIFE_IDS', data }, timeout });
