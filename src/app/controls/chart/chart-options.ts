/** A chart in the words of the library that draws it. */
import type { EChartsCoreOption } from 'echarts/core';
import { placeAt, type Chart, type ChartSeries } from './chart';

export interface ChartFace {
  font: string;
  size: number;
  color: string;
  line: string;
  isAnimated: boolean;
  /** Writes a number as the farm's language does. */
  write: (value: number) => string;
}

export function chartOptions(chart: Chart, face: ChartFace): EChartsCoreOption {
  const { places, placeText, axes, series } = chart;
  const text = { fontFamily: face.font, fontSize: face.size, color: face.color };
  const textAt = (value: number) => {
    const index = placeAt(places, value);
    return index === undefined ? '' : placeText(index);
  };
  const [first = 0] = places;
  const last = places.at(-1) ?? 0;
  const strip = { color: series[0]?.color, opacity: 0.6 };
  // Each further axis at the right stands beside the one before.
  const offsetOf = (index: number) =>
    axes.slice(0, index).filter(({ side }) => side === axes[index]?.side).length *
    (axes.some(({ title }) => title) ? 80 : 56);

  return {
    animation: face.isAnimated,
    animationDuration: 1000,
    textStyle: text,
    grid: { top: 16, bottom: 104, left: 8, right: 8, outerBoundsMode: 'same' },
    legend: { type: 'scroll', bottom: 0, textStyle: text, data: series.map(({ name }) => name) },
    tooltip: {
      trigger: 'axis',
      // Drawn, not written into the page: what the farm has named stays text.
      renderMode: 'richText',
      confine: true,
      textStyle: text,
      formatter: (hovered: { axisValue: number }[]) => {
        const index = placeAt(places, hovered[0]?.axisValue ?? NaN);
        return index === undefined ? '' : tooltipOf(chart, index);
      },
    },
    dataZoom: {
      type: 'slider',
      bottom: 36,
      height: 40,
      brushSelect: false,
      labelFormatter: (value: number) => textAt(value),
      textStyle: text,
      dataBackground: { areaStyle: strip, lineStyle: strip },
      selectedDataBackground: { areaStyle: strip, lineStyle: strip },
    },
    xAxis: {
      type: 'value',
      min: first - 0.5,
      max: last + 0.5,
      minInterval: 1,
      splitLine: { show: false },
      axisLine: { lineStyle: { color: face.color } },
      axisLabel: { ...text, formatter: textAt, hideOverlap: true, showMinLabel: false },
      axisPointer: { snap: true },
    },
    yAxis: axes.map(({ title, color = face.color, side }, index) => ({
      type: 'value',
      position: side,
      offset: offsetOf(index),
      name: title,
      nameLocation: 'middle',
      nameRotate: side === 'left' ? 90 : -90,
      nameGap: 44,
      nameTextStyle: { ...text, color },
      axisLabel: { ...text, color, formatter: face.write },
      splitLine: { show: index === 0, lineStyle: { color: face.line } },
      min: 0,
    })),
    series: series.map((one) => seriesOption(one, places)),
  };
}

function seriesOption(series: ChartSeries, places: readonly number[]): object {
  const { name, kind, axis, color, values, colors, width } = series;
  const isColumn = kind === 'column';
  return {
    name,
    type: isColumn ? 'bar' : 'line',
    yAxisIndex: axis,
    color,
    ...(isColumn
      ? { stack: String(axis), barWidth: width }
      : { showSymbol: isSparse(values), symbolSize: 6, lineStyle: { width: 2 } }),
    data: values.map((value, index) => ({
      value: [places[index], value],
      itemStyle: colors?.[index] && { color: colors[index] },
    })),
  };
}

/** Most points have no neighbour to which a line could lead. */
const isSparse = (values: ChartSeries['values']) =>
  2 * values.filter((value) => value === null).length > values.length;

/** Braces would style the text. */
const plain = (text: string) => text.replace(/[{}]/g, '');

function tooltipOf({ name, facts }: Chart, index: number): string {
  const lines = facts(index).map(([fact, value]) => `${fact}: ${value}`);
  return plain([name, ...lines].join('\n'));
}
