import { expect, test } from 'vitest';
import { forecastOf, type HeatingTask } from '../../../../areas/taxis/heating-forecast';
import { testMeasures } from '../../../../testing/test-measures';
import { forecastChart } from './forecast-chart';

const words = { getLabel: (key: string) => key, measures: testMeasures() };
const hour = { process: 1, start: 30, litres: 100 };
const tank = {
  cooling: [{ from: 0, to: 70, least: 0, most: 200, factors: [0, 0, 60] }],
  heating: 2,
} as const;

/** What stands below the axis at each mark, and what one is told there. */
function read(task: HeatingTask, state: number): string[] {
  const points = forecastOf(task, tank) ?? [];
  const timer = { time: '06:00', utc_timestamp: 0, state, process: task.process };
  const { below, facts, places, placeText } = forecastChart(points, timer, words);
  return (below?.marks ?? []).map((place) => {
    const told = facts(places.indexOf(place)).map(([name]) => name);
    return [place, placeText(place).trim() || '-', ...told].join(' ');
  });
}

test.each([
  [
    'each turn has its mark, with a time where one is known',
    ...[2, 40],
    [
      ...['0 -', '5 04:15 start time', '26 - heated', '77 - end_of_heating'],
      ...['95 end: 06:00 end time', '100 -'],
    ],
  ],
  [
    'a programme that ends with its rest tells its end all the same',
    ...[2, 65],
    ['0 -', '5 04:35 start time', '31 - heated', '95 end: 06:00 end_of_heating end time', '100 -'],
  ],
  [
    'and what the milk has then',
    ...[1, 65],
    [
      ...['0 -', '5 06:00 start time', '31 06:25 heated time'],
      ...['95 07:25 end_of_heating target_temperature time', '100 -'],
    ],
  ],
] as [string, number, number, string[]][])('%s', (_, state, target, expected) => {
  expect(read({ ...hour, target }, state)).toEqual(expected);
});
