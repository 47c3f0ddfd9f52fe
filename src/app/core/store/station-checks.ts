/** Which stations of the feeders weigh calves or feed concentrate. */
import { intOf } from '../values';
import type { Feeder, StationSettings } from './device-records';
import { isVersion, noLimit } from './device-versions';

const stationsOf = ({ stations = {} }: Feeder) => Object.values(stations);
const mode = (station: StationSettings) => intOf(station.STATION_OPERATION_MODE);
const hasScale = (station: StationSettings) => intOf(station.STATION_EQUIPMENT_scale) === 1;
const scaleIsOn = (station: StationSettings) => intOf(station.STATION_MODE_scale_enabled) === 1;

/** The stations that weigh calves. */
export function weighingStations(feeders: readonly Feeder[]): StationSettings[] {
  return feeders.flatMap((feeder) => {
    const scales = stationsOf(feeder).filter((station) => hasScale(station) || scaleIsOn(station));
    if (isVersion(feeder.packet_version, 1_005_000, 1_005_999)) return scales;
    if (!isVersion(feeder.packet_version, 1_006_000, noLimit)) return [];
    // From 1.6 on a station can be set to feed concentrate or water; its scale then weighs no calf.
    return scales.filter((station) => [0, 1, 2].includes(mode(station) ?? -1));
  });
}

/** The stations of one feeder that have a scale, whatever they feed. */
export function scalesOf(feeder: Feeder): StationSettings[] {
  const knowsEquipment = isVersion(feeder.packet_version, 1_005_000, noLimit);
  return stationsOf(feeder).filter(knowsEquipment ? hasScale : scaleIsOn);
}

export function someFeedsConcentrate(feeders: readonly Feeder[]): boolean {
  return feeders.some(
    (feeder) =>
      isVersion(feeder.packet_version, 1_006_000, noLimit) &&
      stationsOf(feeder).some((station) => mode(station) === 3),
  );
}
