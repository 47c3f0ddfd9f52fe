/** What a chart shows, whatever draws it: several series over the same days or moments. */
export interface Chart {
  /** What it is about; heads the table too. */
  name: string;
  /** Where the values stand on the axis, in ascending order. */
  places: readonly number[];
  /** A place as it is written below the axis. */
  placeText: (index: number) => string;
  /** All that is known of one place, each with its unit: for the tooltip, and a row of the table. */
  facts: (index: number) => readonly ChartFact[];
  axes: readonly ChartAxis[];
  /** The first one is also drawn small in the strip by which one zooms. */
  series: readonly ChartSeries[];
}

export type ChartFact = readonly [name: string, value: string];

export interface ChartAxis {
  title?: string;
  /** Where it belongs to one series. */
  color?: string;
  side: 'left' | 'right';
}

export interface ChartSeries {
  name: string;
  kind: 'column' | 'line';
  /** Index of its axis. */
  axis: number;
  color: string;
  /** One for each place; null leaves a gap. */
  values: readonly (number | null)[];
  /** Of single columns. */
  colors?: readonly (string | undefined)[];
  /** Px of a column. */
  width?: number;
}

/** The first place at or behind a value of the axis; none behind the last. */
export function placeAt(places: readonly number[], value: number): number | undefined {
  const index = places.findIndex((place) => place >= value);
  return index < 0 ? undefined : index;
}
