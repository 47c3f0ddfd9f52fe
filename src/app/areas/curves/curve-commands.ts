/** What the app asks about the feeding groups of a feeder, and what it changes there. */
import type { Curve } from '../../controls/curve/curve';
import type { Command } from '../../core/transport/ask';
import { saysNoError, type FeederAddress, type ServerMessage } from '../../core/transport/protocol';
import { isRecord, numbered, type UnknownRecord } from '../../core/values';
import type { CurveGeneration, FeedingMode } from './generations';

/** The switches of one group, beside settings that only the feeder understands. */
export type GroupOptions = UnknownRecord;
/** By the number of the group, which has gaps where groups have been given up. */
export type GroupOptionsMap = Record<string, GroupOptions>;

/** One group of a feeder. */
export interface GroupAddress extends Pick<FeederAddress, 'api' | 'feeder'> {
  GROUP_nr: number;
}

export type CurveKey = `GRAPH_${number}`;
/** All curves of a group. */
export type GroupCurves = Readonly<Partial<Record<CurveKey, Curve>>>;

export const curveKey = (graph: number): CurveKey => `GRAPH_${graph}`;
export const graphOf = (key: string): number => Number(key.slice('GRAPH_'.length));

/** Nothing is known of a group that comes as null. */
export const readOptions = (data: unknown): GroupOptionsMap =>
  Object.fromEntries(
    Object.entries(numbered(data) ?? {}).flatMap(([group, options]) =>
      isRecord(options) ? [[group, options]] : [],
    ),
  );

export const readCurves = (data: unknown, { read }: CurveGeneration): GroupCurves =>
  Object.fromEntries(
    Object.entries(numbered(data) ?? {}).flatMap(([graph, curve]) =>
      /^\d+$/.test(graph) && numbered(curve) ? [[curveKey(Number(graph)), read(curve)]] : [],
    ),
  );

const hasData = ({ data }: ServerMessage) => numbered(data) !== undefined;

export const getGroupOptions = ({ api, feeder }: FeederAddress): Command<GroupOptionsMap> => ({
  message: { cmd: 'GET_GROUP_options', api, feeder },
  isDone: hasData,
  read: readOptions,
});

export const getGroupCurves = (
  { api, feeder, GROUP_nr }: GroupAddress,
  generation: CurveGeneration,
): Command<GroupCurves> => ({
  message: { cmd: generation.question, api, feeder, GROUP_nr },
  isDone: hasData,
  read: (data) => readCurves(data, generation),
});

const isTaken = ({ cmd, answer }: ServerMessage) => cmd === 'ACKNOWLEDGE' && answer === 'OK';

export const setGroupCurve = (
  { api, feeder, GROUP_nr }: GroupAddress,
  GROUP_graph: number,
  curve: Curve,
  { write }: CurveGeneration,
): Command => ({
  message: {
    cmd: 'SET_GROUP_graph',
    api,
    feeder,
    GROUP_nr,
    data: { GROUP_graph, curve: write(curve) },
  },
  isDone: isTaken,
});

/** As a whole: the feeder forgets what is missing. */
export const setGroupOptions = (
  { api, feeder, GROUP_nr }: GroupAddress,
  data: GroupOptions,
): Command => ({
  message: { cmd: 'SET_GROUP_options', api, feeder, GROUP_nr, data },
  isDone: isTaken,
});

/** Gives a free group the curves of another one. */
export const copyGroup = (
  { api, feeder, GROUP_nr: target }: GroupAddress,
  source: number,
): Command => ({
  message: { cmd: 'CURVE_copy', api, feeder, data: { source, target } },
  isDone: saysNoError,
});

export interface StandardCurves {
  amount: FeedingMode;
  receipt: 'mat' | 'vm' | 'vm_mat';
  /** Whether whole milk is supplemented. */
  milk_mat: 'true' | 'false';
}

/** Gives a free group the feeder's own curves. */
export const setStandardCurves = (
  { api, feeder, GROUP_nr }: GroupAddress,
  data: StandardCurves,
): Command => ({
  message: { cmd: 'CURVE_std', api, feeder, GROUP_nr, data },
  isDone: saysNoError,
});

/** The group is free afterwards. */
export const clearGroup = ({ api, feeder, GROUP_nr }: GroupAddress): Command => ({
  message: { cmd: 'CURVE_clear', api, feeder, GROUP_nr },
  isDone: saysNoError,
});
