import { units } from '../../../farm/areas/settings/settings';
import { measuresOf, type Measures } from '../core/format/measures';
import type { Settings, UnitTable } from '../core/store/records';

const metric = { weight: 1, smallweight: 15, volume: 9, smallvolume: 24, temp: 13, speed: 20 };

/** Measures of a farm with the simulated farm's units, metric where the settings say nothing else. */
export function testMeasures(settings: Settings = {}): Measures {
  return measuresOf({
    getSettings: () => ({
      ...metric,
      ...settings,
      translations: {
        unit_c: '°C',
        unit_l: 'l',
        unit_gal: 'gal',
        unit_f: '°F',
        unit_g: 'g',
        unit_kg: 'kg',
        unit_lb: 'lb',
        unit_oz: 'oz',
      },
    }),
    getUnits: () => units as UnitTable,
  });
}
