/** The dosings of a milk taxi as columns, with the temperature of the milk and what happened meanwhile. */
import {
  temperaturesOf,
  type Dosing,
  type EventAndNoteEntry,
} from '../../areas/taxis/process-detail';
import type { Chart, ChartFact, ChartSeries } from '../../controls/chart/chart';
import type { Config } from '../../core/app/config';
import type { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { scaleTo } from './process-chart';

/** What was left is taken off already. */
export interface Dosings {
  dosings: readonly Dosing[];
  events_and_notes: readonly EventAndNoteEntry[];
  /** All went to one box: its columns show what was left too. Writes when something was, in seconds. */
  ofBox?: (timestamp: number) => string;
}

export interface DosingChartOptions {
  converters: Pick<Converters, 'calcDateTime' | 'getLabel' | 'measures'>;
  /** In px. */
  columnWidth: number;
  /** There is room for what the axes are called, and for the legend in one line. */
  hasTitles: boolean;
}

const columnWidths = { xl: 8, lg: 7, md: 6, sm: 5, xs: 4 };

/** As the window wants it. */
export function dosingOptions(config: Config, converters: Converters): DosingChartOptions {
  const size = config.window_size();
  const hasTitles = size === 'lg' || size === 'xl';
  return { converters, columnWidth: columnWidths[size], hasTitles };
}

/** Above the highest column there is room for what happened. */
const headroom = 1.15;

interface Row {
  /** In ms. */
  place: number;
  dosing?: Dosing;
  celsius?: number;
  notes: string[];
}

/** What happened at the second of a dosing stands with it. Two dosings never share a place. */
function rowsOf({ dosings, events_and_notes }: Dosings): Row[] {
  const temperatures = temperaturesOf(dosings);
  const rows = new Map<number, Row>();
  dosings.forEach((dosing, at) => {
    let place = dosing.timestamp * 1000;
    while (rows.has(place)) place++;
    rows.set(place, { place, dosing, celsius: temperatures[at], notes: [] });
  });
  for (const { timestamp, label } of events_and_notes) {
    const place = timestamp * 1000;
    const row = rows.get(place) ?? { place, notes: [] };
    row.notes.push(label);
    rows.set(place, row);
  }
  return [...rows.values()].sort((a, b) => a.place - b.place);
}

export function dosingChart(
  { dosings, events_and_notes, ofBox }: Dosings,
  { converters, columnWidth, hasTitles }: DosingChartOptions,
): Chart {
  const { milk, temperature } = converters.measures;
  const label = (key: LabelKey) => converters.getLabel(key);
  // The page of a box also tells how much was given.
  const actual = label(ofBox ? 'actual_drunk' : 'sum_milk_day');
  const rows = rowsOf({ dosings, events_and_notes });
  const places = rows.map(({ place }) => place);
  const rowAt = new Map(rows.map((row) => [row.place, row]));

  const amounts = (amountOf: (dosing: Dosing) => number | undefined) =>
    rows.map(({ dosing }) => (dosing && milk.shown(amountOf(dosing))) ?? null);
  const left = ({ remaining_amount = 0 }: Dosing) => (ofBox ? remaining_amount : 0);
  const missing = (dosing: Dosing) =>
    Math.max(0, dosing.target_amount - dosing.amount - left(dosing));
  const intoBox =
    (amountOf: (dosing: Dosing) => number) =>
    (dosing: Dosing): number | undefined =>
      dosing.box_number ? amountOf(dosing) : undefined;
  const heights = dosings.map(
    (dosing) => dosing.amount + left(dosing) + (dosing.box_number ? missing(dosing) : 0),
  );
  const top = milk.shown(Math.max(0, ...heights)) ?? 0;

  const timeText = (time: number, format: string) =>
    String(converters.calcDateTime(Math.floor(time / 1000), format) || '');
  const momentText = (time: number) =>
    ofBox?.(Math.floor(time / 1000)) ?? timeText(time, 'datetime');
  const factsOf = (dosing: Dosing, celsius: number | undefined): ChartFact[] => [
    ...(dosing.box_number
      ? [
          [label('box'), String(dosing.box_number)] as const,
          [label('soll_milk_day'), milk.to(1).text(dosing.target_amount)] as const,
        ]
      : []),
    [actual, milk.to(1).text(dosing.amount)],
    ...(ofBox ? [[label('rest'), milk.to(1).text(left(dosing))] as const] : []),
    ...(celsius === undefined
      ? []
      : [[label('NAV_Temperaturen'), temperature.text(celsius)] as const]),
  ];

  const columns = (name: string, color: string, amountOf: (dosing: Dosing) => number | undefined) =>
    ({
      name,
      kind: 'column',
      axis: 0,
      color,
      width: columnWidth,
      values: amounts(amountOf),
    }) satisfies ChartSeries;

  return {
    name: label('ur_dosings'),
    places,
    placeText: (time) => {
      if (ofBox) return momentText(time).replace(' ', '\n');
      const box = rowAt.get(time)?.dosing?.box_number;
      return [...(box ? [box] : []), timeText(time, 'shorttime')].join('\n');
    },
    facts: (index) => {
      const { dosing, celsius, notes = [] } = rows[index] ?? {};
      return [
        [label('moment'), momentText(places[index] ?? 0)],
        ...(dosing ? factsOf(dosing, celsius) : []),
        ...(notes.length > 0 ? [[label('events_and_notes'), notes.join('\n')] as const] : []),
      ];
    },
    below: { isTime: true, marks: rows.flatMap(({ dosing, place }) => (dosing ? place : [])) },
    axes: [
      {
        side: 'left',
        title: hasTitles ? `${label('amount')} (${milk.unit})` : undefined,
        ...scaleTo(top * headroom),
      },
      {
        side: 'right',
        title: hasTitles ? `${label('NAV_Temperaturen')} (${temperature.unit})` : undefined,
        color: '#337ab7',
        ...scaleTo(Math.max(...rows.map(({ celsius }) => temperature.shown(celsius) ?? 0))),
      },
    ],
    series: [
      columns(
        actual,
        '#37B430',
        intoBox(({ amount }) => amount),
      ),
      ...(ofBox ? [columns(label('rest'), '#FF6A00', left)] : []),
      columns(label('soll_milk_day'), '#DE3B3B', intoBox(missing)),
      ...(ofBox
        ? []
        : [
            columns(label('amount_without_box'), '#FFD700', ({ box_number, amount }) =>
              box_number ? undefined : amount,
            ),
          ]),
      {
        name: label('NAV_Temperaturen'),
        kind: 'line',
        axis: 1,
        color: '#337ab7',
        isJoined: true,
        values: rows.map(({ celsius }) => temperature.shown(celsius) ?? null),
      },
      {
        name: label('events_and_notes'),
        kind: 'marker',
        axis: 0,
        color: '#003977',
        values: rows.map(({ notes }) => (notes.length > 0 ? top : null)),
      },
    ],
    strip: { color: '#335CAD', values: amounts(({ amount }) => amount) },
    hasLegend: 'above',
    legendLines: hasTitles ? 1 : 4,
    hasTip: true,
  };
}
