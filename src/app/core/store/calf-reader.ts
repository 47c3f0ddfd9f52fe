/**
 * Reads what feeders say about their calves. One generation writes numbers as text, another leaves
 * out or empties what it does not know: in the store a field holds its own type or nothing. A farm
 * has thousands of these records, so they are changed in place.
 */
import { toldDay } from '../format/days';
import { isRecord, numbered, numberOf, textOf, type UnknownRecord } from '../values';
import { numberOrText, readIntegers } from './device-readers';
import type {
  AlarmState,
  ArchiveCalf,
  Calf,
  CalfAlarm,
  CalfHistory,
  CalfHistoryDay,
  CalfListEntry,
  CalfStats,
  HistoryVisit,
} from './records';
import { keyOf } from './tables';

const calfNumbers = [
  'CALF_number',
  'CALF_grp',
  'CALF_age',
  'CALF_pen',
  'CALF_priority',
  'CALF_day_amount',
  'CALF_visit_amount',
  'CALF_day_consumed',
  'CALF_impossible_amount',
  'CALF_prev_day_amount',
  'CALF_prev_day_consumed',
  'CALF_day_speed',
  'CALF_prev_day_speed',
  'CALF_next_right',
  'CALF_last_visit_pj',
  'CALF_concentrate_day_amount',
  'CALF_concentrate_day_consumed',
  'CALF_concentrate_prev_day_amount',
  'CALF_concentrate_prev_day_consumed',
  'CALF_concentrate_stomach_empty_time',
  'CALF_weight',
  'CALF_weight_start',
  'CALF_weight_dwg',
  'CALF_amount_offset_weight_current',
  'CALF_sorvina',
  'time',
  'time_diff',
  'told',
] satisfies (keyof Calf)[];
const statNumbers = [
  'days_consuming',
  'days_total',
  'cons_amount',
  'MAT_1',
  'MAT_3',
  'milk',
  'ADDITIVE_1',
  'ADDITIVE_2',
  'ADDITIVE_3',
  'ADDITIVE_4',
] satisfies (keyof CalfStats)[];
const listNumbers = ['active', 'credit', 'alarm'] satisfies (keyof CalfListEntry)[];
const dayNumbers = [
  'tsd',
  'speed',
  'consumed',
  'cnt_drink',
  'cnt_brk',
  'cnt_total',
] satisfies (keyof CalfHistoryDay)[];
const visitNumbers = [
  'time_start',
  'time_end',
  'time_next_right',
  'consumed',
  'visit_amount',
  'speed',
  'ps',
  'pe',
] satisfies (keyof HistoryVisit)[];
const alarms = ['amount', 'speed', 'last_visit', 'visits', 'brk'] as const;

function readNumbers(record: UnknownRecord, fields: readonly string[]): void {
  for (const field of fields) {
    const value = record[field];
    if (value !== undefined && typeof value !== 'number') record[field] = numberOf(value);
  }
}

/** Of a whole record, of the part that has changed, or of one from the cache. */
export function readCalf(sent: UnknownRecord): Calf {
  readNumbers(sent, calfNumbers);
  if (sent['CALF_birth'] !== undefined) sent['CALF_birth'] = toldDay(sent['CALF_birth']);
  // Some feeders send the digits of an ear tag as a number, and an empty text for none.
  if (sent['CALF_lom'] !== undefined) sent['CALF_lom'] = keyOf(sent['CALF_lom']) || undefined;
  if (sent['KRV_number'] !== undefined) sent['KRV_number'] = numberOrText(sent['KRV_number']);
  if (sent['last_visit'] !== undefined)
    sent['last_visit'] = readIntegers(numbered(sent['last_visit']));
  if (sent['stats'] !== undefined) sent['stats'] = readRecord(sent['stats'], statNumbers);
  if (sent['list'] !== undefined) sent['list'] = readListEntry(sent['list']);
  if (sent['alarm'] !== undefined) sent['alarm'] = readAlarm(sent['alarm']);
  if (sent['history'] !== undefined) sent['history'] = readHistory(sent['history']);
  return sent;
}

export function readArchiveCalf(sent: UnknownRecord): ArchiveCalf {
  for (const field of ['id', 'number', 'birth']) sent[field] = numberOrText(sent[field]);
  for (const field of ['time_attach', 'time_detach']) sent[field] = toldDay(sent[field]);
  sent['lom'] = keyOf(sent['lom']) || undefined;
  sent['calf_archiv_filename'] = textOf(sent['calf_archiv_filename']);
  return sent;
}

export const readListEntry = (sent: unknown): CalfListEntry | undefined =>
  readRecord(sent, listNumbers);

export function readAlarm(sent: unknown): CalfAlarm | undefined {
  if (!isRecord(sent)) return undefined;
  for (const name of alarms) if (name in sent) sent[name] = readAlarmState(sent[name]);
  if ('alarm_days' in sent) {
    const days = sent['alarm_days'];
    sent['alarm_days'] = Array.isArray(days) ? days.map(numberOf).filter(isKnown) : undefined;
  }
  return sent;
}

/** Days and visits that are none are left out. */
export function readHistory(sent: unknown): CalfHistory | undefined {
  const history = numbered(sent);
  if (!history) return undefined;
  for (const [name, day] of Object.entries(history)) {
    if (!isRecord(day)) {
      delete history[name];
      continue;
    }
    readNumbers(day, dayNumbers);
    const visits = (day['visits'] = numbered(day['visits']) ?? {});
    for (const [number, visit] of Object.entries(visits)) {
      if (isRecord(visit)) readVisit(visit);
      else delete visits[number];
    }
  }
  return history as CalfHistory;
}

export function readVisit(sent: UnknownRecord): HistoryVisit {
  readNumbers(sent, visitNumbers);
  return sent;
}

function readAlarmState(sent: unknown): AlarmState | undefined {
  if (!isRecord(sent)) return undefined;
  return { ...sent, state: numberOf(sent['state']) ?? 0, value: numberOf(sent['value']) ?? null };
}

function readRecord(sent: unknown, numbers: readonly string[]): UnknownRecord | undefined {
  if (!isRecord(sent)) return undefined;
  readNumbers(sent, numbers);
  return sent;
}

const isKnown = (value: number | undefined): value is number => value !== undefined;
