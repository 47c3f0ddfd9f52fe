/** Reads what a server or the cache says about devices and feeders into the app's records. */
import { intOf, isRecord, numbered, recordOf, textOf, type UnknownRecord } from '../values';
import type { Device, Feeder, StationSettings } from './device-records';
import { table } from './tables';

/**
 * A number is returned as it is and does not pass through textOf, so a version sent as 12 stays
 * 12.
 */
export function numberOrText(value: unknown): number | string | undefined {
  return typeof value === 'number' ? value : textOf(value);
}

/**
 * Only the exact text 'ONLINE' counts; a missing state, 'online' or 1 all read as offline.
 */
const readState = (value: unknown) => (value === 'ONLINE' ? 'ONLINE' : 'OFFLINE');

/** The device itself, without its sub-devices and feeders. `known` is what the last list said. */
export function readDevice(mac: string, sent: UnknownRecord, known?: Device): Device {
  const device_mac = textOf(sent.device_mac) ?? mac;
  const type = textOf(sent.type);
  // The sent fields come first so that the ones named below replace them; other fields pass on
  // unread. Sub-devices and feeders are set to undefined because the raw ones would otherwise stay
  // in the record. A PVN4 device with address M gets M as both taxi ids.
  return {
    ...sent,
    device_mac,
    type,
    device_id: numberOrText(sent.device_id),
    device_name: textOf(sent.device_name),
    velmora: textOf(sent.velmora),
    state: readState(sent.state),
    last_state: readState(sent.last_state ?? sent.state),
    version: numberOrText(sent.version),
    packet_version: intOf(sent.packet_version) ?? 0,
    settings: recordOf(sent.settings),
    devices: undefined,
    feeder: undefined,
    feeder_as_array: [],
    pvn4_taxi_id: type === 'PVN4' ? device_mac : undefined,
    taxi_id: type === 'PVN4' ? device_mac : undefined,
    lumora_id: type === 'LM' ? device_mac : undefined,
    vorda_last_online_timestamp:
      intOf(sent.vorda_last_online_timestamp) ?? known?.vorda_last_online_timestamp,
  };
}

/** What every device list says anew about a feeder. */
export function readFeeder(mac: string, sent: UnknownRecord): Feeder {
  // Nothing is spread here, so what a feeder reported about itself, such as its equipment, is not
  // carried over.
  return {
    feeder_mac: textOf(sent.feeder_mac) ?? mac,
    KRV_number: numberOrText(sent.KRV_number),
    state: readState(sent.state),
    last_state: readState(sent.last_state ?? sent.state),
    version: numberOrText(sent.version),
  };
}

/** What a feeder reported about itself before the cached list was written. */
export function readReports(cached: UnknownRecord): Partial<Feeder> {
  const { equipment, last_seen, options, milk_usage, system_status, stations } = cached;
  // Parts without a usable value are still present as undefined, so spreading the result over a
  // feeder would overwrite what it has.
  return {
    last_seen: intOf(last_seen),
    equipment: isRecord(equipment) ? readIntegers(equipment) : undefined,
    options: isRecord(options) ? readIntegers(options) : undefined,
    milk_usage: intOf(milk_usage),
    system_status: isRecord(system_status) ? system_status : undefined,
    stations: isRecord(stations) ? readStations(stations) : undefined,
  };
}

export function readIntegers(value: unknown): Record<string, number> {
  const numbers = table<number>();
  for (const [key, entry] of Object.entries(recordOf(value))) {
    const number = intOf(entry);
    // Compared with undefined, not by truth, so that a 0 is kept; unreadable entries are left out.
    if (number !== undefined) numbers[key] = number;
  }
  return numbers;
}

export function readStations(value: unknown): Record<string, StationSettings> {
  const stations = table<StationSettings>();
  for (const [number, station] of Object.entries(numbered(value) ?? {})) {
    // Entries that are not records are dropped, so a value with no usable station gives an empty
    // table.
    if (isRecord(station)) stations[number] = station;
  }
  return stations;
}
