/** The network adapters of the farm server: what they are told to do, and what they report. */
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import { intOf, isSet, recordOf, type UnknownRecord } from '../../core/values';
import type { ServerAddress } from './addressing';

/** Goes back whole, with fields that no page shows. */
export interface NetworkSettings extends UnknownRecord {
  readonly v_wlan0_ssid?: string;
  readonly v_wlan0_pw?: string;
  readonly v_wlan0_channel?: number | string;
  readonly v_wlan0_country_code?: string;
}

export type NetworkState = UnknownRecord;

/** The part of the settings that the server is to apply; it leaves the others as they are. */
export type NetworkSection = 'v_eth0' | 'v_eth1' | 'v_wlan0';

export const readNetworkSettings = (data: unknown): NetworkSettings => recordOf(data);

export const getNetworkSettings = ({ velmora }: ServerAddress): Command<NetworkSettings> => ({
  message: { cmd: 'GET_NETWORK_SETTINGS', velmora },
  isDone: ({ data }) => isSet(data),
  read: readNetworkSettings,
});

export const getNetworkState = ({ velmora }: ServerAddress): Command<NetworkState> => ({
  message: { cmd: 'GET_NETWORK_STATE', velmora },
  isDone: ({ data }) => isSet(data),
  read: recordOf,
});

/** Only on the farm network, where a single server need not be named. */
export const setNetworkSettings = (
  settings: NetworkSettings,
  section: NetworkSection,
  { velmora }: ServerAddress,
): Command => ({
  message: {
    cmd: 'SET_NETWORK_SETTINGS',
    velmora,
    data: { ...settings, save_velmora_network_settings_mode: section },
  },
  isDone: saysNoError,
});

/** The wired adapters that the server has. */
export const adaptersOf = (state: NetworkState): readonly (0 | 1)[] =>
  ([0, 1] as const).filter((number) => (intOf(state[`eth${number}`]) ?? 0) > 0);
