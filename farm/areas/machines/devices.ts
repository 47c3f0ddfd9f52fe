/** The machines of a farm: on-farm servers, feeders of every generation, taxis, hub and scale. */
import { once } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { chance, digits } from '../../chance.ts';
import type { Farm, Side } from '../../farm.ts';
import { managed } from '../../rights.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { feedersBehind } from '../feeders/feeders.ts';
import { tellOfLink } from '../server/internet.ts';
import { homeServerOf } from '../server/servers.ts';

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

/** Machines that join later, as they come from the factory. */
const newcomers = {
  API: { type: 'API', version: '001001006', packet: '001006000', feeders: 1 },
  PJ: scale('4799', 0),
  VL: { type: 'VL', version: '001006002', settings: { hostadapter_available: 0 } },
  PVN4: taxi(''),
  LM: { type: 'LM' },
} satisfies Record<string, Plan>;
export type Newcomer = keyof typeof newcomers;

/** Gives each machine its id and its MAC, and the feeders behind it the next numbers. */
function builder({ now }: Barn, mac: () => string, device_id: number, KRV_number: number) {
  return (plan: Plan, velmora?: string): Device => {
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
}

const macsFrom = (draw: () => number) => () => digits(draw, 12).toUpperCase();

export function newServers(barn: Barn): Record<string, Device> {
  const { seed, farm_id, size } = barn;
  const build = builder(barn, macsFrom(chance(seed, 'devices')), farm_id * 1000, 0);
  const sites = { none: [], normal: plans, large: largePlans }[size];
  const servers = sites.map((machines, at) => {
    const server = build({
      type: 'VL',
      name: at === 0 ? 'Farm office' : 'Old barn',
      version: '001006002',
      settings: { hostadapter_available: machines.some(({ type }) => type === 'PVN4') ? 1 : 0 },
    });
    const parts = machines.map((machine) => build(machine, server.device_mac));
    server.devices = Object.fromEntries(parts.map((part) => [part.device_mac, part]));
    return [server.device_mac, server] as const;
  });
  return Object.fromEntries(servers);
}

/** What stands behind the servers. */
export const machinesIn = ({ devices }: Pick<Barn, 'devices'>): Device[] =>
  Object.values(devices).flatMap(({ devices }) => Object.values(devices ?? {}));

/** One more machine, behind that server unless it is one itself. */
export function join(barn: Barn, kind: Newcomer, device_mac: string, velmora: string): boolean {
  const table = kind === 'VL' ? barn.devices : barn.devices[velmora]?.devices;
  if (!table) return false;
  const all = [...Object.values(barn.devices), ...machinesIn(barn)];
  const lastId = Math.max(0, ...all.map(({ device_id }) => device_id));
  const lastNumber = Math.max(0, ...barn.feeders.map(({ KRV_number }) => KRV_number));
  const others = macsFrom(chance(barn.seed, device_mac));
  const macs = [device_mac];
  const build = builder(barn, () => macs.pop() ?? others(), lastId, lastNumber);
  const device = build(structuredClone(newcomers[kind]), kind === 'VL' ? undefined : velmora);
  if (kind === 'VL') device.devices = {};
  table[device_mac] = device;
  barn.feeders.push(...feedersBehind(device));
  return true;
}

/** The cloud lists the servers that it knows. The one on the farm network always knows itself. */
function deviceList(barn: Barn, side: Side): Message {
  const isListed = (velmora: string) =>
    !barn.apart.has(velmora) || (side === 'local' && velmora === homeServerOf(barn));
  const devices = Object.entries(barn.devices).filter(([velmora]) => isListed(velmora));
  return {
    message: 'SUCCESS',
    data: { farm_id: barn.farm_id, devices: Object.fromEntries(devices) },
  };
}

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

export const tellOfMachines = (barn: Barn): Message => {
  for (const side of ['local', 'cloud'] as const) {
    barn.tell({ cmd: 'GET_DEVICES', ...deviceList(barn, side) }, side);
  }
  return { message: 'SUCCESS' };
};

/** It goes with all that stands behind it. On its own network it works on. */
export function leaveCloud(barn: Barn, velmora: string): Message {
  if (!(velmora in barn.devices) || barn.apart.has(velmora)) return { message: 'ERROR' };
  barn.apart.add(velmora);
  tellOfLink(barn);
  return tellOfMachines(barn);
}

const changes = managed('settings/settings_device_overview', {
  SET_DEVICE_NAME({ barn, command }) {
    const { device_mac, device_name } = recordOf(command['data']);
    const machines = [...Object.values(barn.devices), ...machinesIn(barn)];
    const found = machines.find((machine) => machine.device_mac === device_mac);
    const name = sentText(device_name);
    if (!found || !name || name.length > 50) return { message: 'ERROR' };
    found.device_name = name;
    return tellOfMachines(barn);
  },

  /** A feeder goes alone, together with its calves; its controller stays. */
  REMOVE_DEVICE({ barn, command }) {
    const { feeder_mac, vorda_feeder, pvn4_taxi_id, lumora_id, pj, velmora } = recordOf(
      command['data'],
    );
    const mac = sentText(feeder_mac ?? vorda_feeder ?? pvn4_taxi_id ?? lumora_id ?? pj ?? velmora);
    if (mac in barn.devices) return leaveCloud(barn, mac);
    const at = barn.feeders.findIndex((feeder) => feeder.mac === mac);
    const [feeder] = at < 0 ? [] : barn.feeders.splice(at, 1);
    if (feeder) {
      delete feeder.controller.feeder?.[mac];
      for (const calf of barn.calves.values()) {
        if (calf.feeder === feeder) barn.calves.delete(calf.CALF_iso);
      }
      return tellOfMachines(barn);
    }
    const server = Object.values(barn.devices).find(({ devices }) => devices?.[mac]);
    if (!server?.devices) return { message: 'ERROR' };
    delete server.devices[mac];
    return tellOfMachines(barn);
  },
});

export const deviceArea: Area = {
  commands: [{ GET_DEVICES: ({ barn, connection }) => deviceList(barn, connection.side) }, changes],
  tick: watchMachines,
  repeats: [once(tellOfMachines)],
};
