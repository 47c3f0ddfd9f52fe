/** The machines of a farm: on-farm servers, feeders of every generation, taxis, hub and scale. */
import { once } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { chance, digits } from '../../chance.ts';
import type { Farm } from '../../farm.ts';
import { managed } from '../../rights.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';

/** A feeder as its controller lists it. */
export interface FeederEntry {
  feeder_mac: string;
  KRV_number: number;
  state: string;
  version: string;
}

export interface Device {
  device_id: number;
  device_mac: string;
  device_name: string;
  velmora: string;
  type: string;
  state: string;
  fw_state: string;
  version: string;
  packet_version?: string;
  settings: Record<string, unknown>;
  devices?: Record<string, Device>;
  feeder?: Record<string, FeederEntry>;
  vorda_last_online_timestamp?: number;
}

/** A machine of a server. Controllers have an interface version and, mostly, a packet version. */
interface Plan {
  type: string;
  name?: string;
  version?: string;
  packet?: string;
  feeders?: number;
  settings?: Record<string, unknown>;
}

const scale = (serial: string, cloud: 0 | 1): Plan => ({
  type: 'PJ',
  settings: { v_internet_cloud: { value: cloud }, v_SN: { value: serial } },
});

/** Fitted with a pump, and with a reader that knows the boxes. */
const taxi = (name: string): Plan => ({
  type: 'PVN4',
  name,
  settings: {
    ident: 1,
    pump: 1,
    pressure_sensor: 1,
    ext_menu: 1,
    tank_size: 250,
    max_taxi_temp_c: 65,
    max_taxi_temp_f: 149,
  },
});

/** One feeder of every generation that the app treats differently. */
const plans: Plan[][] = [
  [
    { type: 'API', name: 'Barn', version: '001001006', packet: '001006000', feeders: 2 },
    { type: 'API', version: '001001005', packet: '001005066', feeders: 1 },
    { type: 'API', version: '001001005', packet: '001005002', feeders: 1 },
    { type: 'VORDA', name: 'Hutches', version: '001002000', feeders: 1 },
    taxi('Taxi 1'),
    taxi('Taxi 2'),
    { type: 'LM' },
    scale('4711', 0),
  ],
  [
    { type: 'API', name: 'Old barn', version: '001001004', packet: '001005000', feeders: 1 },
    { type: 'API', version: '001001000', packet: '001004999', feeders: 1 },
    { type: 'API', version: '001000000', feeders: 1 },
    scale('4712', 1),
  ],
];

const largePlans: Plan[][] = [
  [
    ...Array.from({ length: 6 }, (_, at) => ({
      type: 'API',
      name: `Barn ${at + 1}`,
      version: '001001006',
      packet: '001006000',
      feeders: 2,
    })),
    scale('4711', 1),
    taxi('North'),
    taxi('South'),
  ],
];

export function newServers({ seed, farm_id, now, size }: Barn): Record<string, Device> {
  const draw = chance(seed, 'devices');
  const mac = () => digits(draw, 12).toUpperCase();
  let device_id = farm_id * 1000;
  let KRV_number = 0;

  const device = (plan: Plan, velmora?: string): Device => {
    const { type, name, version, packet, feeders, settings } = plan;
    const device_mac = mac();
    return {
      device_id: ++device_id,
      device_mac,
      device_name: name ?? '',
      velmora: velmora ?? device_mac,
      type,
      state: 'ONLINE',
      fw_state: 'OK',
      version: version ?? '001002003',
      ...(feeders && {
        ...(packet && { packet_version: packet }),
        feeder: Object.fromEntries(
          Array.from({ length: feeders }, () => {
            const feeder_mac = mac();
            const feeder = { feeder_mac, KRV_number: ++KRV_number, state: 'ONLINE' };
            return [feeder_mac, { ...feeder, version: version ?? '' }];
          }),
        ),
      }),
      ...(type === 'VORDA' && { vorda_last_online_timestamp: now() }),
      settings: settings ?? {},
    };
  };

  const sites = { none: [], normal: plans, large: largePlans }[size];
  const servers = sites.map((machines, at) => {
    const server = device({
      type: 'VL',
      name: at === 0 ? 'Farm office' : 'Old barn',
      version: '001006002',
      settings: { hostadapter_available: machines.some(({ type }) => type === 'PVN4') ? 1 : 0 },
    });
    const parts = machines.map((machine) => device(machine, server.device_mac));
    server.devices = Object.fromEntries(parts.map((part) => [part.device_mac, part]));
    return [server.device_mac, server] as const;
  });
  return Object.fromEntries(servers);
}

