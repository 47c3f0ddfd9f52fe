/** A chart in the words of the library that draws it. */
import type { EChartsCoreOption } from 'echarts/core';
import {
  endsOf,
  fewMarks,
  placeAt,
  type Chart,
  type ChartAxis,
  type ChartFact,
  type ChartPart,
  type ChartSeries,
  type ChartValue,
} from './chart';
import { textColor } from './text-color';

export interface ChartFace {
  font: string;
  size: number;
  color: string;
  /** For what must be seen in the sun. */
  ink: string;
  line: string;
  /** What the chart stands on. */
  ground: string;
  isAnimated: boolean;
  /** Writes a number as the farm's language does. */
  write: (value: number) => string;
  tip: (title: string, facts: readonly ChartFact[]) => unknown;
}

/** A line has a small one of itself. */
const legendIcons: Partial<Record<ChartSeries['kind'], string>> = {
  area: 'roundRect',
  column: 'roundRect',
  marker: 'pin',
  range: 'roundRect',
};
const marker = { showSymbol: true, symbol: 'pin', symbolSize: 28, lineStyle: { width: 0 } };
const legendHeight = 36;
const legendLine = 24;
const stripHeight = 40;
const textLine = 18;

/** Texts are read from the chart when they are written: it may be another one by then. */
export function chartOptions(
  read: () => Chart,
  face: ChartFace,
  part: ChartPart = {},
): EChartsCoreOption & { series: object[] } {
  const chart = read();
  const { axes, below = {}, series, isStill, hasLegend = true, hasStrip = true } = chart;
  const { legendLines = 1 } = chart;
  const text = { fontFamily: face.font, fontSize: face.size, color: face.color };
  const isMarked = below.isTime ?? below.marks;
  const marks = below.marks && fewMarks(below.marks);
  /** Days are whole numbers; the ends of a magnified part are none. */
  const textAt = (value: number) =>
    isMarked || Number.isInteger(value) ? read().placeText(value) : '';
  const [from, to] = endsOf(chart);
  const strip = { color: chart.strip?.color ?? series[0]?.color, opacity: 0.6 };
  const isAbove = hasLegend === 'above';
  const legendRoom = hasLegend && !isAbove ? legendHeight : 8;

  return {
    animation: face.isAnimated && !isStill,
    animationDuration: 1000,
    textStyle: text,
    grid: {
      top: isAbove ? legendHeight + (legendLines - 1) * legendLine : 16,
      left: 8,
      right: 8,
      outerBoundsMode: 'same',
      bottom: legendRoom + (hasStrip ? stripHeight + 28 : 0),
    },
    legend: {
      show: Boolean(hasLegend),
      type: legendLines > 1 ? 'plain' : 'scroll',
      textStyle: text,
      ...(isAbove ? { top: 0 } : { bottom: 0 }),
      data: series.map(({ name, kind }) => ({ name, icon: legendIcons[kind] })),
    },
    tooltip: {
      show: chart.hasTip ?? true,
      trigger: 'axis',
      confine: true,
      textStyle: text,
      extraCssText: 'white-space: pre-line',
      formatter: (hovered: { axisValue: number }[]) => {
        const chart = read();
        const index = placeAt(chart.places, hovered[0]?.axisValue ?? NaN);
        const facts = index === undefined ? [] : chart.facts(index);
        return facts.length > 0 ? face.tip(chart.name, facts) : '';
      },
    },
    dataZoom: hasStrip
      ? {
          type: 'slider',
          bottom: legendRoom,
          height: stripHeight,
          brushSelect: false,
          startValue: part.from ?? from,
          endValue: part.to ?? to,
          labelFormatter: textAt,
          textStyle: text,
          dataBackground: { areaStyle: strip, lineStyle: strip },
          selectedDataBackground: { areaStyle: strip, lineStyle: strip },
        }
      : [],
    xAxis: {
      type: below.isTime ? 'time' : 'value',
      min: from,
      max: to,
      minInterval: 1,
      name: below.title,
      nameLocation: 'middle',
      nameGap: below.hasTwoLines ? 44 : 28,
      nameTextStyle: text,
      splitLine: { show: false },
      axisLine: { lineStyle: { color: face.color } },
      axisTick: { customValues: marks },
      axisLabel: {
        ...text,
        formatter: textAt,
        customValues: marks,
        hideOverlap: Boolean(below.isTime) || !below.hasTwoLines,
        lineHeight: textLine,
      },
      axisPointer: { snap: true },
    },
    yAxis: axes.map((axis, index) => axisOption(axis, index, axes, face, text)),
    series: [
      ...stripOption(chart),
      ...series.flatMap((one) => seriesOptions(one, chart.places, face)),
      ...axes.flatMap((axis, index) => bandsOption(axis, index)),
    ],
  };
}

/** The library fills the strip from the first series; this one is seen only there. */
function stripOption({ strip, places }: Chart): object[] {
  if (!strip) return [];
  const points = places.map((place, index) => [place, strip.values[index] ?? null]);
  const data = points.filter(([, value]) => value !== null);
  return [{ type: 'line', data, symbol: 'none', silent: true, lineStyle: { opacity: 0 } }];
}

