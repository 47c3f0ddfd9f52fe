/** The drawing of a forecast: how warm the milk is, and the clock times at which that changes. */
import {
  clockAfter,
  type HeatingMoment,
  type HeatingPoint,
} from '../../../areas/taxis/heating-forecast';
import type { TaxiTimer } from '../../../areas/taxis/taxi-timers';
import type { Chart, ChartFact } from '../../../controls/chart/chart';
import type { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';

/** Clock times this close would touch on a phone. */
const tooClose = 20;
const endsThen = 2;

export function forecastChart(
  points: readonly HeatingPoint[],
  { time, state, process }: TaxiTimer,
  converters: Converters,
): Chart {
  const { temperature } = converters.measures;
  const getLabel = converters.getLabel.bind(converters);
  const isEnd = state === endsThen;
  const whole = points.at(-1)?.minutes ?? 0;

  const clockOf = ({ moment, minutes }: HeatingPoint): string => {
    if (!moment) return '';
    if (!isEnd) return clockAfter(time, minutes);
    // When it has to begin is what one wants to know.
    if (moment === 'start') return clockAfter(time, -whole);
    return moment === 'end' ? `${getLabel('end')}: ${time}` : '';
  };
  const nameOf = (moment: HeatingMoment): LabelKey => {
    if (moment !== 'end' || isEnd) return moment;
    return process === 2 ? 'heated' : 'target_temperature';
  };
  const degrees = points.map(({ temperature: value }) => Math.round(temperature.shown(value) ?? 0));
  const clocks = new Map(
    points.toReversed().map((point) => [point.place, clockOf(point)] as const),
  );

  const marks = [...clocks].filter(([, clock]) => clock).toSorted(([a], [b]) => a - b);
  const lines = new Map<number, string>();
  let last = { place: -Infinity, isBelow: false };
  for (const [place, clock] of marks) {
    const isBelow = place - last.place < tooClose && !last.isBelow;
    lines.set(place, isBelow ? `\n${clock}` : clock);
    last = { place, isBelow };
  }

  return {
    name: getLabel('NAV_Temperaturen'),
    places: points.map(({ place }) => place),
    placeText: (place) => lines.get(place) ?? '',
    facts(index) {
      const point = points[index];
      if (!point?.moment) return [];
      const value = `${degrees[index]}\u00a0${temperature.unit}`;
      const clock = clockOf(point);
      const facts: ChartFact[] = [[getLabel(nameOf(point.moment)), value]];
      return clock ? [...facts, [getLabel('time'), clock]] : facts;
    },
    below: {
      ...{ title: getLabel('time'), from: 0, to: 100, hasTwoLines: true },
      marks: marks.map(([place]) => place),
    },
    axes: [
      {
        side: 'left',
        to: Math.max(10, ...degrees.map((value) => value + 1)),
        hidesEnd: true,
      },
    ],
    series: [
      {
        ...{ name: getLabel('NAV_Temperaturen'), kind: 'line', axis: 0, color: '#3c85c9' },
        ...{ values: degrees, hasPoints: true },
      },
    ],
    ...{ hasStrip: false, hasLegend: false, isStill: true },
  };
}
