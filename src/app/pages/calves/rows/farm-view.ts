/** What the rows of the calf list are worked out with: the time, the farm's units, its feeders. */
import type { Config } from '../../../core/app/config';
import type { Converters } from '../../../core/format/converters';
import type { LifeIdService } from '../../../core/format/life-id-service';
import type { Measures } from '../../../core/format/measures';
import type { DeviceState } from '../../../core/store/device-records';
import type { DevicesService } from '../../../core/store/devices-service';
import type { Calf } from '../../../core/store/records';

export interface FeederTime {
  /** Unix seconds. */
  now: number;
  /** The same moment on the feeders' clocks: a wall clock, counted as if it showed UTC. */
  local_time: number;
  /** Any other moment on them. */
  localTimeOf: (time: number) => number;
  /** The clocks of a recorded farm are never off. */
  isDemo: boolean;
}

export interface FarmView extends FeederTime {
  measures: Measures;
  /** Of the calf's feeder; nothing while the farm has not told again who is offline. */
  stateOf: (calf: Calf) => DeviceState | undefined;
  /** Of the controller: what it can say, and in which form. */
  versionsOf: (calf: Calf) => { api_version?: number | string; packet_version?: number };
  /** An ear tag in the form that people read. */
  displayLifeId: (tag: string) => string;
}

interface Sources {
  config: Config;
  converters: Converters;
  devices: DevicesService;
  lifeIds: LifeIdService;
}

/** An ear tag in both forms, for whoever looks for it. */
export const searchedTag = (
  tag: string | undefined,
  { displayLifeId }: Pick<FarmView, 'displayLifeId'>,
) => (tag ? `${tag} ${displayLifeId(tag)}` : '');

/** The beginning of the minute: within it, what a feeder only repeats moves no calf among the others. */
export function timeOnFeeders(config: Config, converters: Converters): FeederTime {
  const now = config.minute();
  const isDemo = config.is_demo_version();
  const localTimeOf = (time: number) => time + converters.getLocalUTCOffset(time);
  return { now, local_time: isDemo ? now : localTimeOf(now), localTimeOf, isDemo };
}

export function viewFarm({ config, converters, devices, lifeIds }: Sources): FarmView {
  const controllers = devices.getDvxAndVordaDevices();
  const states = new Map(
    devices.getFeedersAsArray().map(({ feeder_mac, state = 'OFFLINE' }) => [feeder_mac, state]),
  );
  const areStatesOld = devices.getStatesAsOf() !== undefined;
  const feederTime = timeOnFeeders(config, converters);
  const localTimes = new Map<number, number>();
  return {
    ...feederTime,
    localTimeOf(time) {
      // A feeder tells of most of its calves at once, and time zones take long to work out.
      const known = localTimes.get(time) ?? feederTime.localTimeOf(time);
      localTimes.set(time, known);
      return known;
    },
    measures: converters.measures,
    stateOf({ feeder, vorda_feeder }) {
      const state = states.get(feeder ?? vorda_feeder ?? '') ?? 'OFFLINE';
      return state === 'OFFLINE' && areStatesOld ? undefined : state;
    },
    versionsOf({ api, vorda_api }) {
      const { version, packet_version } = controllers[api ?? vorda_api ?? ''] ?? {};
      return { api_version: version, packet_version };
    },
    displayLifeId: (tag) => lifeIds.displayLifeId(tag),
  };
}
