/** The farm's machines as the start page lists them: under the farm server that serves them. */
import type { Device, DeviceTree, Feeder } from '../../core/store/device-records';
import type { LabelKey } from '../../core/format/label-keys';

export interface Machine {
  mac: string;
  /** Label key of the kind of machine. */
  kind: LabelKey;
  /** What tells it from others of its kind: a number, and the name that the farm gave it. */
  number?: string;
  name?: string;
  isOnline: boolean;
}

export interface FarmServer {
  mac: string;
  name?: string;
  isOnline: boolean;
  machines: Machine[];
}

const kinds = new Map<string, LabelKey>([
  ['API', 'dv_'],
  ['VORDA', 'vorda_'],
  ['PVN4', 'Pelvano'],
  ['LM', 'lumora'],
  ['PJ', 'scalora'],
]);

export function farmServersOf(tree: DeviceTree): FarmServer[] {
  return Object.values(tree)
    .filter(({ type }) => type === 'VL')
    .map((server) => ({
      mac: server.device_mac,
      name: server.device_name,
      isOnline: isOnline(server),
      machines: Object.values(server.devices ?? {}).flatMap(machinesOf),
    }));
}

/** A controller stands for its feeders: they are what people see in the barn. */
function machinesOf(device: Device): Machine[] {
  const kind = kinds.get(device.type ?? '');
  if (!kind) return [];
  const name = device.device_name || undefined;
  const feeders = device.feeder_as_array ?? [];
  if (feeders.length === 0)
    return [{ mac: device.device_mac, kind, name, isOnline: isOnline(device) }];
  return feeders.map((feeder) => ({
    mac: feeder.feeder_mac,
    kind,
    number: String(feeder.KRV_number ?? ''),
    name,
    isOnline: isOnline(device) && isOnline(feeder),
  }));
}

function isOnline({ state }: Device | Feeder): boolean {
  return state === 'ONLINE';
}
