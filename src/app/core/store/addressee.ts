/** Whom a command is for, so that a page can say who refused it or did not answer. */
import type { CommandMessage } from '../transport/protocol';
import type { Device, Feeder } from './device-records';
import type { DevicesService } from './devices-service';

/** The feeder, or else the machine, that a command names; nothing when it is for the farm server. */
export function addresseeOf(
  { api, vorda_api, feeder, vorda_feeder, pvn4_taxi_id, lumora_id, pj }: CommandMessage,
  devices: Pick<DevicesService, 'getDevice' | 'getFeeder'>,
): Feeder | Device | undefined {
  return (
    devices.getFeeder(feeder || vorda_feeder) ??
    devices.getDevice(api || vorda_api || pvn4_taxi_id || lumora_id || pj)
  );
}
