/**
 * What each milk taxi keeps for itself, and its farm server for it. Records go back with all that the
 * server has put into them.
 */
import type { Curve } from '../../controls/curve/curve';
import type { Device } from '../../core/store/device-records';
import { whether } from '../../core/transport/arrivals';
import type { Command } from '../../core/transport/ask';
import { saysNoError, type ServerMessage } from '../../core/transport/protocol';
import { intOf, isRecord, listOf, numberOf, recordOf, type UnknownRecord } from '../../core/values';
import { readTanks, type Tank } from './heating-forecast';
import { readTimers, type TaxiTimer } from './taxi-timers';

export type TaxiAddress = Pick<Device, 'taxi_id' | 'velmora'>;

const to = ({ taxi_id, velmora }: TaxiAddress) => ({ pvn4_taxi_id: taxi_id, velmora });

/** A text in the place of records is no empty list. */
export const saysRecords = (reply: ServerMessage) =>
  saysNoError(reply) && typeof (reply.data ?? []) === 'object';

/** An answer about another taxi is none. */
function get<T>(cmd: string, taxi: TaxiAddress, read: (data: unknown) => T): Command<T> {
  return {
    message: { cmd, ...to(taxi) },
    isDone: (reply) => saysRecords(reply) && reply.pvn4_taxi_id === taxi.taxi_id,
    read,
  };
}

/** An amount that the taxi doses at the press of a button. */
export interface DosingLevel {
  dosing_level_id: number | string;
  /** In ml. */
  level: number;
}

export const readDosingLevels = (data: unknown): DosingLevel[] =>
  listOf(data)
    .filter(isRecord)
    .map((level) => ({
      ...level,
      dosing_level_id: level['dosing_level_id'] as DosingLevel['dosing_level_id'],
      level: numberOf(level['level']) ?? 0,
    }));

export const getDosingLevels = (taxi: TaxiAddress) =>
  get('GET_pvn4_dosing_level', taxi, readDosingLevels);

/** One without an id is a new one. */
export const setDosingLevel = (
  taxi: TaxiAddress,
  data: DosingLevel | Pick<DosingLevel, 'level'>,
): Command => ({
  message: { cmd: 'SET_pvn4_dosing_level', ...to(taxi), data },
  isDone: saysNoError,
  arrived:
    !('dosing_level_id' in data) &&
    whether(getDosingLevels(taxi), (levels) => levels.some(({ level }) => level === data.level)),
});

export const deleteDosingLevel = (
  taxi: TaxiAddress,
  { dosing_level_id }: Pick<DosingLevel, 'dosing_level_id'>,
): Command => ({
  message: { cmd: 'DELETE_pvn4_dosing_level', ...to(taxi), data: { dosing_level_id } },
  isDone: saysNoError,
});

/** What a calf gets at which age: the boxes name one by its number. */
export interface TaxiCurve {
  curve_number: number;
  curve: Curve;
  /** The whole record as the server has it. */
  received: UnknownRecord;
}

/** Only the first `point_count` points are in use. */
const curveOf = ({ points, point_count }: UnknownRecord): Curve =>
  listOf(points)
    .slice(0, intOf(point_count) ?? 0)
    .flatMap((point) => {
      const [day, value] = [recordOf(point)['x'], recordOf(point)['y']].map(numberOf);
      return day === undefined || value === undefined ? [] : [{ day, value }];
    });

export const readTaxiCurves = (data: unknown): TaxiCurve[] =>
  listOf(data)
    .filter(isRecord)
    .map((received) => ({
      curve_number: intOf(received['curve_number']) ?? 0,
      curve: curveOf(received),
      received,
    }))
    .filter(({ curve_number }) => curve_number > 0);

/** The demo has the curves of one taxi, which stand for those of all. */
export function getTaxiCurves(taxi: TaxiAddress, isDemo: boolean): Command<TaxiCurve[]> {
  const command = get('GET_pvn4_curves', taxi, readTaxiCurves);
  return isDemo ? { ...command, isDone: saysNoError } : command;
}

/** The server works out the checksum anew. */
export const setTaxiCurve = (taxi: TaxiAddress, { received, curve }: TaxiCurve): Command => ({
  message: {
    cmd: 'SET_pvn4_curves',
    ...to(taxi),
    data: {
      ...received,
      point_count: curve.length,
      points: curve.map(({ day, value }) => ({ x: day, y: value })),
      crc: null,
    },
  },
  isDone: saysNoError,
});

/** When a taxi heats or pasteurises by itself, and what the user assumes of the milk then. */
export interface TimerSettings extends TaxiTimer {
  timer_number: number;
  /** What the milk is brought to, in both units. */
  temp_c: number;
  temp_f: number;
  /** In ml and °C. */
  simulate_level: number;
  simulate_start_temp: number;
}

export interface TaxiTimers {
  timers: TimerSettings[];
  /** By the size of the tank. */
  tanks: Readonly<Record<string, Tank>>;
}

const readTimer = (timer: UnknownRecord, read: TaxiTimer): TimerSettings => ({
  ...timer,
  ...read,
  timer_number: intOf(timer['timer_number']) ?? 0,
  temp_c: intOf(timer['temp_c']) ?? 0,
  temp_f: intOf(timer['temp_f']) ?? 0,
  simulate_level: numberOf(timer['simulate_level']) || 20_000,
  simulate_start_temp: numberOf(timer['simulate_start_temp']) || 32,
});

/** Without tanks, those that are `known` are still right. */
export function readTaxiTimers(data: unknown, known?: TaxiTimers): TaxiTimers {
  const { timer, tank_settings } = recordOf(data);
  const timers = listOf(timer).filter(isRecord);
  const read = readTimers({ timer: timers });
  return {
    timers: timers.flatMap((timer, at) => (read[at] ? readTimer(timer, read[at]) : [])),
    tanks: tank_settings ? readTanks(tank_settings) : (known?.tanks ?? {}),
  };
}

export const getTaxiTimers = (taxi: TaxiAddress) =>
  get('GET_pvn4_timer', taxi, (data) => readTaxiTimers(data));

export const setTaxiTimer = (taxi: TaxiAddress, data: TimerSettings): Command => ({
  message: { cmd: 'SET_pvn4_timer', ...to(taxi), data },
  isDone: saysNoError,
});
