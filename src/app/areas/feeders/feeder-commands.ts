/** What the app asks of a whole feeder, and what it changes there. */
import type { Command } from '../../core/transport/ask';
import { saysNoError, type FeederAddress } from '../../core/transport/protocol';
import { isRecord, recordOf, type UnknownRecord } from '../../core/values';

/** Names a feeder of either family; what it lacks is left out. */
const to = ({ api, feeder, vorda_api, vorda_feeder, velmora }: FeederAddress): FeederAddress => ({
  api,
  feeder,
  vorda_api,
  vorda_feeder,
  velmora,
});

/** The settings of a feeder, each named `api_config_…`. */
export const getApiConfig = (feeder: FeederAddress): Command<UnknownRecord> => ({
  message: { cmd: 'GET_API_config', ...to(feeder) },
  isDone: ({ data }) => isRecord(data),
  read: recordOf,
  timeout: 15_000,
});

/** One of them, named without `api_config_`. */
export const setApiConfig = (
  feeder: FeederAddress,
  parameter: string,
  value: unknown,
): Command => ({
  message: { cmd: 'SET_API_config', ...to(feeder), data: { parameter, value } },
  isDone: saysNoError,
});

/** By the number of the station, written as text. */
export const getStations = (feeder: FeederAddress): Command<UnknownRecord> => ({
  message: { cmd: 'GET_SETTINGS_STATION', ...to(feeder) },
  isDone: ({ data }) => isRecord(data),
  read: recordOf,
});

/** Pens count from 1. */
export const setStationPen = (
  feeder: FeederAddress,
  station: string,
  STATION_pen: number,
): Command => ({
  message: { cmd: 'SET_SETTINGS_STATION', ...to(feeder), STATION: station, data: { STATION_pen } },
  isDone: ({ answer }) => answer === 'OK',
});

/** What it can mix and give goes into the store. */
export const getEquipment = (feeder: FeederAddress): Command => ({
  message: { cmd: 'GET_SETTINGS_EQUIPMENT', ...to(feeder) },
  isDone: saysNoError,
});

/** Its report goes into the store. */
export const getSystemStatus = (feeder: FeederAddress): Command => ({
  message: { cmd: 'GET_SYSTEM_STATUS', ...to(feeder) },
  isDone: saysNoError,
});

/** What its calves drank goes into the store. */
export const getFeederStatistics = (feeder: FeederAddress): Command => ({
  message: { cmd: 'GET_FEEDER_STATISTICS', ...to(feeder) },
  isDone: saysNoError,
});

/** The numbers and ear tags of its calves go into the store. */
export const getAllCalves = (feeder: FeederAddress): Command => ({
  message: { cmd: 'GET_ALL_CALVES', ...to(feeder) },
  isDone: saysNoError,
});

/** The calves that feed there go into the store. */
export const getCalvesList = (feeder: FeederAddress): Command => ({
  message: { cmd: 'GET_LIST', ...to(feeder) },
  isDone: saysNoError,
});
