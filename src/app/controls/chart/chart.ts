import { sameJson } from '../../core/store/tables';

/** What a chart shows, whatever draws it: several series over the same days or moments. */
export interface Chart {
  /** What it is about; heads the table too. */
  name: string;
  /** Where values stand on the axis below, in ascending order: days, numbers, or moments in ms. */
  places: readonly number[];
  /** What is written below the axis at a place, and between two of them where there is room. */
  placeText: (place: number) => string;
  /**
   * All that is known of one place, each with its unit: for the tooltip, and a row of the table. Where
   * nothing is, there is neither.
   */
  facts: (index: number) => readonly ChartFact[];
  /** The axis below, where it is not to run from the first place to the last. */
  below?: ChartBelow;
  axes: readonly ChartAxis[];
  series: readonly ChartSeries[];
  /** What is drawn small in the strip by which one zooms, where it is not the first of the series. */
  strip?: { color: string; values: readonly (number | null)[] };
  /** One zooms with it; most charts have it. */
  hasStrip?: false;
  /** Below when not given. */
  hasLegend?: false | 'above';
  /** Of a legend above, where one line does not hold it; else it turns its pages. */
  legendLines?: number;
  /** Tells the facts of a place where one points. */
  hasTip?: boolean;
  /** Changes are drawn at once, for what follows the hand. */
  isStill?: true;
}

export type ChartFact = readonly [name: string, value: string];

export interface ChartBelow {
  title?: string;
  from?: number;
  to?: number;
  /** Places are moments: full hours and days are marked. */
  isTime?: true;
  /** The only places to be marked, as far as there is room. */
  marks?: readonly number[];
  /** The page writes on both. But for moments no mark is left out: those that would touch stand below. */
  hasTwoLines?: true;
}

export interface ChartAxis {
  title?: string;
  /** Where it belongs to one series. Its figures take a shade that can be read. */
  color?: string;
  side: 'left' | 'right';
  /** From 0 when not given; from the least value on `'least'`. */
  from?: number | 'least';
  /** As far as the values need when not given. */
  to?: number;
  /** Its end is an odd number, which would stand too close to the last mark. */
  hidesEnd?: true;
  /** How far apart its marks are, where they are to meet those of another axis. */
  step?: number;
  /** Written behind each mark, as it stands. */
  unit?: string;
  /** Its least value is at the top. */
  isReversed?: true;
  bands?: readonly ChartBand[];
}

/** Values with a meaning of their own, such as "too high". */
export interface ChartBand {
  from: number;
  to: number;
  color: string;
}

export interface ChartSeries {
  name: string;
  /** An area is filled down to the axis, a range between two values of each place. */
  kind: 'column' | 'line' | 'area' | 'range' | 'marker';
  /** Index of its axis. */
  axis: number;
  color: string;
  /** One for each place; null leaves a gap. */
  values: readonly ChartValue[];
  /** Leads across gaps. */
  isJoined?: true;
  isDashed?: true;
  /** Stands at the end of a line and tells it from the others. A dark edge makes pale colours visible. */
  end?: string;
  /** A ring around each value of a line, as a handle where the page lets one drag it. */
  hasPoints?: true | 'handles';
  /** Small marks of their own, by which lines are told apart without their colours. */
  point?: 'circle' | 'diamond' | 'triangle' | 'rect';
  /** A curve through its values. */
  isSmooth?: true;
  /** Of single columns. */
  colors?: readonly (string | undefined)[];
  /** Px of a column. */
  width?: number;
}

export type ChartValue = number | readonly [low: number, high: number] | null;

/** More marks than these nobody can read, and some machine may tell a value as high as the sky. */
const mostSteps = 40;
const mostMarks = 500;

/** Full hundreds, say, from below the first value to above the last one; full thousands if these are too many. */
export function marksBetween(from: number, to: number, step: number): number[] {
  if ((to - from) / step > mostSteps) return marksBetween(from, to, 10 * step);
  const first = Math.floor(from / step);
  return Array.from({ length: Math.ceil(to / step) - first + 1 }, (_, at) => (first + at) * step);
}

/** Of marks at places of their own every second one, or fewer, where there are too many. */
export function fewMarks(marks: readonly number[]): readonly number[] {
  const step = Math.ceil(marks.length / mostMarks);
  return step > 1 ? marks.filter((_, at) => at % step === 0) : marks;
}

/** The first place at or behind a value of the axis; none behind the last. */
export function placeAt(places: readonly number[], value: number): number | undefined {
  const index = places.findIndex((place) => place >= value);
  return index < 0 ? undefined : index;
}

/** Both ends of the axis below. Columns at its ends are seen whole. */
export function endsOf({ places, below = {} }: Chart): [from: number, to: number] {
  const [first = 0] = places;
  const last = places.at(-1) ?? first;
  const margin = below.isTime ? (last - first) / 100 : 0.5;
  return [below.from ?? first - margin, below.to ?? last + margin];
}

/** What one has magnified; an end that is missing is the end of the axis, which moves with it. */
export interface ChartPart {
  from?: number;
  to?: number;
}

/** The strip tells its ends in percent. */
export function partOf(chart: Chart, start: number, end: number): ChartPart {
  const [from, to] = endsOf(chart);
  const at = (percent: number) => from + ((to - from) * percent) / 100;
  return { from: start > 0 ? at(start) : undefined, to: end < 100 ? at(end) : undefined };
}

/**
 * Whether both give one picture. Places that a chart marks have texts of their own; any other text
 * depends on language or units, and so differs at every place.
 */
export function looksAlike(a: Chart, b: Chart): boolean {
  return sameJson(pictureOf(a), pictureOf(b));
}

function pictureOf({ placeText, facts, ...data }: Chart): unknown {
  const { below, places } = data;
  const { marks = [places[0] ?? 0] } = below ?? {};
  return [data, marks.map(placeText), places.length && facts(0)];
}
