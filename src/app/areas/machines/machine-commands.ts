/** Adds, pairs, renames and removes machines. What comes of it stands in the next list of machines. */
import { keyOf } from '../../core/store/tables';
import type { Command } from '../../core/transport/ask';
import { saysNoError, type ServerMessage } from '../../core/transport/protocol';
import { listOf, recordOf, textOf, type UnknownRecord } from '../../core/values';

/** Seconds in which a code can be entered on a machine. */
export const codeValidity = 3600;

/** As people read it: a code of digits alone may come as a number. */
export const registrationCodeOf = (data: unknown): string =>
  keyOf(recordOf(data)['registration_id']);

/** The code that somebody enters on a new machine. */
export const getRegistrationCode = (): Command<string> => ({
  message: { cmd: 'GET_REGISTRATION_ID' },
  read: registrationCodeOf,
  isDone: ({ data }) => registrationCodeOf(data) !== '',
});

/** Answered once a machine with the code was added. */
export const awaitNewMachine = (): Command => ({
  message: { cmd: 'ADD_DEVICE' },
  isDone: saysNoError,
  timeout: codeValidity * 1000,
});

/** A machine on which a code was entered, as the cloud tells it. */
export interface RegisteredMachine {
  readonly initial_device: unknown;
  readonly type: unknown;
  readonly registration_id: unknown;
}

export const addToFarm = ({
  initial_device: device_mac,
  type,
  registration_id,
}: RegisteredMachine): Command => ({
  message: { cmd: 'ADD_DEVICE_TO_FARM', data: { device_mac, type, registration_id } },
  isDone: saysNoError,
});

const isSuccess = ({ answer }: ServerMessage) => answer === 'SUCCESS';

/** What a farm server sees in its reach: milk taxis, or hubs. */
export type Pairable = 'taxi' | 'lumora';

/** The ids of those that nobody uses yet. Also a hub's stands in `taxi_id`. */
export const getUnused = (kind: Pairable, velmora?: string): Command<(string | number)[]> => ({
  message: { cmd: kind === 'taxi' ? 'GET_unused_taxis' : 'GET_unused_lumoras', velmora },
  read: (data) =>
    listOf(data).flatMap((machine) => {
      const { taxi_id } = recordOf(machine);
      return typeof taxi_id === 'number' ? taxi_id : (textOf(taxi_id) ?? []);
    }),
  isDone: isSuccess,
});

/** Hubs too. */
export const pair = (id: string | number, velmora?: string): Command => ({
  message: { cmd: 'SET_used_taxi', data: id, velmora },
  isDone: isSuccess,
});

/** The server passes it on to the taxi, which can take minutes. */
export const setSerialNumber = (sernr: string, velmora?: string): Command => ({
  message: { cmd: 'SET_pvn4_sernr', data: { sernr }, velmora },
  isDone: isSuccess,
  timeout: 180_000,
});

export const setMachineName = (
  device_mac: string,
  device_name: string,
  velmora?: string,
): Command => ({
  message: { cmd: 'SET_DEVICE_NAME', velmora, data: { device_mac, device_name } },
  isDone: saysNoError,
});

/** Names a machine in the fields of its family. */
export interface Removal extends UnknownRecord {
  readonly type?: string;
  readonly velmora?: string;
  readonly api_mac?: string;
  readonly feeder_mac?: string;
  readonly vorda_api?: string;
  readonly vorda_feeder?: string;
  readonly pvn4_taxi_id?: string;
  readonly lumora_id?: string;
  readonly pj?: string;
}

export const removeMachine = (data: Removal): Command => {
  const { velmora, api_mac: api, feeder_mac: feeder, vorda_api, vorda_feeder, pvn4_taxi_id } = data;
  const address = { velmora, api, feeder, vorda_api, vorda_feeder, pvn4_taxi_id };
  return {
    message: { cmd: 'REMOVE_DEVICE', ...address, data },
    isDone: ({ message }) => message === 'SUCCESS',
  };
};
