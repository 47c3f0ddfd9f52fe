/** What a farm server may do over the internet. */
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import type { ServerAddress } from './addressing';
import { isSet, recordOf, type UnknownRecord } from '../../core/values';

type Flag = 0 | 1 | '0' | '1';

/** Goes back whole, with fields that no page shows. An older server lacks some of them. */
export interface InternetSettings extends UnknownRecord {
  readonly v_internet_access?: Flag;
  readonly v_internet_cloud?: Flag;
  readonly v_internet_remote?: Flag;
}

/** Together with the server that has told them, if it names itself. */
export interface Internet extends ServerAddress {
  readonly settings: InternetSettings;
}

export const readInternet = (data: unknown, { velmora }: ServerAddress): Internet => ({
  velmora,
  settings: recordOf(data),
});

/** Without a name it goes to the server that the app speaks with. */
export const getInternet = ({ velmora }: ServerAddress = {}): Command<Internet> => ({
  message: { cmd: 'GET_INTERNET', velmora },
  isDone: ({ data }) => isSet(data),
  read: readInternet,
});

export const setInternet = (data: InternetSettings): Command => ({
  message: { cmd: 'SET_INTERNET_SETTINGS', data },
  isDone: saysNoError,
});
