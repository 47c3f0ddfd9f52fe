/**
 * The second kind of health check, in two levels. The store of ear tags keeps what came of each check,
 * and the farm server what its people want to be done about every finding.
 */
import { stateOf } from '../../area.ts';
import type { Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { between, chance, pick } from '../../chance.ts';
import { daySeconds } from '../../drinking.ts';
import { managed } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';

/** What to do about some of the findings; nobody has decided about the others yet. */
const firstSettings = {
  'general_condition = 3': { do: ['inform_manager', 'vet_plan'] },
  'measure_temperature = 2': { do: ['NSAID', 'Offer water'] },
  'excrement = 2': { do: ['electrolytes'] },
  'dehydration = 2|3, excrement = 2|3': { do: ['electrolytes', 'drenchen', 'fresh_litter'] },
  'measure_temperature = 3': { do: [] },
};

const settingsOf = stateOf((): Message => structuredClone(firstSettings));

type Answers = Partial<Record<string, 1 | 2 | 3>>;

const questions = {
  level_1: ['general_condition', 'excrement', 'respiration'],
  'level_2/general_condition': ['general_condition', 'drinking', 'navel', 'temperature'],
  'level_2/excrement': ['excrement', 'dehydration', 'general_condition', 'temperature'],
  'level_2/respiration': ['general_condition', 'eyes', 'respiration', 'nose', 'temperature'],
};

function question(path: string, answer: number | undefined): Message {
  const options = path.startsWith('level_1') ? [1, 2] : [1, 2, 3];
  return Object.fromEntries(
    options.map((option) => {
      const points = path === 'level_1/respiration' && option === 2 ? 4 : option;
      return [option, { points, ...(option === answer && { selected: true }) }];
    }),
  );
}

/** The whole questionnaire, with what was answered. */
function detailOf(answers: Answers, timestamp: number): Message {
  const group = (path: keyof typeof questions) =>
    Object.fromEntries(
      questions[path].map((name) => [
        name,
        question(`${path}/${name}`, answers[`${path}/${name}`]),
      ]),
    );
  return {
    timestamp,
    level_1: group('level_1'),
    level_2: {
      general_condition: group('level_2/general_condition'),
      excrement: group('level_2/excrement'),
      respiration: group('level_2/respiration'),
    },
  };
}

const fine = {
  'level_1/general_condition': 1,
  'level_1/excrement': 1,
  'level_1/respiration': 1,
} as const;

/** What people have found: a sound calf, one whose check is not finished, and two that are ill. */
const findings: { answers: Answers; overview: Message }[] = [
  { answers: fine, overview: { state: 'lvl2', points: 3, diseases: [] } },
  {
    answers: { ...fine, 'level_1/respiration': 2 },
    overview: { state: 'lvl1', points: 6, diseases: [] },
  },
  {
    answers: {
      ...fine,
      'level_1/excrement': 2,
      'level_2/excrement/excrement': 3,
      'level_2/excrement/dehydration': 2,
      'level_2/excrement/general_condition': 1,
    },
    overview: {
      state: 'lvl2',
      points: 10,
      diseases: [
        {
          simple_label: 'diarrhea',
          ext_label: 'diarrhea_strong_with_dehydration',
          do: ['electrolytes', 'drenchen', 'fresh_litter'],
        },
      ],
    },
  },
  {
    answers: {
      ...fine,
      'level_1/general_condition': 2,
      'level_2/general_condition/general_condition': 1,
      'level_2/general_condition/drinking': 1,
      'level_2/general_condition/navel': 1,
      'level_2/general_condition/temperature': 2,
    },
    overview: {
      state: 'lvl2',
      points: 9,
      diseases: [
        { simple_label: 'temperature_high', ext_label: 'temperature_high', do: ['NSAID'] },
      ],
    },
  },
];

/** By the moment of the check. */
interface Checks {
  overviews: Message;
  details: Message;
}

/** Every fourth calf has been looked at in the last weeks. */
const checksOf = stateOf((barn) => {
  const checks = new Map<string, Checks>();
  for (const { CALF_lom, seed, attached } of barn.calves.values()) {
    const draw = chance(seed, 'valuation');
    if (!CALF_lom || draw() > 0.25) continue;
    const known: Checks = { overviews: {}, details: {} };
    for (let count = between(draw, 1, 3); count > 0; count--) {
      const day = between(draw, attached, barn.clock.day - 1);
      const timestamp = barn.when(day, between(draw, 6, 18) * 3600);
      const { answers, overview } = pick(draw, findings);
      known.overviews[timestamp] = { ...overview, timestamp, max_points: 47 };
      known.details[timestamp] = detailOf(answers, timestamp);
    }
    checks.set(CALF_lom, known);
  }
  return checks;
});

/** A local date as a number: the 15th of January of 2026 is 20260115. */
function dateOf({ dayAt }: Barn, timestamp: number): number {
  const day = new Date(dayAt(timestamp) * daySeconds * 1000).toISOString();
  return sentInt(day.slice(0, 10).replaceAll('-', ''));
}

const questionsOfApps: Commands = {
  GET_HEALTHSCORER_SETTINGS: ({ barn }) => ({ message: 'SUCCESS', data: settingsOf(barn) }),

  GET_LIFE_ID_OVERVIEW({ barn, command }) {
    const { LastActionByDayStart, LastActionByDayEnd } = recordOf(command['data']);
    // The store goes by ear tags.
    const byTag = [...checksOf(barn)].sort(([one], [other]) => (one < other ? -1 : 1));
    const list = byTag.flatMap(([LifeId, { overviews }]) => {
      const last = dateOf(barn, Math.max(...Object.keys(overviews).map(Number)));
      const isIn = last >= sentInt(LastActionByDayStart) && last <= sentInt(LastActionByDayEnd);
      return isIn ? [{ LifeId, HealthScores: overviews }] : [];
    });
    return { answer: 'SUCCESS', data: list };
  },

  /** Whoever may open the health check may judge calves, if only by its first level. */
  SYNC_LIFE_IDS({ barn, command }) {
    const { LifeId, HealthScoreOverviews, HealthScoreDetails } = recordOf(command['data']);
    const [overviews, details] = [recordOf(HealthScoreOverviews), recordOf(HealthScoreDetails)];
    if (!/^\d{15}$/.test(sentText(LifeId)) || !areChecks(overviews, details)) {
      return { answer: 'ERROR' };
    }
    const known = checksOf(barn).get(sentText(LifeId));
    checksOf(barn).set(sentText(LifeId), {
      overviews: { ...known?.overviews, ...overviews },
      details: { ...known?.details, ...details },
    });
    return { answer: 'SUCCESS' };
  },

  GET_LIFE_ID_DETAIL({ barn, command }) {
    const { LifeId } = recordOf(command['data']);
    if (command['detail'] !== 'HealthScores') return { answer: 'ERROR', http_status_code: 404 };
    return { answer: 'SUCCESS', data: checksOf(barn).get(sentText(LifeId))?.details ?? {} };
  },
};

/** Each check stands under its own moment, once as a summary and once whole. */
function areChecks(overviews: Message, details: Message): boolean {
  const moments = Object.keys(overviews);
  return (
    moments.length > 0 &&
    moments.every((moment) => {
      const { timestamp, state, points } = recordOf(overviews[moment]);
      const isKnown = ['lvl1', 'lvl2'].includes(sentText(state)) && Number.isInteger(points);
      return isKnown && `${sentInt(timestamp)}` === moment;
    }) &&
    Object.keys(details).every(
      (moment) => `${sentInt(recordOf(details[moment])['timestamp'])}` === moment,
    )
  );
}

const changes = managed('health_score_v2', {
  SET_HEALTHSCORER_SETTINGS({ barn, command }) {
    const settings = settingsOf(barn);
    for (const [condition, rule] of Object.entries(recordOf(command['data']))) {
      const actions = recordOf(rule)['do'];
      if (Array.isArray(actions)) settings[condition] = { do: actions };
    }
    return { message: 'SUCCESS' };
  },
});

const notices: Commands = {
  /** The app hears of it with the next login. */
  ACCEPT_HEALTHSCORER_AGREEMENT({ barn, user }) {
    user.agreed_to_checks = barn.now();
    return { message: 'SUCCESS' };
  },
  /** Photos come in pieces, each of which is confirmed; they go to those who mend the machines. */
  SAVE_IMAGE: () => ({ message: 'SUCCESS' }),
};

export const valuationArea: Area = { commands: [questionsOfApps, changes, notices] };
