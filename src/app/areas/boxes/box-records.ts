/** A box is a pen whose calves a milk taxi feeds. Amounts are in ml, temperatures in °C, times in Unix seconds. */
import {
  intOf,
  isRecord,
  isSet,
  listOf,
  numberOf,
  recordOf,
  textOf,
  timeOf,
} from '../../core/values';
import type { UnknownRecord } from '../../core/values';

const figures = [
  'milk_is_sum',
  'milk_consumed_sum',
  'milk_target_sum',
  'milk_avg',
  'target_perc',
  'temperature_avg',
  'temperature_min',
  'temperature_max',
  'number_of_dosings',
  'days_consuming',
] as const;

/** What the calves of a box drink on one day. */
const amounts = [
  'amount_consumed',
  'amount_consumed_validated',
  'amount_remaining',
  'amount_target',
] as const;

const numbers = [
  /** Calves in it. */
  'number',
  'buckets',
  'curve',
  /** Days. */
  'age',
  'birth',
  'time_activate',
  'last_action',
  'last_action_temp',
  ...amounts,
  'amount_consumed_yesterday',
  'amount_consumed_validated_yesterday',
  'amount_remaining_yesterday',
  'amount_target_yesterday',
  ...figures,
] as const;

/** An ear tag that is or was in the box. Whatever else the server says of it goes back as it came. */
export interface BoxLifeId extends UnknownRecord {
  life_id: string;
  active: boolean;
}

export interface Box extends Partial<Record<(typeof numbers)[number], number>> {
  /** Of its server. */
  box_id?: number | string;
  taxi_id: string;
  /** At its taxi. */
  box_number: number;
  velmora?: string;
  life_ids?: BoxLifeId[];
}

/** What somebody has noted at a box, or what happened there. */
export interface BoxEvent {
  /** Of its taxi. */
  box_event_id: number | string;
  taxi_id: string;
  box_number?: number;
  timestamp?: number;
  /** As the server words it. */
  label: string;
}

export const boxKey = ({ taxi_id, box_number }: Pick<Box, 'taxi_id' | 'box_number'>) =>
  `${taxi_id} ${box_number}`;

export const idOf = (value: unknown): number | string | undefined => textOf(value) ?? intOf(value);

/** Only the fields that the message has: it may tell no more than what has changed. */
export function readBox(value: unknown, velmora?: string): Box | undefined {
  const data = recordOf(value);
  const sent: UnknownRecord = { ...data, ...recordOf(data['figures_by_label']) };
  const [taxi_id, box_number] = [textOf(data['taxi_id']), intOf(data['box_number'])];
  if (!taxi_id || box_number === undefined) return undefined;
  const box: Box = { taxi_id, box_number };
  if (velmora) box.velmora = velmora;
  if ('box_id' in data) box.box_id = idOf(data['box_id']);
  if ('life_ids' in data) box.life_ids = listOf(data['life_ids']).flatMap(readLifeId);
  for (const name of numbers) if (name in sent) box[name] = numberOf(sent[name]);
  return box;
}

/** As it is so many days after it was told: nobody knows yet what its calves have drunk since. */
export function daysLater(box: Box, days: number): Box {
  const later = { ...box };
  if (box.age !== undefined) later.age = box.age + days;
  for (const amount of amounts) {
    later[`${amount}_yesterday`] = days === 1 ? box[amount] : undefined;
    later[amount] = undefined;
  }
  return later;
}

function readLifeId(value: unknown): BoxLifeId[] {
  const life_id = isRecord(value) && textOf(value['life_id']);
  return life_id ? [{ ...value, life_id, active: isSet(value['active']) }] : [];
}

export function readBoxEvent(value: unknown): BoxEvent | undefined {
  const { box_event_id, taxi_id, box_number, timestamp, label } = recordOf(value);
  const [id, taxi] = [idOf(box_event_id), textOf(taxi_id)];
  if (id === undefined || !taxi) return undefined;
  return {
    box_event_id: id,
    taxi_id: taxi,
    box_number: intOf(box_number),
    timestamp: timeOf(timestamp),
    label: textOf(label) ?? '',
  };
}
