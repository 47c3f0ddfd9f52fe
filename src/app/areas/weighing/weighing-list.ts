/** What becomes of a scale's list of weighings by a message about it. */
import { isRecord, recordOf } from '../../core/values';
import { keyOf } from '../../core/store/tables';
import type { WeighingEntry } from './weighing-records';

export type WeighingList = readonly WeighingEntry[];

const entriesOf = (value: unknown): WeighingEntry[] | undefined =>
  Array.isArray(value) ? value.filter(isRecord) : undefined;

/**
 * Gives another list whenever something has changed. A busy scale may not have named all of its weighings:
 * those known before stay.
 */
export function changedList(
  pj: string,
  list: WeighingList | undefined,
  data: unknown,
  isBusy = false,
): WeighingList | undefined {
  const message = recordOf(data);
  switch (message['action']) {
    case 'replace': {
      const told = entriesOf(message['list']) ?? list;
      return isBusy && list && told ? joined(list, told) : told;
    }
    case 'add':
      return isRecord(message['entry']) ? added(list ?? [], message['entry']) : list;
    case 'edit':
      return list && edited(list, entriesOf(message['list']) ?? [], idKeyOf(pj));
    case 'delete':
      return list?.filter((entry) => !isMeant(entry, message, pj));
    default:
      return list;
  }
}

/** Each scale numbers its weighings itself, and the cloud all of them anew. */
const idKeyOf = (pj: string) => (pj === 'CLOUD' ? 'cloud_id' : 'id');

/**
 * One weighing among all, also once it is corrected. Numbers alone do not tell: scales all count from 1,
 * begin anew, or name none.
 */
export const weighingId = ({ cloud_id, id, mac, time }: WeighingEntry): string =>
  [cloud_id, id, mac, time].map(keyOf).join(' ');

/** With the weighings of `later`, the newest first, which the list cannot know yet. */
export const withLater = (list: WeighingList, later: WeighingList): WeighingList =>
  later.reduceRight(added, list);

const joined = (list: WeighingList, told: WeighingList): WeighingList => [
  ...new Map([...list, ...told].map((entry) => [weighingId(entry), entry])).values(),
];

/** One that is told once more takes the place of the first. */
function added(list: WeighingList, entry: WeighingEntry): WeighingList {
  const [number, id] = [keyOf(entry.id), weighingId(entry)];
  const isOther = (other: WeighingEntry) => keyOf(other.id) !== number || weighingId(other) !== id;
  return [entry, ...list.filter(isOther)];
}

function edited(list: WeighingList, changes: WeighingList, key: 'cloud_id' | 'id'): WeighingList {
  const byId = new Map(changes.map((entry) => [keyOf(entry[key]), entry]));
  byId.delete('');
  return list.map((entry) => byId.get(keyOf(entry[key])) ?? entry);
}

/** The number that the cloud gave counts alone there: those of its scales are the same. */
function isMeant(entry: WeighingEntry, wanted: WeighingEntry, pj: string): boolean {
  const isGiven = (key: 'cloud_id' | 'id') => keyOf(wanted[key]) !== '';
  const keys =
    pj === 'CLOUD' && isGiven('cloud_id') ? ['cloud_id' as const] : idKeys.filter(isGiven);
  return keys.some((key) => keyOf(entry[key]) === keyOf(wanted[key]));
}

const idKeys = ['cloud_id', 'id'] as const;
