/** The drawing of a forecast: how warm the milk is, and the clock times at which that changes. */
import {
  clockAfter,
  type HeatingMoment,
  type HeatingPoint,
} from '../../../../areas/taxis/heating-forecast';
import type { TaxiTimer } from '../../../../areas/taxis/taxi-timers';
import type { Chart, ChartFact } from '../../../../controls/chart/chart';
import type { Converters } from '../../../../core/format/converters';
import type { LabelKey } from '../../../../core/format/label-keys';

/** Clock times this close would touch on a phone. */
const tooClose = 20;
const endsThen = 2;

/** A point at which something begins or ends. */
type Turn = HeatingPoint & { moment: HeatingMoment };
const isTurn = (point: HeatingPoint): point is Turn => point.moment !== undefined;

export function forecastChart(
  points: readonly HeatingPoint[],
  { time, state, process }: TaxiTimer,
  converters: Pick<Converters, 'getLabel' | 'measures'>,
): Chart {
  const { temperature } = converters.measures;
  const getLabel = converters.getLabel.bind(converters);
  const isEnd = state === endsThen;
  const whole = points.at(-1)?.minutes ?? 0;

  const clockOf = ({ moment, minutes }: Turn): string => {
    if (!isEnd) return clockAfter(time, minutes);
    // When it has to begin is what one wants to know.
    if (moment === 'start') return clockAfter(time, -whole);
    return moment === 'end' ? `${getLabel('end')}: ${time}` : '';
  };
  const nameOf = ({ moment }: Turn): LabelKey => {
    if (moment !== 'end' || isEnd) return moment;
    return process === 2 ? 'heated' : 'target_temperature';
  };
  const shownOf = ({ temperature: value }: HeatingPoint) =>
    Math.round(temperature.shown(value) ?? 0);
  const degrees = points.map(shownOf);

  /** Two moments can be one, such as the end of heating and that of all. */
  const turnsAt = (place?: number) => points.filter(isTurn).filter((turn) => turn.place === place);
  const clockAt = (place?: number) => turnsAt(place).map(clockOf).find(Boolean);
  const marks = [...new Set(points.map(({ place }) => place))];
  const lines = new Map<number, string>();
  let last = { place: -Infinity, isBelow: false };
  for (const place of marks) {
    const clock = clockAt(place);
    if (!clock) continue;
    const isBelow = place - last.place < tooClose && !last.isBelow;
    lines.set(place, isBelow ? `\n${clock}` : clock);
    last = { place, isBelow };
  }

  return {
    name: getLabel('NAV_Temperaturen'),
    places: points.map(({ place }) => place),
    placeText: (place) => lines.get(place) ?? '',
    facts(index) {
      const place = points[index]?.place;
      const clock = clockAt(place);
      const facts = turnsAt(place).map((turn): ChartFact => {
        return [getLabel(nameOf(turn)), `${shownOf(turn)}\u00a0${temperature.unit}`];
      });
      return clock ? [...facts, [getLabel('time'), clock]] : facts;
    },
    below: { title: getLabel('time'), from: 0, to: 100, hasTwoLines: true, marks },
    axes: [
      {
        side: 'left',
        to: Math.max(10, ...degrees.map((value) => value + 1)),
        hidesEnd: true,
      },
    ],
    series: [
      {
        name: getLabel('NAV_Temperaturen'),
        kind: 'line',
        axis: 0,
        color: '#3c85c9',
        values: degrees,
        hasPoints: true,
      },
    ],
    hasStrip: false,
    hasLegend: false,
    isStill: true,
  };
}
