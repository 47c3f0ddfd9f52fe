/** The names under which people know their machines. */
import type { LabelKey } from '../format/label-keys';
import { isSet } from '../values';
import type { Device, DeviceTree, Feeder } from './device-records';

/** The name given by the user, else one made of the kind of machine and its number. */
export function deviceName(device: Device | undefined, label: (key: LabelKey) => string): string {
  if (!device) return '';
  const { type, device_name, feeder_as_array, pvn4_taxi_id } = device;
  const [feeder] = feeder_as_array ?? [];
  if (device_name) return device_name;
  if (type === 'API' && feeder) return `${label('dv_')} ${feeder.KRV_number ?? ''}`;
  if (type === 'PJ') return label('scalora');
  if (type === 'PVN4' && pvn4_taxi_id) return `${label('Pelvano')} ${pvn4_taxi_id}`;
  return '';
}

/** What a sentence calls a feeder or another machine. One without a name is known by its id. */
export function machineName(machine: Device | Feeder, label: (key: LabelKey) => string): string {
  if (!('feeder_mac' in machine)) {
    const unnamed = machine.type === 'VL' ? label('farm_server') : machine.device_mac;
    return deviceName(machine, label) || unnamed;
  }
  const { feeder_mac, KRV_number, vorda_api } = machine;
  return isSet(KRV_number) ? `${label(vorda_api ? 'vorda_' : 'dv_')} ${KRV_number}` : feeder_mac;
}

/** Gives a feeder the fields by which select lists and tabs show it. */
export function nameFeeder(feeder: Feeder, controllers: DeviceTree): void {
  const controller = controllers[feeder.api ?? feeder.vorda_api ?? ''];
  feeder.id = feeder.feeder_mac || feeder.feeder || feeder.id;
  feeder.key = feeder.id;
  if (isSet(feeder.KRV_number)) {
    const name = controller?.device_name;
    feeder.name = `${feeder.KRV_number}${name ? ` - ${name}` : ''}`;
  }
  feeder.value = feeder.name;
}
