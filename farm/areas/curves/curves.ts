/** The feeding groups of a feeder with their curves: what a calf gets at which age. */
import { each } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { curve as dailyMilk } from '../../drinking.ts';
import { managed } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { acknowledged, feederCommands, refused } from '../feeders/feeders.ts';
import type { Feeder } from '../feeders/feeders.ts';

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
    [6, always(newest ? 100 : 0)],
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

/** What a group is mixed of: its switches, and settings of the feeder that only it understands. */
const newOptions = (enabled: number, milk = 0, milkWithPowder = 0): Message => ({
  GROUP_CURVE_enabled: enabled,
  GROUP_CURVE_MILK_enabled: milk,
  GROUP_CURVE_WATER_MAT1_enabled: 1,
  GROUP_CURVE_WATER_MAT3_enabled: 0,
  GROUP_CURVE_MILK_MAT1_enabled: milkWithPowder,
  GROUP_CURVE_MILK_MAT3_enabled: 0,
  GROUP_CURVE_ADDITIVE_1_enabled: 0,
  GROUP_CURVE_ADDITIVE_2_enabled: 0,
  GROUP_CURVE_ADDITIVE_3_enabled: 0,
  GROUP_CURVE_ADDITIVE_4_enabled: 0,
  GROUP_CURVE_TOLERANZ_MILK_enabled: 0,
  GROUP_CURVE_TOLERANZ_MAT1_enabled: 0,
  GROUP_CURVE_TOLERANZ_MAT3_enabled: 0,
  GROUP_mixer: 1,
});

/** Three groups are in use, and one is free. On some feeders groups in between have been given up. */
export function newGroups(milk: number, free = 3): Record<number, Group> {
  const inUse = [0, 1, 2].map((group) => [group, { options: newOptions(1, milk) }] as const);
  return Object.fromEntries([...inUse, [free, { options: newOptions(0, milk) }]]);
}

const isInUse = ({ options }: Group) => sentInt(options['GROUP_CURVE_enabled']) === 1;

export const groupsInUse = ({ groups }: Feeder): number[] =>
  Object.entries(groups).flatMap(([number, group]) => (isInUse(group) ? [Number(number)] : []));

/** Feeders take a curve only in their own form, with days that rise and no more than 16 points. */
function isCurve(curve: Message, packet: number): boolean {
  const isAmount = (value: unknown) => typeof value === 'number' && value >= 0 && value < 60_000;
  const isDay = (day: unknown) => Number.isInteger(day) && Number(day) >= 0 && Number(day) <= 255;
  const members = Object.entries(curve);
  if (packet >= 1006000) {
    const isPoint = ([day, value]: [string, unknown]) => isDay(Number(day)) && isAmount(value);
    return members.length > 0 && members.length <= 16 && members.every(isPoint);
  }
  const places = Array.from({ length: 16 }, (_, place) => place);
  const days = places.map((place) => curve[`X${place}`]);
  const rise = days.every((day, place) => place === 0 || Number(day) >= Number(days[place - 1]));
  return (
    members.length === 32 &&
    rise &&
    days.every(isDay) &&
    places.every((place) => isAmount(curve[`Y${place}`]))
  );
}

function graphsOf({ groups, packet }: Feeder, GROUP_nr: unknown): Graphs | undefined {
  const group = groups[sentInt(GROUP_nr)];
  return group && (group.graphs ??= standardGraphs(packet));
}

interface GroupPlace {
  feeder: Feeder;
  GROUP_nr: number;
}

function tellOfGroup(barn: Barn, { feeder, GROUP_nr }: GroupPlace): void {
  const event = { ...feeder.address, KRV_number: feeder.KRV_number, GROUP_nr };
  const { options } = feeder.groups[GROUP_nr] ?? {};
  barn.tell({ event_type: 'EVENT_GROUP_option', ...event, data: options });
  barn.tell({ event_type: 'EVENT_GROUP_graphs', ...event, data: graphsOf(feeder, GROUP_nr) });
}

/** Changes the group that the command names. The feeder refuses when `change` gives false. */
const edit =
  (change: (group: Group, data: Message, feeder: Feeder, GROUP_nr: number) => boolean) =>
  (feeder: Feeder, barn: Barn, command: Message): Message => {
    const data = recordOf(command['data']);
    // Only a copy names its group in the data.
    const GROUP_nr = sentInt(command['GROUP_nr'] ?? data['target']);
    const group = feeder.groups[GROUP_nr];
    if (!group || !change(group, data, feeder, GROUP_nr)) return refused;
    tellOfGroup(barn, { feeder, GROUP_nr });
    return acknowledged;
  };

const clearGroup = edit((group) => {
  group.options = newOptions(0);
  return true;
});

const questions = feederCommands({
  GET_GROUP_options: ({ groups }) => ({
    data: Object.fromEntries(
      Object.entries(groups).map(([number, { options }]) => [number, options]),
    ),
  }),
  GET_GROUP_graph: (feeder, _, { GROUP_nr }) => ({ data: graphsOf(feeder, GROUP_nr) }),
  GET_GROUP_graphs: (feeder, _, { GROUP_nr }) => ({ data: graphsOf(feeder, GROUP_nr) }),
});

const changes = managed(
  'feeder/feeder_curves',
  feederCommands({
    /** Options are replaced as a whole, so one that is missing is a mistake. */
    SET_GROUP_options: edit((group, data) => {
      if (Object.keys(group.options).some((option) => !(option in data))) return false;
      group.options = data;
      return true;
    }),
    SET_GROUP_graph: edit((_, { GROUP_graph, curve }, feeder, GROUP_nr) => {
      const graphs = graphsOf(feeder, GROUP_nr);
      const number = sentInt(GROUP_graph);
      if (!graphs?.[number] || !isCurve(recordOf(curve), feeder.packet)) return false;
      graphs[number] = recordOf(curve);
      return true;
    }),
    /** Groups with calves and the first one stay. */
    CURVE_clear: (feeder, barn, command) => {
      const number = sentInt(command['GROUP_nr']);
      const hasCalves = [...barn.calves.values()].some(
        (calf) => calf.feeder === feeder && calf.group === number,
      );
      if (number === 0 || hasCalves) return refused;
      return clearGroup(feeder, barn, command);
    },
    CURVE_std: edit((group, { amount, receipt, milk_mat }, { packet }) => {
      const share = { metabolic: 1, restrictiv: 0.8, adlib: packet >= 1006000 ? 1.5 : 0 };
      const hasMilk = { mat: 0, vm: 1, vm_mat: 1 }[sentText(receipt)];
      const amounts = Object.entries(share).find(([mode]) => mode === amount)?.[1];
      if (!amounts || hasMilk === undefined || !/^(true|false)$/.test(sentText(milk_mat)))
        return false;
      group.options = newOptions(1, hasMilk, milk_mat === 'true' ? 1 : 0);
      group.graphs = standardGraphs(packet, amounts);
      return true;
    }),
    CURVE_copy: edit((group, { source }, { groups }) => {
      const pattern = groups[sentInt(source)];
      if (pattern) Object.assign(group, structuredClone(pattern));
      return pattern !== undefined;
    }),
  }),
);

const allGroups = ({ feeders }: Barn): GroupPlace[] =>
  feeders.flatMap((feeder) =>
    Object.keys(feeder.groups).map((GROUP_nr) => ({ feeder, GROUP_nr: Number(GROUP_nr) })),
  );

export const curveArea: Area = {
  commands: [questions, changes],
  repeats: [each(allGroups, tellOfGroup)],
};
