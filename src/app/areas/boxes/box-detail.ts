/** All that is known of one box, as its server tells it when somebody opens it. */
import { toldDay } from '../../core/format/days';
import { intOf, listOf, recordOf, textOf, timeOf } from '../../core/values';
import {
  readDosings,
  readEventsAndNotes,
  readFigures,
  withoutRemainders,
  type Dosing,
  type EventAndNoteEntry,
  type Figures,
} from '../taxis/process-detail';

/** An ear tag and how long it was in the box, in Unix seconds. */
export interface LifeIdStay {
  life_id: string;
  added?: number;
  /** Nothing while it is still there. */
  removed?: number;
}

export interface BoxDetail {
  /** Known to whoever opens it. */
  taxi_name?: string;
  box_number?: number;
  /** Calves in it. */
  number?: number;
  buckets?: number;
  curve?: number;
  /** Unix seconds. */
  birth?: number;
  time_activate?: number;
  /** Of a box that is in use there is none. */
  time_deactivate?: number;
  life_ids: LifeIdStay[];
  /** In the order of their times. */
  dosings: Dosing[];
  events_and_notes: EventAndNoteEntry[];
  /** Amounts in ml, temperatures in °C. */
  figures_by_label?: Figures;
}

function readStay(value: unknown): LifeIdStay[] {
  const { life_id, periods } = recordOf(value);
  const { added, removed } = recordOf(periods);
  const tag = textOf(life_id);
  if (!tag) return [];
  return [
    { life_id: tag, added: timeOf(added) || undefined, removed: timeOf(removed) || undefined },
  ];
}

export function readBoxDetail(data: unknown): BoxDetail {
  const box = recordOf(data);
  return {
    box_number: intOf(box['box_number']),
    number: intOf(box['number']),
    buckets: intOf(box['buckets']),
    curve: intOf(box['curve']),
    birth: toldDay(box['birth']),
    time_activate: timeOf(box['time_activate']) || undefined,
    time_deactivate: timeOf(box['time_deactivate']) || undefined,
    life_ids: listOf(box['life_ids']).flatMap(readStay),
    dosings: readDosings(box['dosings']),
    events_and_notes: readEventsAndNotes(box['events'], box['notes']),
    figures_by_label: readFigures(box['figures_by_label']),
  };
}

/**
 * What the calves of a box have drunk of each dosing. What a feeding round has left is taken off its
 * dosings from the first one on; a dosing by hand loses what was left of itself.
 */
export const drunkOf = (dosings: readonly Dosing[]): Dosing[] =>
  withoutRemainders(dosings, ({ process_id }) => process_id).map((dosing) => {
    const left = dosing.process_id === undefined ? (dosing.remaining_amount ?? 0) : 0;
    return { ...dosing, amount: Math.max(0, dosing.amount - left) };
  });

/** In the archive what was left counts as missing, and only rounds have it taken off. */
export const drunkOfArchived = (dosings: readonly Dosing[]): Dosing[] =>
  withoutRemainders(dosings, ({ process_id }) => process_id).map((dosing) => ({
    ...dosing,
    remaining_amount: undefined,
  }));

const daySeconds = 86400;

/** Noon of the date by the clock on the wall, as if that clock were UTC. */
const noonOf = (timestamp: number, utcOffset: number) =>
  (Math.floor((timestamp + utcOffset) / daySeconds) + 0.5) * daySeconds;

const sumOf = (amounts: readonly (number | undefined)[]) =>
  amounts.reduce<number>((sum, amount) => sum + (amount ?? 0), 0);

/** One dosing for each day. `offsetAt` gives by how many seconds the clocks are ahead of UTC. */
export function dailyOf(
  dosings: readonly Dosing[],
  offsetAt: (timestamp: number) => number,
): Dosing[] {
  const days = new Map<number, Dosing[]>();
  for (const dosing of dosings) {
    const noon = noonOf(dosing.timestamp, offsetAt(dosing.timestamp));
    days.set(noon, [...(days.get(noon) ?? []), dosing]);
  }
  return [...days].map(([timestamp, dosings]): Dosing => {
    const measured = dosings.flatMap(({ temperature }) => temperature ?? []);
    const mean = measured.length > 0 ? sumOf(measured) / measured.length : undefined;
    return {
      timestamp,
      box_number: dosings[0]?.box_number,
      amount: sumOf(dosings.map(({ amount }) => amount)),
      target_amount: sumOf(dosings.map(({ target_amount }) => target_amount)),
      remaining_amount: sumOf(dosings.map(({ remaining_amount }) => remaining_amount)),
      temperature: mean && Math.round(mean * 10) / 10,
    };
  });
}

/** What happened on a day stands at its dosing. */
export const atNoon = (
  entries: readonly EventAndNoteEntry[],
  offsetAt: (timestamp: number) => number,
): EventAndNoteEntry[] =>
  entries.map((entry) => ({
    ...entry,
    timestamp: noonOf(entry.timestamp, offsetAt(entry.timestamp)),
  }));
