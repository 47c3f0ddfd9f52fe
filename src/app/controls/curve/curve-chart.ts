/** What the drawing of a curve shows: its line, the rest of a mix, and what it is compared with. */
import { pointsToDays } from '../../areas/curves/points-to-days';
import type { Converters } from '../../core/format/converters';
import type { Measure } from '../../core/format/measures';
import type { Chart, ChartFact, ChartSeries } from '../chart/chart';
import { mostDecimals, type Curve, type CurveRules, type Spot } from './curve';
import { roundUp, type Axes } from './curve-hand';

/** Another curve beside the one that is edited. */
export interface CurveBeside {
  name: string;
  color: string;
  curve: Curve;
  measure: Measure;
  /** It says how far the edited curve may be missed, and is drawn as a band around that. */
  isTolerance?: boolean;
}

export interface CurveToDraw {
  name: string;
  color: string;
  curve: Curve;
  rules: CurveRules;
  beside: readonly CurveBeside[];
}

/** All curves go on as they end, out of sight. */
const farAway = 300;
const restColor = '#cecece';

/** The points of a curve as they are shown. */
export const spotsOf = (curve: Curve, measure: Measure): Spot[] =>
  curve.map(({ day, value }) => ({ day, value: measure.shown(value) ?? 0 }));

/** Until here the curves have something to show. */
export const lastShownDay = (beside: readonly CurveBeside[]): number =>
  Math.max(10, ...beside.map(({ curve }) => (curve.at(-1)?.day ?? 0) + 10));

export function curveChart(
  { name, color, curve, rules, beside }: CurveToDraw,
  axes: Axes,
  converters: Pick<Converters, 'getLabel' | 'writeDecimals'>,
  isReadonly: boolean,
): Chart {
  const { measure, words } = rules;
  const label = converters.getLabel.bind(converters);
  const rest = words.rest && label(words.rest);
  const own = spotsOf(curve, measure);
  const lines = beside.filter(({ isTolerance }) => !isTolerance);
  const bands = beside
    .filter(({ isTolerance }) => isTolerance)
    .map((band) => ({
      ...band,
      widths: pointsToDays(band.curve).map((w) => band.measure.shown(w)),
    }));
  const days = [curve, ...lines.map((line) => line.curve)].flat().map(({ day }) => day);
  const places = [...new Set([...days, farAway])].sort((a, b) => a - b);

  const onPlaces = (spots: readonly Spot[]) => {
    const values = new Map(spots.map(({ day, value }) => [day, value]));
    return places.map(
      (day) => values.get(day) ?? (day === farAway ? spots.at(-1)?.value : undefined) ?? null,
    );
  };
  const values = onPlaces(own);
  const around = (widths: readonly (number | undefined)[]) =>
    values.map((value, at) => {
      const width = widths[places[at] ?? 0] ?? 0;
      return value === null ? null : ([value - width, value + width] as const);
    });

  const written = (value: number) => converters.writeDecimals(Number(value.toFixed(mostDecimals)));
  const factsOn = (day: number): ChartFact[] => {
    const point = curve.find((point) => point.day === day);
    const others = lines.flatMap((line): ChartFact[] => {
      const theirs = line.curve.find((point) => point.day === day);
      return theirs ? [[line.name, line.measure.text(theirs.value)]] : [];
    });
    if (!point) return others;
    const facts: ChartFact[] = [[rest ? name : label('amount'), measure.text(point.value)]];
    if (rest) facts.push([rest, measure.text(100 - point.value)]);
    const value = measure.shown(point.value) ?? 0;
    const within = bands.map((band): ChartFact => {
      const width = band.widths[day] ?? 0;
      const [low, high] = [value - width, value + width].map(written);
      return [band.name, `${low} – ${high}\u00a0${measure.unit}`];
    });
    return [...facts, ...others, ...within];
  };

  const series: ChartSeries[] = [
    {
      name,
      kind: rest ? 'area' : 'line',
      axis: 0,
      color,
      values,
      isJoined: true,
      hasPoints: isReadonly ? true : 'handles',
    },
    ...bands.map((band): ChartSeries => ({
      name: band.name,
      kind: 'range',
      axis: 0,
      color: band.color,
      values: around(band.widths),
      isJoined: true,
    })),
    ...lines.map((line): ChartSeries => ({
      name: line.name,
      kind: 'line',
      axis: 1,
      color: line.color,
      values: onPlaces(spotsOf(line.curve, line.measure)),
      isJoined: true,
      isDashed: true,
    })),
  ];
  if (rest) {
    // Its part is the ground above the area; this one names it.
    const values = places.map(() => null);
    series.push({ name: rest, kind: 'area', axis: 0, color: restColor, values });
  }
  const highest = Math.max(
    0,
    ...lines.flatMap((line) => spotsOf(line.curve, line.measure)).map(({ value }) => value),
  );
  const secondEnd = highest > 0 ? roundUp(1.1 * highest) : 1;
  const whole = { from: 0, to: 100, color: restColor };
  return {
    name,
    places,
    series,
    placeText: String,
    facts: (index) => {
      const day = places[index] ?? farAway;
      const facts = day === farAway ? [] : factsOn(day);
      return facts.length > 0 ? [[label('day'), String(day)], ...facts] : [];
    },
    below: { title: label(words.day), from: 0, to: axes.day },
    axes: [
      { side: 'left', to: axes.value, bands: rest ? [whole] : undefined },
      ...(rest ? [{ side: 'right', to: 100, isReversed: true } as const] : []),
      ...(lines.length > 0 ? [{ side: 'right', to: secondEnd } as const] : []),
    ],
    hasStrip: false,
    hasLegend: false,
    isStill: true,
  };
}
