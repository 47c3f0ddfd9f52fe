import {
  getNetworkSettings,
  getNetworkState,
  readNetworkSettings,
  type NetworkSettings,
  type NetworkState,
} from '../../areas/server/network-commands';
import { injectAsked, type Asked } from '../../core/transport/asked';
import { recordOf } from '../../core/values';
import type { ChosenServer } from './chosen-server';

export interface Network {
  readonly settings: NetworkSettings;
  readonly state: NetworkState;
}

/** What the chosen server tells its adapters, and what they report. */
export const injectNetwork = (server: ChosenServer): Asked<Network> =>
  injectAsked<Network>(
    () => {
      if (!server.isThere()) return undefined;
      const address = server.address();
      return { settings: getNetworkSettings(address), state: getNetworkState(address) };
    },
    {
      renewed: server.renewed,
      told: {
        EVENT_NETWORK_SETTINGS: (known, told) =>
          server.hasTold(told) ? { ...known, settings: readNetworkSettings(told.data) } : known,
        EVENT_NETWORK_STATE: (known, told) =>
          server.hasTold(told) ? { ...known, state: recordOf(told.data) } : known,
      },
    },
  );
