/** Health checks of calves: nine questions, each worth up to three points. */
import { stateOf } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { between, chance } from '../../chance.ts';
import { isIll } from '../../drinking.ts';
import type { Calf } from '../../herd.ts';
import { managed } from '../../rights.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { feederCommands } from '../feeders/feeders.ts';

const questions = [
  'wellbeing',
  'temp',
  'faeces',
  'navel',
  'nose',
  'eyes',
  'cough',
  'breathing',
  'appetite',
];

/** Checks that users have made, by `CALF_iso`. */
const madeOf = stateOf(() => new Map<string, Message[]>());

/** The newest first: those of a calf's first weeks, and what users have added. */
export function healthChecks(barn: Barn, calf: Calf): Message[] {
  const early = [28, 14, 7].filter((age) => calf.born + age < barn.clock.day);
  return [
    ...(madeOf(barn).get(calf.CALF_iso) ?? []),
    ...early.map((age) => {
      const draw = chance(calf.seed, 'health', age);
      const bad = isIll(calf, age) ? 0.6 : 0.12;
      const scores = questions.map((name) => ({
        name,
        score: draw() < bad ? between(draw, 2, 4) : 1,
      }));
      return {
        time: barn.when(calf.born + age, 9 * 3600),
        score_max: 3 * questions.length,
        score_actual: scores.reduce((sum, { score }) => sum + 4 - score, 0),
        scores,
      };
    }),
  ];
}

export const healthArea: Area = {
  commands: [
    feederCommands({
      GET_HEALTHSCORE(_, barn, { CALF_iso }) {
        const calf = barn.calves.get(sentText(CALF_iso));
        return calf && { data: healthChecks(barn, calf) };
      },
    }),
    managed('health_score', {
      SET_HEALTHSCORE({ barn, command }) {
        const { timestamp, ...check } = recordOf(command['data']);
        const iso = sentText(command['CALF_iso']);
        if (!barn.calves.has(iso)) return { message: 'ERROR' };
        const made = madeOf(barn);
        made.set(iso, [{ time: timestamp, ...check }, ...(made.get(iso) ?? [])]);
        return { message: 'SUCCESS' };
      },
    }),
  ],
};
