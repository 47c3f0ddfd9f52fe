import type { Services } from '../services';

/** All that is known of the farm is that it has these feeders. */
export function leaveFeeders({ dataHandler, devicesService }: Services, ...feeders: object[]) {
  dataHandler.clearFarm();
  devicesService.clearDevices();
  const feeder = Object.fromEntries(
    feeders.map((one, at) => [`F${at}`, { feeder_mac: `F${at}`, KRV_number: at + 1, ...one }]),
  );
  const devices = { A: { type: 'API', device_mac: 'A', velmora: 'V', feeder } };
  const server = { type: 'VL', velmora: 'V', state: 'ONLINE', devices };
  devicesService.setDevices({ V: server }, false);
}
