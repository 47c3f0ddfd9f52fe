/** Which stall of a feeder stands in which pen. */
import { intOf, isSet, recordOf, type UnknownRecord } from '../../../core/values';

const pens = 4;
const stations = 8;

/**
 * One row for each pen with one place for each station, which holds the station's key when it is in
 * that pen. A station that the feeder does not serve, or that has no place here, is left out.
 */
export function pensOf(settings: UnknownRecord): (string | undefined)[][] {
  const rows = Array.from({ length: pens }, () =>
    Array<string | undefined>(stations).fill(undefined),
  );
  for (const [key, value] of Object.entries(settings)) {
    const { STATION_MODE_enabled, STATION_pen } = recordOf(value);
    const [pen, station] = [intOf(STATION_pen) ?? 0, intOf(key) ?? 0];
    const isServed = isSet(STATION_MODE_enabled) && STATION_MODE_enabled !== '0';
    const row = rows[pen - 1];
    if (isServed && row && station >= 1 && station <= stations) row[station - 1] = key;
  }
  return rows;
}
