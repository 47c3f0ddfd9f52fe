/**
 * One row of the box list: what the table sorts by, filters by and shows, in the farm's units. The
 * names of its fields stand in the columns (columns/box-columns.ts) and in the filters that the farm
 * server keeps.
 */
import type { Box } from '../../../areas/boxes/box-records';
import { toldDay } from '../../../core/format/days';
import type { Measures } from '../../../core/format/measures';
import { createDayFilter } from '../../../widgets/filters/match-filter';
import { dayBarOf, type BoxDayBar } from './day-bar';

const temperatures = [
  'last_action_temp',
  'temperature_avg',
  'temperature_min',
  'temperature_max',
] as const;
const milkSums = ['milk_target_sum', 'milk_consumed_sum', 'milk_avg', 'milk_is_sum'] as const;
const counts = [
  'number',
  'buckets',
  'curve',
  'age',
  'last_action',
  'target_perc',
  'number_of_dosings',
] as const;

export type Temperature = (typeof temperatures)[number];
export type MilkSum = (typeof milkSums)[number];
type Figure = Temperature | MilkSum | (typeof counts)[number];

export interface BoxRow extends Partial<Record<Figure, number>> {
  /** The store's own record, which is never changed in place. */
  box: Box;
  /** Servers number the boxes of each taxi on their own. */
  row_key: string;
  taxi_id: string;
  box_number: number;
  birth?: number;
  /** Name of the taxi, or its id while it has none. */
  taxi: string;
  /** Its place among the names of all taxis. */
  taxi_order: number;
  /** Those that bear one now, as 15 digits. */
  life_ids: readonly string[];
  /** The first of them, by which the list is sorted. */
  earmarks?: number;

  today?: BoxDayBar;
  yesterday?: BoxDayBar;
  /** What the bars say was drunk. */
  amount_consumed?: number;
  amount_consumed_yesterday?: number;
  /** The last dosing is less than a day ago. */
  is_recent: boolean;

  taxi_identifier: string;
  life_id_filter: string;
  search: string;
  last_action_normalized?: number;
  birth_normalized?: number;
}

export interface BoxesView {
  /** Unix seconds. */
  now: number;
  measures: Pick<Measures, 'milk' | 'temperature'>;
  /** As people read an ear tag. */
  displayLifeId: (lifeId: string) => string;
  taxiName: (taxi_id: string) => string | undefined;
  /** In the order of the list. */
  taxis: readonly string[];
}

const rowKeyOf = ({ taxi_id, box_id, box_number }: Box) =>
  `${taxi_id} ${box_id ?? `#${box_number}`}`;

/** The names of all taxis, by which tables sort. */
export const inOrder = (taxis: readonly string[]): readonly string[] =>
  [...new Set(taxis)].sort((a, b) => a.localeCompare(b));

/** By the first of several ear tags a table sorts. */
export const earmarkOf = ([first]: readonly string[]) =>
  first === undefined ? undefined : Number(first);

/** Filters look for a text as it is typed: in small letters, or as it stands on the screen. */
export const inBothCases = (text: string) => `${text} ${text.toLowerCase()}`;
const dayOf = (seconds?: number) => (seconds ? createDayFilter(seconds) : undefined);

export function boxRowOf(box: Box, view: BoxesView): BoxRow {
  const { taxi_id, box_number, last_action = 0 } = box;
  const { milk, temperature } = view.measures;
  const taxi = view.taxiName(taxi_id) ?? taxi_id;
  const tags = box.life_ids ?? [];
  const life_ids = tags.flatMap(({ life_id, active }) => (active ? life_id : []));
  // A calf is also looked for where it was.
  const life_id_filter = tags
    .map(({ life_id }) => `${life_id} ${inBothCases(view.displayLifeId(life_id))}`)
    .join(' ');
  const [today, yesterday] = [dayBarOf(box, ''), dayBarOf(box, '_yesterday')];
  const birth = toldDay(box.birth);

  const figures: Partial<Record<Figure, number>> = {};
  for (const name of counts) figures[name] = box[name];
  for (const name of temperatures) figures[name] = temperature.shown(box[name]);
  for (const name of milkSums) figures[name] = milk.shown(box[name]);
  return {
    ...figures,
    birth,
    box,
    row_key: rowKeyOf(box),
    taxi_id,
    box_number,
    taxi,
    life_ids,
    today,
    yesterday,
    taxi_order: view.taxis.indexOf(taxi),
    earmarks: earmarkOf(life_ids),
    amount_consumed: milk.shown(today?.consumed),
    amount_consumed_yesterday: milk.shown(yesterday?.consumed),
    is_recent: view.now - last_action < 86_400,
    taxi_identifier: inBothCases(taxi),
    life_id_filter,
    // A search overlooks blanks, but box 1 with the tag 276… is no box 12.
    search: [
      inBothCases(taxi),
      inBothCases(`Box ${box_number}`),
      `box${box_number}`,
      life_id_filter,
    ].join('|'),
    last_action_normalized: dayOf(last_action),
    birth_normalized: dayOf(birth),
  };
}
