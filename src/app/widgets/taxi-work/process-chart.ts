/** Level and temperature of a tank while its taxi works. */
import type { TaxiProcess } from '../../areas/taxis/process-records';
import type { Chart, ChartAxis, ChartValue } from '../../controls/chart/chart';
import type { Converters } from '../../core/format/converters';

/** Of both axes, so that they share their lines. */
const parts = 5;
/** °C that no taxi exceeds. */
const hottest = 100;
const fiveMinutes = 300;

/** The lowest end of an axis that its parts divide into round steps. */
export function scaleTo(value: number): Pick<ChartAxis, 'to' | 'step'> {
  const least = Math.max(value, 1) / parts;
  const size = 10 ** Math.floor(Math.log10(least));
  const step = size * ([1, 1.5, 2, 2.5, 3, 4, 5, 6, 8].find((one) => one * size >= least) ?? 10);
  return { to: step * parts, step };
}

interface Line {
  name: string;
  color: string;
  side: ChartAxis['side'];
  values: readonly ChartValue[];
  unit: string;
  /** Between a number and the unit. */
  gap: string;
  scale: Pick<ChartAxis, 'to' | 'step'>;
}

export interface ProcessChartOptions {
  converters: Converters;
  /** What the taxi does. */
  name: string;
  /** In litres. */
  tankSize?: number;
  /** There is room for what the axes are called. */
  hasTitles: boolean;
}

/**
 * Its axes are there from the first reading on and stay: they reach over the time that the work will
 * take, and up to what the tank holds.
 */
export function processChart(
  { end = 0, process_data, start }: Pick<TaxiProcess, 'start' | 'end' | 'process_data'>,
  { converters, hasTitles, name, tankSize }: ProcessChartOptions,
): Chart {
  const { temperature, volume } = converters.measures;
  const time = converters.getLabel('time');
  const from = start ?? process_data[0]?.timestamp ?? end;
  const last = Math.max(end, process_data.at(-1)?.timestamp ?? 0, from + 1);
  const levels = process_data.map(({ pressure }) => volume.shown(pressure) ?? null);
  const degrees = process_data.map(({ pot_c }) => temperature.shown(pot_c) ?? null);
  const highest = Math.max(volume.shown(tankSize) ?? 0, ...levels.map(Number));
  const lines: readonly [Line, Line] = [
    {
      name: converters.getLabel('fill_level'),
      color: '#7CB5EC',
      side: 'left',
      values: levels,
      unit: volume.unit,
      gap: ' ',
      scale: scaleTo(highest),
    },
    {
      name: converters.getLabel('NAV_Temperaturen'),
      color: '#F15C80',
      side: 'right',
      values: degrees,
      unit: temperature.unit,
      gap: '',
      scale: scaleTo(temperature.shown(hottest) ?? hottest),
    },
  ];
  return {
    name,
    places: process_data.map(({ timestamp }) => timestamp * 1000),
    placeText: (place) => String(converters.calcDateTime(place / 1000, 'shorttime')),
    facts(index) {
      const { timestamp, pressure, pot_c } = process_data[index] ?? {};
      if (timestamp === undefined) return [];
      return [
        [time, String(converters.calcDateTime(timestamp, 'time'))],
        [lines[0].name, volume.text(pressure)],
        [lines[1].name, temperature.text(pot_c)],
      ];
    },
    below: {
      title: hasTitles ? time : undefined,
      isTime: true,
      from: from * 1000,
      to: Math.ceil(last / fiveMinutes) * fiveMinutes * 1000,
    },
    axes: lines.map(({ name, color, side, unit, gap, scale }) => ({
      color,
      side,
      title: hasTitles ? name : undefined,
      unit: gap + unit,
      ...scale,
    })),
    series: lines.map(({ name, unit, color, values }, axis) => ({
      name: `${name} (${unit})`,
      kind: 'line',
      axis,
      color,
      values,
    })),
    hasStrip: false,
  };
}
