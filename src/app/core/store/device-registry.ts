/**
 * The farm's machines by MAC. A new device list updates the records that screens already hold and
 * drops those that it no longer names.
 */
import type { FeederAddress } from '../transport/protocol';
import { intOf, isRecord, recordOf, textOf, type UnknownRecord } from '../values';
import { readDevice, readFeeder, readReports } from './device-readers';
import type { Device, DeviceTree, DeviceType, Feeder } from './device-records';
import { table } from './tables';

export class DeviceRegistry {
  readonly devices = new Map<string, Device>();
  readonly feeders = new Map<string, Feeder>();
  /** The last device list. Its entries are the registry's own records. */
  tree: DeviceTree = table();
  /** Online feeders first, each part by the number shown. */
  orderedFeeders: Feeder[] = [];
  types: Record<string, string> = table();
  everyFeederOnline = false;
  /** The records that the list being merged has named so far. */
  private readonly named = new Set<Device | Feeder>();

  merge(list: unknown): void {
    this.named.clear();
    this.types = table();
    this.tree = this.mergeDevices(list);
    for (const records of [this.devices, this.feeders]) {
      for (const [mac, record] of records) if (!this.named.has(record)) records.delete(mac);
    }
    this.orderedFeeders = Array.from(this.feeders.values()).sort(onlineThenNumber);
    this.everyFeederOnline = this.orderedFeeders.every(isOnline);
  }

  clear(): void {
    this.merge({});
  }

  /** Notes when the online feeders were last heard, before their states change. */
  noteSeen(): void {
    const now = Math.floor(Date.now() / 1000);
    for (const feeder of this.feeders.values()) if (isOnline(feeder)) feeder.last_seen = now;
  }

  setOffline(): void {
    for (const device of this.devices.values()) device.state = 'OFFLINE';
    for (const feeder of this.feeders.values()) {
      feeder.state = 'OFFLINE';
      forgetTold(feeder);
    }
  }

  ofType(type: DeviceType): Device[] {
    return Array.from(this.devices.values()).filter((device) => device.type === type);
  }

  /** The feeder controllers of both families. */
  controllers(): DeviceTree {
    const controllers = Array.from(this.devices).filter(([, device]) => isController(device));
    return table(Object.fromEntries(controllers));
  }

  feedersByMac(): Record<string, Feeder> {
    return table(Object.fromEntries(this.feeders));
  }

  /** The feeder that an address names, if its controller stands where the address says. */
  findFeeder(address: FeederAddress): Feeder | undefined {
    const controller = address.vorda_api ?? address.api ?? '';
    const feeder = address.vorda_feeder ?? address.feeder ?? '';
    const server = this.tree[address.velmora ?? ''];
    const device = server?.devices?.[controller] ?? this.tree[controller];
    return device === this.devices.get(controller) ? device?.feeder?.[feeder] : undefined;
  }

  /** The last list names the farm's machines, but no longer this one, which `velmora` served. */
  hasLeft(mac: string | undefined, velmora?: string): boolean {
    if (!mac || this.devices.size === 0) return false;
    if (this.devices.has(mac) || this.feeders.has(mac)) return false;
    // A server that is listed without any machine has not named its own yet.
    return !this.ofType('VL').some((server) => {
      const isMeant = !velmora || server.velmora === velmora;
      return isMeant && Object.keys(server.devices ?? {}).length === 0;
    });
  }

  private mergeDevices(list: unknown): DeviceTree {
    const tree: DeviceTree = table();
    for (const [mac, sent] of Object.entries(recordOf(list))) {
      if (!isRecord(sent)) continue;
      // Without a type it is no machine of the farm; it only stays in the tree as it was sent.
      tree[mac] = textOf(sent.type) ? this.mergeDevice(mac, sent) : (sent as object as Device);
    }
    return tree;
  }

  private mergeDevice(mac: string, sent: UnknownRecord): Device {
    const known = this.devices.get(mac);
    const device = Object.assign(known ?? {}, readDevice(mac, sent, known));
    // In the order of the list, so that machines stand alike on all screens of the farm.
    this.devices.delete(mac);
    this.devices.set(mac, device);
    this.named.add(device);
    if (device.type) this.types[device.type] = device.type;
    if (device.type === 'VL') device.devices = this.mergeDevices(sent.devices);
    if (isController(device)) this.mergeFeeders(mac, device, sent.feeder);
    return device;
  }

  private mergeFeeders(controller: string, device: Device, list: unknown): void {
    const feeders = table<Feeder>();
    for (const [mac, sent] of Object.entries(recordOf(list))) {
      if (!isRecord(sent)) continue;
      const known = this.feeders.get(mac);
      const wasAway = known !== undefined && !isOnline(known);
      const feeder = Object.assign(
        known ?? readReports(sent),
        readFeeder(mac, sent),
        device.type === 'VORDA'
          ? { vorda_api: controller, vorda_feeder: mac }
          : { api: controller, feeder: mac },
        {
          velmora: device.velmora,
          api_version: device.version,
          packet_version: device.packet_version,
        },
      );
      if (!isOnline(feeder)) forgetTold(feeder);
      // Nobody asks this family for its status, which may have changed meanwhile.
      else if (wasAway && device.type === 'VORDA') feeder.system_status = undefined;
      this.feeders.set(mac, feeder);
      this.named.add(feeder);
      feeders[mac] = feeder;
    }
    device.feeder = feeders;
    // In the order first seen: the first one gives a controller without a name its name.
    device.feeder_as_array = Array.from(this.feeders)
      .filter(([mac]) => mac in feeders)
      .map(([, feeder]) => feeder);
  }
}

function isController({ type }: Device): boolean {
  return type === 'API' || type === 'VORDA';
}

function isOnline({ state }: Feeder): boolean {
  return state === 'ONLINE';
}

/** Its calves may change while nobody hears of it. */
function forgetTold(feeder: Feeder): void {
  feeder.has_told_calves = false;
  feeder.has_told_list = false;
}

/** Feeders without a number come first. */
function onlineThenNumber(a: Feeder, b: Feeder): number {
  const number = ({ KRV_number }: Feeder) => intOf(KRV_number) ?? -1;
  return Number(isOnline(b)) - Number(isOnline(a)) || number(a) - number(b);
}
