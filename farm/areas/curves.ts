/** The feeding groups of a feeder with their curves: what a calf gets at which age. */
import type { Area } from '../area.ts';
import type { Barn } from '../barn.ts';
import { curve as dailyMilk } from '../drinking.ts';
import { managed } from '../rights.ts';
import { intOf, recordOf } from '../wire.ts';
import type { Message } from '../wire.ts';
import { acknowledged, feederCommands, refused } from './feeders.ts';
import type { Feeder } from './feeders.ts';

type Points = readonly (readonly [day: number, value: number])[];
/** By graph number, each in the form of the feeder's generation. */
type Graphs = Record<number, Message>;

export interface Group {
  options: Message;
  /** Absent until somebody asks for them. */
  graphs?: Graphs;
}

/** Feeders before 1.6 have sixteen places for points and fill them from the last. */
function written(points: Points, packet: number): Message {
  if (packet >= 1006000) return Object.fromEntries(points);
  const curve: Message = {};
  for (let place = 0; place < 16; place++) {
    [curve[`X${place}`], curve[`Y${place}`]] = points[place - 16 + points.length] ?? [0, 0];
  }
  return curve;
}

function standardGraphs(packet: number, share = 1): Graphs {
  const newest = packet >= 1006000;
  const always = (value: number): Points => [[0, value]];
  const known = new Map<number, Points>([
    [0, dailyMilk.map(([day, milk]) => [day, Math.round(milk * share)])],
    [1, always(2000)],
    [2, always(50)],
    [3, always(newest ? 100 : 150)],
    [13, always(10)],
    [14, always(10)],
    [17, always(13)],
    [
      18,
      [
        [0, 0],
        [14, 300],
        [60, 1500],
      ],
    ],
    [19, always(250)],
  ]);
  const count = newest ? 20 : 17;
  return Object.fromEntries(
    Array.from({ length: count }, (_, at) => [at, written(known.get(at) ?? always(0), packet)]),
  );
}

const newOptions = (enabled: number, milk = 0): Message => ({
  GROUP_CURVE_enabled: enabled,
  GROUP_CURVE_MILK_enabled: milk,
  GROUP_CURVE_WATER_MAT1_enabled: 1,
  GROUP_CURVE_TOLERANZ_MAT1_enabled: 0,
});

/** Three groups are in use, the fourth is free. */
export const newGroups = (milk: number): Group[] =>
  [1, 1, 1, 0].map((enabled) => ({ options: newOptions(enabled, milk) }));

export const groupsInUse = ({ groups }: Feeder) =>
  groups.flatMap(({ options }, at) => (intOf(options['GROUP_CURVE_enabled']) === 1 ? [at] : []));

function graphsOf({ groups, packet }: Feeder, GROUP_nr: unknown): Graphs | undefined {
  const group = groups[intOf(GROUP_nr)];
  return group && (group.graphs ??= standardGraphs(packet));
}

/** Changes the group that the command names. */
const edit =
  (change: (group: Group, data: Message, feeder: Feeder, GROUP_nr: number) => void) =>
  (feeder: Feeder, barn: Barn, command: Message): Message => {
    const data = recordOf(command['data']);
    // Only a copy names its group in the data.
    const GROUP_nr = intOf(command['GROUP_nr'] ?? data['target']);
    const group = feeder.groups[GROUP_nr];
    if (!group) return refused;
    change(group, data, feeder, GROUP_nr);
    const event = { ...feeder.address, KRV_number: feeder.KRV_number, GROUP_nr };
    barn.tell({ event_type: 'EVENT_GROUP_option', ...event, data: group.options });
    barn.tell({ event_type: 'EVENT_GROUP_graphs', ...event, data: graphsOf(feeder, GROUP_nr) });
    return acknowledged;
  };

const questions = feederCommands({
  GET_GROUP_options: ({ groups }) => ({
    data: Object.fromEntries(groups.map(({ options }, at) => [at, options])),
  }),
  GET_GROUP_graph: (feeder, _, { GROUP_nr }) => ({ data: graphsOf(feeder, GROUP_nr) }),
  GET_GROUP_graphs: (feeder, _, { GROUP_nr }) => ({ data: graphsOf(feeder, GROUP_nr) }),
});

const changes = managed(
  'feeder/feeder_curves',
  feederCommands({
    SET_GROUP_options: edit(({ options }, data) => Object.assign(options, data)),
    SET_GROUP_graph: edit((_, { GROUP_graph, curve }, feeder, GROUP_nr) => {
      const graphs = graphsOf(feeder, GROUP_nr);
      if (graphs) graphs[intOf(GROUP_graph)] = recordOf(curve);
    }),
    CURVE_clear: edit((group) => (group.options = newOptions(0))),
    CURVE_std: edit((group, { amount, receipt }, { packet }) => {
      group.options = newOptions(1, receipt === 'mat' ? 0 : 1);
      group.graphs = standardGraphs(packet, amount === 'restrictiv' ? 0.8 : 1);
    }),
    CURVE_copy: edit((group, { source }, { groups }) => {
      Object.assign(group, structuredClone(groups[intOf(source)]));
    }),
  }),
);

export const curveArea: Area = { commands: [questions, changes] };
