/** The farm's machines as the device list names them, with what the registry adds. */
import type { FeederAddress } from '../transport/protocol';

export type DeviceState = 'ONLINE' | 'OFFLINE';

/** On-farm server, the two feeder controllers, milk taxi, hub, scale; others may come. */
export type DeviceType = 'VL' | 'API' | 'VORDA' | 'PVN4' | 'LM' | 'PJ' | (string & {});

/** A version a.b.c as a million a, a thousand b and c, also written with nine digits. */
export type VersionNumber = number;

export interface Device {
  device_id?: number | string;
  device_mac: string;
  device_name?: string;
  velmora?: string;
  type?: DeviceType;
  state?: DeviceState;
  /** What the farm said last: for screens. During an interruption `state` is "OFFLINE" throughout. */
  last_state?: DeviceState;
  fw_state?: unknown;
  version?: number | string;
  packet_version?: VersionNumber;
  settings?: Record<string, unknown>;
  /** Sub-devices of an on-farm server. */
  devices?: DeviceTree;
  feeder?: Record<string, Feeder>;
  feeder_as_array?: Feeder[];
  pvn4_taxi_id?: string;
  taxi_id?: string;
  lumora_id?: string;
  vorda_last_online_timestamp?: number;
}
/** By MAC. Built without prototype: the keys come from outside. */
export type DeviceTree = Record<string, Device>;

export interface Feeder extends FeederAddress {
  feeder_mac: string;
  api_version?: number | string;
  KRV_number?: number | string;
  state?: DeviceState;
  /** As of a device. */
  last_state?: DeviceState;
  /** Unix seconds. Once it is offline: how old its reports are. */
  last_seen?: number;
  /** Whether it has told its calves since it is online, and which of them feed there. */
  has_told_calves?: boolean;
  has_told_list?: boolean;
  version?: number | string;
  packet_version?: VersionNumber;
  equipment?: Record<string, number>;
  options?: Record<string, number>;
  milk_usage?: number;
  system_status?: SystemStatus;
  stations?: Record<string, StationSettings>;
  id?: string;
  key?: string;
  name?: string;
  value?: string;
}

/** What a feeder reports about its parts, as it sends it: numbers may be text. */
export interface SystemStatus {
  /** 1 is the best, 5 the most severe. */
  status?: unknown;
  /** `FEEDER` and `MILKJUG`: a status; `MIXER` and `STATION`: a status by number. */
  status_by_source?: unknown;
  /** Lists of problems by severity, 2 to 5; from packet version 1.6.0 on. */
  problems?: unknown;
}

/** The settings of one station, as it sends them: numbers may be text. */
export interface StationSettings {
  /** 3 feeds concentrate, 4 water; a scale counts in 0, 1 and 2. */
  STATION_OPERATION_MODE?: unknown;
  STATION_EQUIPMENT_scale?: unknown;
  STATION_MODE_scale_enabled?: unknown;
}

export interface FeederProblem {
  source: string;
  /** Number of the mixer or station. */
  identifier?: number | string;
  status: number;
  label?: string;
  station_label?: string;
  icon?: string;
}

export interface StatusCode {
  id: number | string;
  status: number;
}

export interface SystemStatusRow {
  type: 'DVX';
  device_mac?: string;
  feeder_mac: string;
  /** The worst of all its parts. */
  feeder_status: StatusCode;
  /** Of the feeder without its parts. */
  own_status?: StatusCode;
  problems?: FeederProblem[];
  milkjug_status?: StatusCode;
  mixer_status?: StatusCode[];
  station_status?: StatusCode[];
}

export interface SystemStatusSummary {
  maximum_system_status: number;
  by_device: SystemStatusRow[];
}
