/** All that is known of one piece of a milk taxi's work, as its server has noted it. */
import { intOf, isRecord, listOf, numberOf, recordOf, textOf, timeOf } from '../../core/values';
import { idOf } from '../boxes/box-records';
import { readPoint, type ProcessDataPoint } from './process-records';

/** Milk for one box, or beside all of them. Amounts are in ml. */
export interface Dosing {
  /** Unix seconds. */
  timestamp: number;
  /** Of the feeding round; nothing when somebody gave it by hand. */
  process_id?: number | string;
  /** Nothing when it went to no box. */
  box_number?: number;
  amount: number;
  target_amount: number;
  /** What the calves have left, once somebody has entered it. */
  remaining_amount?: number;
  /** °C; nothing when it was not measured. */
  temperature?: number;
}

export interface EventAndNoteEntry {
  timestamp: number;
  type: 'event' | 'single_note';
  label: string;
}

/** By name, worked out by the server. */
export type Figures = Readonly<Record<string, number | undefined>>;

export interface ProcessDetail {
  /** Known to whoever opens it. */
  taxi_name?: string;
  /** Unix seconds; a running process has no end. */
  start?: number;
  end?: number;
  /** What went wrong. */
  alerts: string[];
  dosings: Dosing[];
  /** In the order of their times. */
  events_and_notes: EventAndNoteEntry[];
  /** The tank, from one moment to the next. */
  process_data: ProcessDataPoint[];
  /** Amounts in ml, levels in litres, °C and seconds. */
  figures?: Figures;
}

/** A taxi without a reading sends about 0 °C. */
const isMeasured = (celsius: number) => celsius > 0 || celsius <= -1;

function readDosing(value: unknown): Dosing[] {
  const dosing = recordOf(value);
  const timestamp = timeOf(dosing['timestamp']);
  if (timestamp === undefined) return [];
  const celsius = numberOf(dosing['temperature']);
  return [
    {
      timestamp,
      process_id: idOf(dosing['process_id']),
      box_number: intOf(dosing['box_number']) || undefined,
      amount: numberOf(dosing['amount']) ?? 0,
      target_amount: numberOf(dosing['target_amount']) ?? 0,
      remaining_amount: numberOf(dosing['remaining_amount']),
      temperature: celsius !== undefined && isMeasured(celsius) ? celsius : undefined,
    },
  ];
}

export const readDosings = (list: unknown): Dosing[] =>
  listOf(list)
    .flatMap(readDosing)
    .sort((a, b) => a.timestamp - b.timestamp);

/** What happened, and what somebody has noted, in one list. */
export function readEventsAndNotes(events: unknown, notes: unknown): EventAndNoteEntry[] {
  const entry = (type: EventAndNoteEntry['type'], timestamp: unknown, label: unknown) => ({
    type,
    timestamp: timeOf(timestamp) ?? 0,
    label: textOf(label) ?? '',
  });
  return [
    ...listOf(events)
      .map(recordOf)
      .filter(({ event }) => isRecord(event))
      .map(({ timestamp, event }) => entry('event', timestamp, recordOf(event)['label'])),
    ...listOf(notes)
      .map(recordOf)
      .map(({ timestamp, note }) => entry('single_note', timestamp, note)),
  ].sort((a, b) => a.timestamp - b.timestamp);
}

export const readFigures = (figures: unknown): Figures | undefined =>
  isRecord(figures)
    ? Object.fromEntries(Object.entries(figures).map(([name, value]) => [name, numberOf(value)]))
    : undefined;

export function readProcessDetail(data: unknown): ProcessDetail {
  const detail = recordOf(data);
  return {
    start: timeOf(detail['start']),
    end: timeOf(detail['end']),
    alerts: listOf(detail['alerts']).flatMap((alert) => textOf(recordOf(alert)['name']) ?? []),
    dosings: readDosings(detail['dosings']),
    events_and_notes: readEventsAndNotes(detail['events'], detail['notes']),
    process_data: listOf(detail['process_data']).flatMap((point) => readPoint(point) ?? []),
    figures: readFigures(detail['figures']),
  };
}

/**
 * What each dosing has really brought: what was left in the end is taken off from the first one on.
 * Dosings of the same group share what they have left; those without a group keep their amount.
 */
export function withoutRemainders(
  dosings: readonly Dosing[],
  groupOf: (dosing: Dosing) => string | number | undefined,
): Dosing[] {
  const left = new Map<string | number, number>();
  for (const dosing of dosings) {
    const group = groupOf(dosing);
    if (group === undefined) continue;
    left.set(group, (left.get(group) ?? 0) + (dosing.remaining_amount ?? 0));
  }
  return dosings.map((dosing) => {
    const group = groupOf(dosing);
    if (group === undefined) return dosing;
    const taken = Math.min(dosing.amount, Math.max(0, left.get(group) ?? 0));
    left.set(group, (left.get(group) ?? 0) - taken);
    return { ...dosing, amount: dosing.amount - taken };
  });
}

/** °C for each dosing: one that was not measured takes that of the nearest before it, or else after it. */
export function temperaturesOf(dosings: readonly Dosing[]): (number | undefined)[] {
  const measured = (dosing: Dosing) => dosing.temperature !== undefined;
  return dosings.map((_, at) => {
    const before = dosings.slice(0, at + 1).findLast(measured);
    return (before ?? dosings.slice(at).find(measured))?.temperature;
  });
}
