/**
 * What the app asks a machine for once a device list names it as reachable. Nobody waits for the
 * answers: they fill the store like any other message.
 */
import type { CommandMessage } from '../transport/protocol';
import { intOf, isRecord } from '../values';
import type { Device, Feeder } from './device-records';
import { isVersion, noLimit } from './device-versions';

interface FeederRequest {
  cmd: string;
  /** The packet versions that know the command. */
  min?: number;
  max?: number;
  /** Asked once for each station. */
  byStation?: boolean;
}

const drovikRequests: readonly FeederRequest[] = [
  { cmd: 'GET_ALL_CALVES' },
  { cmd: 'GET_LIST' },
  { cmd: 'GET_OPTIONS', max: 1_004_999 }, // replaced by the equipment from 1.5.0 on
  { cmd: 'GET_SYSTEM_STATUS' },
  { cmd: 'GET_MILK_USAGE' },
  { cmd: 'GET_SETTINGS_EQUIPMENT', min: 1_005_000 },
  { cmd: 'GET_SETTINGS_STATION', byStation: true },
  { cmd: 'GET_FEEDER_STATISTICS' },
  { cmd: 'GET_CONSUM_ALARM', min: 1_006_000 },
];

const vordaRequests = ['GET_ALL_CALVES', 'GET_LIST', 'GET_OPTIONS', 'GET_FEEDER_STATISTICS'];

const taxiRequests = [
  'GET_pvn4_boxes',
  'GET_pvn4_processes',
  'GET_pvn4_sync_states',
  'GET_pvn4_last_boxes_events',
  'GET_pvn4_swget',
];

const scaleRequests = [
  'pj_analyse:weighing_analyse',
  'pj_analyse:list_calves',
  'dataprovider:config',
  'pj_api:list_weighing',
  'pj_api:weighing_config',
];

/** What the last list said of a device, as far as it decides whether to ask again. */
export interface LastSeen {
  online: boolean;
  /** Where a scale keeps its weighings: 0 on the farm, 1 in the cloud. */
  cloud?: number;
}

export function seen({ state, settings }: Device): LastSeen {
  const cloud = settings?.v_internet_cloud;
  return { online: state === 'ONLINE', cloud: isRecord(cloud) ? intOf(cloud.value) : undefined };
}

/**
 * A server or a taxi is asked when it comes online, a scale also when its weighings move to the farm;
 * feeders are asked after every list, as their calves may have changed while nobody was connected.
 */
export function firstRequests(
  device: Device,
  before: LastSeen | undefined,
  message_categories_parsed: unknown,
): CommandMessage[] {
  const now = seen(device);
  const cameOnline = now.online && !before?.online;
  switch (device.type) {
    case 'VL':
      return cameOnline ? askServer(device, message_categories_parsed) : [];
    case 'PVN4':
      return cameOnline ? askForTaxis(device) : [];
    case 'PJ':
      return now.cloud === 0 && (cameOnline || before?.cloud !== 0)
        ? askScale(device.device_mac)
        : [];
    default:
      return askFeeders(device);
  }
}

const askFeeders = ({ feeder_as_array = [] }: Device): CommandMessage[] =>
  feeder_as_array.filter(({ state }) => state === 'ONLINE').flatMap(askFeeder);

/** Statistics hold weights in the units of whoever asked. */
export const askForWeights = (device: Device): CommandMessage[] =>
  askFeeders(device).filter(({ cmd }) => cmd === 'GET_FEEDER_STATISTICS');

function askServer(server: Device, message_categories_parsed: unknown): CommandMessage[] {
  const velmora = server.velmora ?? server.device_mac;
  return [
    { cmd: 'GET_NOTIFICATIONS', velmora, data: { message_categories_parsed } },
    ...askForTaxis({ velmora }),
  ];
}

const askForTaxis = ({ velmora }: Pick<Device, 'velmora'>): CommandMessage[] =>
  taxiRequests.map((cmd) => ({ cmd, velmora }));

/** `pj` is the scale's MAC, or "CLOUD" for the weighings kept there. */
export function askScale(pj: string): CommandMessage[] {
  return scaleRequests.map((cmd) => ({ cmd, pj }));
}

function askFeeder(feeder: Feeder): CommandMessage[] {
  const { velmora, api, vorda_api, vorda_feeder, packet_version = 0 } = feeder;
  if (vorda_api) return vordaRequests.map((cmd) => ({ cmd, velmora, vorda_api, vorda_feeder }));
  const stations = isVersion(packet_version, 1_006_000, noLimit) ? 16 : 8;
  return drovikRequests
    .filter(({ min = 0, max = noLimit }) => min <= packet_version && packet_version <= max)
    .flatMap(({ cmd, byStation }) => {
      const request = { cmd, velmora, api, feeder: feeder.feeder };
      if (!byStation) return [request];
      return Array.from({ length: stations }, (_, index) => ({ ...request, STATION: index + 1 }));
    });
}
