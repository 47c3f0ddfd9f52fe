import { expect, test } from 'vitest';
import { partOf, type Chart, type ChartFact, type ChartPart } from './chart';
import { chartOptions } from './chart-options';

const chart: Chart = {
  name: 'Calf 7',
  places: [3, 4, 7],
  placeText: (place) => `day ${place}`,
  facts: (index) => [
    ['Name', 'Berta'],
    ['Place', String(index)],
  ],
  axes: [{ side: 'left' }, { side: 'right', color: 'blue' }, { side: 'right' }],
  series: [
    { name: 'drunk', kind: 'column', axis: 0, color: 'green', values: [1, 2, 3] },
    { name: 'weight', kind: 'line', axis: 2, color: 'brown', values: [40, null, null] },
  ],
};
const face = {
  font: 'sans',
  size: 14,
  color: 'black',
  ink: 'black',
  line: 'grey',
  ground: 'white',
  isAnimated: false,
  write: String,
  tip: (title: string, facts: readonly ChartFact[]) =>
    `${title}: ${facts.map((fact) => fact.join(' ')).join(', ')}`,
};

interface Options {
  tooltip: { formatter: (hovered: { axisValue: number }[]) => string };
  xAxis: { axisLabel: { formatter: (value: number) => string } };
  yAxis: { offset: number; axisLabel: { formatter: (value: number) => string } }[];
  dataZoom: { startValue: number; endValue: number };
  series: {
    data: { value: [number, number | null] }[];
    showSymbol?: boolean;
    symbolSize?: number | ((value: unknown, of: { dataIndex: number }) => number);
  }[];
}
const optionsOf = (shown: Chart, part?: ChartPart) =>
  chartOptions(() => shown, face, part) as unknown as Options;

test('only whole days are named, and a tooltip tells of the place it stands at', () => {
  const { tooltip, xAxis } = optionsOf(chart);
  expect([3, 5, 7.5].map(xAxis.axisLabel.formatter)).toEqual(['day 3', 'day 5', '']);
  expect(tooltip.formatter([{ axisValue: 4 }])).toBe('Calf 7: Name Berta, Place 1');
});

test('an axis counts in its steps, without the digits that computers add to their sums', () => {
  const [axis] = optionsOf(chart).yAxis;
  expect([0.1 + 0.2, 3 * 0.2, 1250].map((value) => axis?.axisLabel.formatter(value))).toEqual([
    '0.3',
    '0.6',
    '1250',
  ]);
});

test('axes of one side stand beside each other, and a weighing without neighbours is seen', () => {
  const options = optionsOf(chart);
  expect(options.yAxis.map(({ offset }) => offset)).toEqual([0, 0, 56]);
  expect(options.series[1]).toMatchObject({ showSymbol: true });
  expect(options.series[1]?.data.map(({ value }) => value)).toEqual([
    [3, 40],
    [4, null],
    [7, null],
  ]);
});

test('a magnified part stays while days are added, and ends with the last day if it did', () => {
  const longer = { ...chart, places: [3, 4, 7, 20] };
  const zoomOf = (start: number, end: number) => {
    const { startValue, endValue } = optionsOf(longer, partOf(chart, start, end)).dataZoom;
    return [startValue, endValue];
  };
  expect(zoomOf(20, 80)).toEqual([3.5, 6.5]);
  expect(zoomOf(50, 100)).toEqual([5, 20.5]);
  expect(zoomOf(0, 50)).toEqual([2.5, 5]);
});

test('a range stands on its lower end, also below zero', () => {
  const values = [[-1, 2], null, [4, 5]] as const;
  const range = { name: 'Usual', kind: 'range', axis: 0, color: 'blue', values } as const;
  const { series } = optionsOf({ ...chart, series: [range] });
  expect(series.map(({ data }) => data.map(({ value }) => value[1]))).toEqual([
    [-1, null, 4],
    [3, null, 1],
  ]);
});

test('a value between gaps is a point, and no other one is', () => {
  const sizesOf = (...values: (number | null)[]) => {
    const line = { name: 'speed', kind: 'line', axis: 0, color: 'blue', values } as const;
    const [{ symbolSize: size, showSymbol } = {}] = optionsOf({
      ...chart,
      places: [...values.keys()],
      series: [line],
    }).series;
    return values.map((_, dataIndex) =>
      showSymbol && typeof size === 'function'
        ? size(null, { dataIndex }) > 0
        : Boolean(showSymbol),
    );
  };
  expect(sizesOf(1, 2, 3, null, 4, null, 5, 6, 7)).toEqual(
    [0, 0, 0, 0, 1, 0, 0, 0, 0].map(Boolean),
  );
  expect(sizesOf(7, null, 8, 9, 8, null, 7)).toEqual([1, 0, 0, 0, 0, 0, 1].map(Boolean));
});
