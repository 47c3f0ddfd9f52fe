/** What the rows of the calf list are worked out with: the time, the farm's units, its feeders. */
import type { Config } from '../../../core/app/config';
import type { Converters } from '../../../core/format/converters';
import type { DataHandler } from '../../../core/store/data-handler';
import type { DeviceState } from '../../../core/store/device-records';
import type { DevicesService } from '../../../core/store/devices-service';
import type { Calf } from '../../../core/store/records';
import { numberOf } from '../../../core/values';

/** The units in which the server stores its values. */
export const baseUnits = { weight: 1, volume: 9, smallweight: 15, speed: 20, smallvolume: 24 };
export type FarmUnit = keyof typeof baseUnits;

export interface FarmView {
  /** Unix seconds. */
  now: number;
  /** The same moment on the feeders' clocks: a wall clock, counted as if it showed UTC. */
  local_time: number;
  /** The clocks of a recorded farm are never off. */
  isDemo: boolean;
  /** From a base unit to what the farm uses; nothing for a value that is absent. */
  convert: (
    from: FarmUnit,
    to: FarmUnit,
    value: number | undefined,
    decimals?: number,
  ) => number | undefined;
  /** Of the calf's feeder; nothing while the farm has not told again who is offline. */
  stateOf: (calf: Calf) => DeviceState | undefined;
  /** Of the controller: what it can say, and in which form. */
  versionsOf: (calf: Calf) => { api_version?: number | string; packet_version?: number };
}

interface Sources {
  config: Config;
  converters: Converters;
  dataHandler: DataHandler;
  devices: DevicesService;
}

export function viewFarm({ config, converters, dataHandler, devices }: Sources): FarmView {
  const settings = dataHandler.getSettings();
  const controllers = devices.getDvxAndVordaDevices();
  const states = new Map(
    devices.getFeedersAsArray().map(({ feeder_mac, state = 'OFFLINE' }) => [feeder_mac, state]),
  );
  const areStatesOld = devices.getStatesAsOf() !== undefined;
  const isDemo = config.is_demo_version();
  // A new minute makes all waiting times new.
  const now = Math.max(config.minute(), Math.floor(Date.now() / 1000));
  return {
    now,
    local_time: isDemo ? now : now + converters.getLocalUTCOffset(now),
    isDemo,
    convert: (from, to, value, decimals) =>
      numberOf(converters.calcunits(baseUnits[from], settings[to], value, true, decimals)),
    stateOf({ feeder, vorda_feeder }) {
      const state = states.get(feeder ?? vorda_feeder ?? '') ?? 'OFFLINE';
      return state === 'OFFLINE' && areStatesOld ? undefined : state;
    },
    versionsOf({ api, vorda_api }) {
      const { version, packet_version } = controllers[api ?? vorda_api ?? ''] ?? {};
      return { api_version: version, packet_version };
    },
  };
}
