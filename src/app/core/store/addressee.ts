/** Whom a command is for, so that a page can say who refused it or did not answer. */
import type { LabelKey } from '../format/label-keys';
import type { CommandMessage } from '../transport/protocol';
import type { Device, Feeder } from './device-records';
import { machineName } from './device-names';
import type { DevicesService } from './devices-service';

type Registry = Pick<DevicesService, 'getDevice' | 'getFeeder'>;

/** The feeder, or else the machine or server, that a command names. */
export function addresseeOf(
  { api, vorda_api, feeder, vorda_feeder, pvn4_taxi_id, lumora_id, pj, velmora }: CommandMessage,
  devices: Registry,
): Feeder | Device | undefined {
  return (
    devices.getFeeder(feeder || vorda_feeder) ??
    devices.getDevice(api || vorda_api || pvn4_taxi_id || lumora_id || pj || velmora)
  );
}

/** Whether the machine that a command names is there, as far as the farm has told. */
export function canHear(
  message: CommandMessage,
  devices: Registry & Pick<DevicesService, 'hasLeft'>,
): boolean {
  const { feeder, vorda_feeder, pj, velmora } = message;
  const mac = feeder || vorda_feeder || (pj === 'CLOUD' ? undefined : pj);
  return !devices.hasLeft(mac, velmora) && addresseeOf(message, devices)?.last_state !== 'OFFLINE';
}

/** Whichever server passes it on: the notes of the calendar and some weighings lie there. */
const isForCloud = ({ cmd, pj }: CommandMessage): boolean =>
  pj === 'CLOUD' || /_calendar_(note|velnet)$/.test(cmd);

/** What a sentence calls it. */
export function addresseeName(
  message: CommandMessage | undefined,
  devices: Registry,
  label: (key: LabelKey) => string,
): string {
  if (message && isForCloud(message)) return label('cloud');
  const machine = message && addresseeOf(message, devices);
  return machine ? machineName(machine, label) : label('farm_server');
}
