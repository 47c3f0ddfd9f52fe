import { expect, test } from 'vitest';
import type { Chart } from './chart';
import { chartOptions } from './chart-options';

const chart: Chart = {
  name: 'Calf 7',
  places: [3, 4, 7],
  placeText: (index) => `day ${index}`,
  facts: (index) => [
    ['Name', '{big|Berta}'],
    ['Place', String(index)],
  ],
  axes: [{ side: 'left' }, { side: 'right', color: 'blue' }, { side: 'right' }],
  series: [
    { name: 'drunk', kind: 'column', axis: 0, color: 'green', values: [1, 2, 3] },
    { name: 'weight', kind: 'line', axis: 2, color: 'brown', values: [40, null, null] },
  ],
};
const face = {
  ...{ font: 'sans', size: 14, color: 'black', line: 'grey', isAnimated: false },
  write: String,
};

interface Options {
  tooltip: { formatter: (hovered: { axisValue: number }[]) => string };
  xAxis: { axisLabel: { formatter: (value: number) => string } };
  yAxis: { offset: number }[];
  series: { data: { value: [number, number | null] }[]; showSymbol?: boolean }[];
}
const options = chartOptions(chart, face) as unknown as Options;

test('a place between two days belongs to the later one', () => {
  const { formatter } = options.xAxis.axisLabel;
  expect([3, 5, 7, 8].map(formatter)).toEqual(['day 0', 'day 2', 'day 2', '']);
  // What the farm has named styles no text.
  expect(options.tooltip.formatter([{ axisValue: 4 }])).toBe('Calf 7\nName: big|Berta\nPlace: 1');
});

test('axes of one side stand beside each other, and a weighing without neighbours is seen', () => {
  expect(options.yAxis.map(({ offset }) => offset)).toEqual([0, 0, 56]);
  expect(options.series[1]).toMatchObject({ showSymbol: true });
  expect(options.series[1]?.data.map(({ value }) => value)).toEqual([
    [3, 40],
    [4, null],
    [7, null],
  ]);
});
