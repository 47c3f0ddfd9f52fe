import type { DevicesService } from '../core/store/devices-service';

/** The taxi leaves the farm. Gives its id. */
export function removeTaxi(devicesService: DevicesService, name: string): string {
  const tree = structuredClone(devicesService.getDevices());
  const taxi = devicesService.getPvn4Devices().find(({ device_name }) => device_name === name);
  for (const { devices = {} } of Object.values(tree)) delete devices[taxi?.device_mac ?? ''];
  devicesService.setDevices(tree, false);
  return taxi?.taxi_id ?? '';
}
