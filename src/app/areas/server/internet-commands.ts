/** What the farm server may do over the internet. */
import type { Command } from '../../core/transport/ask';
import { recordOf, type UnknownRecord } from '../../core/values';

type Flag = 0 | 1 | '0' | '1';

/** Goes back whole, with fields that no page shows. An older server lacks some of them. */
export interface InternetSettings extends UnknownRecord {
  readonly v_internet_access?: Flag;
  readonly v_internet_cloud?: Flag;
  readonly v_internet_remote?: Flag;
}

export const readInternet = (data: unknown): InternetSettings => recordOf(data);

export const getInternet = (): Command<InternetSettings> => ({
  message: { cmd: 'GET_INTERNET' },
  read: readInternet,
});

export const setInternet = (data: InternetSettings): Command => ({
  message: { cmd: 'SET_INTERNET_SETTINGS', data },
});
