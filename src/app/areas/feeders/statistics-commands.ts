/** What the app asks about the visits, the consumption and the air of a whole feeder. */
import type { Command } from '../../core/transport/ask';
import type { FeederAddress, ServerMessage } from '../../core/transport/protocol';
import { isRecord, listOf, numbered, numberOf, recordOf } from '../../core/values';
import { readDays, type DayMap } from './day-statistics';
import { readHalfHour, type HalfHours } from './half-hours';

const answers =
  (cmd: string, part: string) =>
  (reply: ServerMessage): boolean =>
    reply.cmd === cmd && numbered(recordOf(reply.data)[part]) !== undefined;

/** The first feeders count for themselves, and name what they mixed in a way of their own. */
export const getConsumptionStats = ({ api, feeder }: FeederAddress): Command<DayMap> => ({
  message: { cmd: 'GET_CONSUMPTION_stats', feeder, api },
  isDone: answers('GET_CONSUMPTION_stats', 'all'),
  read: (data) => readDays(recordOf(data)['all']),
});

/** Of the last four days, today first. */
export const getVisitOverview = (feeder: FeederAddress): Command<HalfHours[]> => {
  const { api, vorda_api, velmora, feeder: mac, vorda_feeder } = feeder;
  return {
    message: { cmd: 'GET_VISIT_OVERVIEW', api, vorda_api, velmora, feeder: mac, vorda_feeder },
    isDone: ({ data }) => isRecord(data),
    read: (data) => {
      const days = numbered(recordOf(data)['days']) ?? {};
      return [0, 1, 2, 3].map((day) =>
        Object.fromEntries(
          Object.entries(numbered(days[day]) ?? {}).map(([slot, one]) => [slot, readHalfHour(one)]),
        ),
      );
    },
  };
};

/** One reading of the sensor for ammonia. */
export interface AmmoniaSample {
  /** Unix seconds. */
  time: number;
  ppm: number;
}

export const getAmmoniaHistory = ({ api, feeder }: FeederAddress): Command<AmmoniaSample[]> => ({
  message: { cmd: 'GET_AMMONIA_history', feeder, api },
  isDone: answers('GET_AMMONIA_history', 'result'),
  read: (data) =>
    listOf(recordOf(data)['result'])
      .flatMap((sample) => {
        const { time, s1 } = recordOf(sample);
        const [at, ppm] = [numberOf(time), numberOf(s1)];
        return at === undefined || ppm === undefined ? [] : [{ time: at, ppm }];
      })
      .sort((a, b) => a.time - b.time),
});
