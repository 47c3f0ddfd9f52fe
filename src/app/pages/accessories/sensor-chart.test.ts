import { expect, test } from 'vitest';
import { getSensorData, sensorNames, withNews } from '../../areas/accessories/sensor-commands';
import { testMeasures } from '../../testing/test-measures';
import { sensorChart } from './sensor-chart';

const read = (data: unknown) => getSensorData().read?.(data, {}) ?? [];
const entries = read([
  { timestamp: 200, Sensor1: 20, Sensor2: 0 },
  { timestamp: 100, Sensor1: -3.2, Sensor4: 'none' },
  { Sensor1: 5 },
]);

test.each([
  [{ temp: 13 }, [-3.2, 20], -5, [{ from: -5, to: 0 }]],
  [{ temp: 11 }, [26.2, 68], 0, [{ from: 0, to: 32 }]],
])(
  'with frost the ground is another one, in the farm’s unit: %j',
  (settings, values, from, bands) => {
    const converters = {
      calcDateTime: (seconds: number, form: string) => `${form} ${seconds}`,
      getLabel: (key: string) => key,
      measures: testMeasures(settings),
    };
    const chart = sensorChart(entries, sensorNames, converters);
    expect(chart.places).toEqual([100_000, 200_000]);
    expect(
      chart.series.map(({ values }) => values.filter((value) => value !== null).length),
    ).toEqual([2, 1, 0, 0, 0]);
    expect(chart.series[0]?.values).toEqual(values);
    expect(chart.axes[0]).toMatchObject({ from, bands });
    const warm = sensorChart(entries.slice(1), ['Sensor1'], converters);
    expect(warm.axes[0]).toMatchObject({ from: 0, bands: [] });
  },
);

test('of what is told later, a 0 is a sensor that was not heard', () => {
  const told = withNews(entries, { timestamp: 300, Sensor2: 0, Sensor3: 21.5 });
  expect(told.at(-1)).toEqual({ timestamp: 300, Sensor3: 21.5 });
  expect(withNews(entries, { Sensor3: 21.5 })).toEqual(entries);
  // The clock of a farm server that was without power.
  expect(withNews(entries, { timestamp: 5, Sensor3: 21.5 })).toEqual(entries);
  expect(withNews([], { timestamp: 300, Sensor3: 21.5 })).toEqual([]);
});
