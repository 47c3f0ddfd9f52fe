import type { SensorEntry, SensorName } from '../../areas/accessories/sensor-commands';
import type { Chart } from '../../controls/chart/chart';
import type { Converters } from '../../core/format/converters';

export const sensorColors: Readonly<Record<SensorName, string>> = {
  Sensor1: '#8A72FF',
  Sensor2: '#E5DB7E',
  Sensor3: '#8DF97C',
  Sensor4: '#91C6F7',
  Sensor5: '#F76C6C',
};

/** The ground below freezing. */
const frostColor = '#E3F0FA';
/** The numbers at the ends of the lines have room beside the newest reading. */
const endRoom = 0.04;

/** The temperatures of the sensors named, in the farm's unit. */
export function sensorChart(
  entries: readonly SensorEntry[],
  names: readonly SensorName[],
  converters: Pick<Converters, 'calcDateTime' | 'getLabel' | 'measures'>,
): Chart {
  const { temperature } = converters.measures;
  const name = converters.getLabel('NAV_Temperaturen');
  const series = names.map((name) => ({
    name,
    kind: 'line' as const,
    axis: 0,
    color: sensorColors[name],
    end: name.replace('Sensor', ''),
    // Not every sensor is heard each time.
    isJoined: true as const,
    values: entries.map((entry) => temperature.shown(entry[name]) ?? null),
  }));
  const values = series.flatMap(({ values }) => values.filter((value) => value !== null));
  const least = values.reduce((least, value) => Math.min(least, value), Infinity);
  const from = Math.min(0, Math.floor(least / 5) * 5);
  const freezing = temperature.shown(0) ?? 0;
  const places = entries.map(({ timestamp }) => 1000 * timestamp);
  const [first = 0, last = 0] = [places[0], places.at(-1)];
  const timeOf = (place: number, form: string) => converters.calcDateTime(place / 1000, form);
  return {
    name,
    places,
    placeText: (place) => `${timeOf(place, 'shortdate')}\n${timeOf(place, 'shorttime')}`,
    facts: (index) => {
      const entry = entries[index];
      return [
        [converters.getLabel('time'), String(timeOf(places[index] ?? 0, 'shortdateshorttime'))],
        ...names.flatMap((name) => {
          const text = temperature.text(entry?.[name]);
          return text ? [[name, text] as const] : [];
        }),
      ];
    },
    below: {
      title: converters.getLabel('time'),
      isTime: true,
      hasTwoLines: true,
      to: last + endRoom * (last - first),
    },
    axes: [
      {
        side: 'right',
        title: name,
        from,
        unit: temperature.unit,
        bands: least < freezing ? [{ from, to: freezing, color: frostColor }] : [],
      },
    ],
    series,
    hasLegend: false,
  };
}