function axisOption(
  { title, color, side, from = 0, to, hidesEnd, step, unit = '', isReversed }: ChartAxis,
  index: number,
  axes: readonly ChartAxis[],
  face: ChartFace,
  text: object,
): object {
  const own = { ...text, color: color ? textColor(color) : face.color };
  // Each further axis at the right stands beside the one before.
  const before = axes.slice(0, index).filter((axis) => axis.side === side).length;
  return {
    type: 'value',
    position: side,
    offset: before * (axes.some(({ title }) => title) ? 80 : 56),
    name: title,
    nameLocation: 'middle',
    nameRotate: side === 'left' ? 90 : -90,
    nameGap: 44,
    nameTextStyle: own,
    // At the edge, wherever place 0 lies.
    axisLine: { onZero: false },
    axisLabel: {
      ...own,
      // The library adds up the steps, which leaves digits like those of 3 * 0.2.
      formatter: (value: number) => face.write(Number(value.toPrecision(12))) + unit,
      showMaxLabel: hidesEnd ? false : undefined,
    },
    interval: step,
    splitLine: { show: index === 0, lineStyle: { color: face.line } },
    min: from === 'least' ? undefined : from,
    max: to,
    scale: from === 'least',
    inverse: isReversed,
  };
}

/** The library draws bands only for a series; this one has nothing else. */
function bandsOption({ bands = [] }: ChartAxis, index: number): object[] {
  const areas = bands.map(({ from, to, color }) => [
    { yAxis: from, itemStyle: { color } },
    { yAxis: to },
  ]);
  const markArea = { silent: true, data: areas };
  return bands.length > 0 ? [{ type: 'line', yAxisIndex: index, data: [], markArea }] : [];
}

function seriesOptions(series: ChartSeries, places: readonly number[], face: ChartFace): object[] {
  const { name, kind, axis, color, values, colors, width } = series;
  const dataOf = (read: (value: ChartValue) => ChartValue) =>
    values.map((value, index) => ({
      value: [places[index], read(value)],
      itemStyle: colors?.[index] && { color: colors[index] },
    }));
  const common = { name, yAxisIndex: axis, color, data: dataOf((value) => value) };
  const line = {
    ...common,
    type: 'line',
    connectNulls: series.isJoined,
    showSymbol: false,
    // Under a pointer lines would change places, and each go under its own edge.
    emphasis: { disabled: true },
  };
  switch (kind) {
    case 'column':
      return [{ ...common, type: 'bar', stack: String(axis), barWidth: width }];
    case 'marker':
      return [{ ...line, ...marker }];
    case 'range': {
      // The upper line stands on the lower one. Neither is seen, only what lies between them.
      const unseen = {
        ...line,
        stack: name,
        stackStrategy: 'all',
        lineStyle: { opacity: 0 },
        // Lines are drawn over it.
        z: 1,
      };
      return [
        { ...unseen, data: dataOf(lowOf) },
        { ...unseen, data: dataOf(heightOf), areaStyle: { opacity: 0.4 } },
      ];
    }
    case 'area':
    case 'line': {
      const cursor = series.hasPoints === 'handles' ? 'move' : 'default';
      const ring = { color: face.ground, borderColor: color, borderWidth: 2 };
      const points = series.point
        ? { showSymbol: true, symbol: series.point, symbolSize: sizeOf(values), itemStyle: ring }
        : series.hasPoints
          ? { showSymbol: true, symbol: 'circle', symbolSize: 14, itemStyle: ring, cursor }
          : lonePoints(series);
      return [
        ...edgeOption(series, line, face),
        {
          ...line,
          ...points,
          ...(series.end && {
            endLabel: endOption(series.end, color, face),
            labelLayout: { moveOverlap: 'shiftY' },
          }),
          lineStyle: { color, width: 2, type: series.isDashed ? 'dashed' : 'solid' },
          ...(series.isSmooth && { smooth: true }),
          areaStyle: kind === 'area' ? { color, opacity: 0.4 } : undefined,
        },
      ];
    }
  }
}

/** Drawn under the line itself. */
function edgeOption({ end }: ChartSeries, line: object, { ink }: ChartFace): object[] {
  return end ? [{ ...line, silent: true, lineStyle: { color: ink, width: 4 } }] : [];
}

const endOption = (formatter: string, backgroundColor: string, face: ChartFace) => ({
  show: true,
  formatter,
  // Over the end of the line: beside it stands the axis.
  distance: -14,
  color: face.ink,
  fontFamily: face.font,
  fontWeight: 'bold',
  backgroundColor,
  borderColor: face.ink,
  borderWidth: 1,
  borderRadius: 10,
  padding: [3, 6],
});

const pointSize = 8;
const mostPoints = 40;

/** Where there are many values, only some of them are marked. */
function sizeOf(
  values: ChartSeries['values'],
): (value: unknown, of: { dataIndex: number }) => number {
  const marked = values.flatMap((value, index) => (value === null ? [] : [index]));
  const step = Math.ceil(marked.length / mostPoints);
  const shown = new Set(marked.filter((_, at) => at % step === 0));
  return (_, { dataIndex }) => (shown.has(dataIndex) ? pointSize : 0);
}

const lowOf = (value: ChartValue) => (Array.isArray(value) ? Number(value[0]) : null);
const heightOf = (value: ChartValue) =>
  Array.isArray(value) ? Number(value[1]) - Number(value[0]) : null;

/** A value without a neighbour to which the line could lead is seen as a point. */
function lonePoints({ values, isJoined }: ChartSeries): object {
  const known = values.flatMap((value, index) => (value === null ? [] : [index]));
  const isAlone = (index: number, at: number) =>
    isJoined ? known.length === 1 : known[at - 1] !== index - 1 && known[at + 1] !== index + 1;
  const alone = new Set(known.filter(isAlone));
  if (alone.size === 0) return { showSymbol: false };
  return {
    showSymbol: true,
    symbolSize: (_: unknown, { dataIndex }: { dataIndex: number }) =>
      alone.has(dataIndex) ? 6 : 0,
  };
}
