import { taxisOf } from '../../../farm/areas/taxis/taxis';
import { Farm } from '../../../farm/farm';

/** A farm with a server for each of its two taxis, and the second of both. */
export function withTwoTaxiServers() {
  const farm = new Farm();
  const [first, second] = Object.values(farm.home.devices);
  const taxi = taxisOf(farm.home)[1];
  const device = first?.devices?.[taxi?.mac ?? ''];
  if (!taxi || !device || !second?.devices) throw new Error('No taxi');
  delete first?.devices?.[taxi.mac];
  taxi.velmora = device.velmora = second.velmora;
  second.devices[taxi.mac] = device;
  second.settings['hostadapter_available'] = 1;
  return { farm, taxi, velmora: second.velmora };
}