const deviceList = ({ farm_id, devices }: Barn): Message => ({
  message: 'SUCCESS',
  data: { farm_id, devices },
});

/** A machine that is switched off takes those behind it along. */
function watchMachines({ all, disturbance: { off } }: Farm): void {
  for (const barn of all) {
    let changed = false;
    const see = (machine: { state: string }, ...macs: string[]) => {
      const state = macs.some((mac) => off.includes(mac)) ? 'OFFLINE' : 'ONLINE';
      changed ||= machine.state !== state;
      machine.state = state;
    };
    for (const [velmora, server] of Object.entries(barn.devices)) {
      see(server, velmora);
      for (const [mac, device] of Object.entries(server.devices ?? {})) {
        const { settings, state } = device;
        see(device, velmora, mac);
        if (device.type === 'PVN4' && device.state !== state) {
          device.settings = { ...settings, last_seen_timestamp: barn.now() };
        }
        for (const feeder of Object.values(device.feeder ?? {})) {
          see(feeder, velmora, mac, feeder.feeder_mac);
        }
      }
    }
    if (changed) tellOfMachines(barn);
  }
}

const tellOfMachines = (barn: Barn): Message => {
  barn.tell({ cmd: 'GET_DEVICES', ...deviceList(barn) });
  return { message: 'SUCCESS' };
};

/** The servers and what stands behind them, each in the table that holds it. */
function* tables(barn: Barn): Generator<Record<string, Device>> {
  yield barn.devices;
  for (const { devices } of Object.values(barn.devices)) if (devices) yield devices;
}

const changes = managed('settings/settings_device_overview', {
  SET_DEVICE_NAME({ barn, command }) {
    const { device_mac, device_name } = recordOf(command['data']);
    const found = [...tables(barn)].flatMap((devices) => devices[sentText(device_mac)] ?? [])[0];
    if (!found || !sentText(device_name)) return { message: 'ERROR' };
    found.device_name = sentText(device_name);
    return tellOfMachines(barn);
  },

  /** A feeder goes alone, together with its calves; its controller stays. */
  REMOVE_DEVICE({ barn, command }) {
    const { feeder_mac, vorda_feeder, pvn4_taxi_id, lumora_id, pj, velmora } = recordOf(
      command['data'],
    );
    const mac = sentText(feeder_mac ?? vorda_feeder ?? pvn4_taxi_id ?? lumora_id ?? pj ?? velmora);
    const at = barn.feeders.findIndex((feeder) => feeder.mac === mac);
    const [feeder] = at < 0 ? [] : barn.feeders.splice(at, 1);
    if (feeder) {
      delete feeder.controller.feeder?.[mac];
      for (const calf of barn.calves.values()) {
        if (calf.feeder === feeder) barn.calves.delete(calf.CALF_iso);
      }
      return tellOfMachines(barn);
    }
    const devices = [...tables(barn)].find((devices) => mac in devices);
    if (!devices) return { message: 'ERROR' };
    delete devices[mac];
    return tellOfMachines(barn);
  },

  /** A machine on which somebody has entered the code: see the registration. */
  ADD_DEVICE_TO_FARM({ barn, command }) {
    const { device_mac, type } = recordOf(command['data']);
    const [server] = Object.values(barn.devices);
    const mac = sentText(device_mac);
    if (!server?.devices || !mac) return { message: 'ERROR' };
    server.devices[mac] = {
      device_id: barn.farm_id * 1000 + 900 + Object.keys(server.devices).length,
      device_mac: mac,
      device_name: '',
      velmora: server.device_mac,
      type: sentText(type),
      state: 'ONLINE',
      fw_state: 'OK',
      version: '001002003',
      settings: scale('4799', 0).settings ?? {},
    };
    return tellOfMachines(barn);
  },
});

export const deviceArea: Area = {
  commands: [{ GET_DEVICES: ({ barn }) => deviceList(barn) }, changes],
  tick: watchMachines,
  repeats: [once(tellOfMachines)],
};
