/** The pages in which the columns of the box list and of its archive stand until the user has made his own. */
import { readPages, newPage, type StoredPage } from '../../../widgets/column-pages/stored-pages';
import type { ArchivedBoxColumn } from './archived-box-columns';
import type { BoxColumn } from './box-columns';

export const boxPages: readonly (readonly BoxColumn[])[] = [
  ['taxi_id', 'box_number', 'age', 'number', 'buckets', 'curve', 'earmarks'],
  [
    'taxi_id',
    'box_number',
    'amount_consumed',
    'amount_consumed_yesterday',
    'last_action',
    'last_action_temp',
  ],
];

/** What can be changed, and what one has to know for that. */
export const editPage: readonly BoxColumn[] = [
  'taxi_id',
  'box_number',
  'age',
  'birth',
  'number',
  'buckets',
  'curve',
  'earmarks',
];

export const archivedBoxPages: readonly (readonly ArchivedBoxColumn[])[] = [
  ['taxi_id', 'box_number', 'life_ids', 'birth', 'number', 'buckets', 'curve'],
  ['taxi_id', 'box_number', 'milk_is_sum', 'milk_consumed_sum', 'milk_target_sum', 'target_perc'],
];

/** The user's own pages; a list without any is one that he has emptied. */
export function storedPages(
  setting: unknown,
  otherwise: readonly (readonly string[])[],
): StoredPage[] {
  if (Array.isArray(setting) && setting.length === 0) return [];
  return readPages(setting) ?? otherwise.map((columns) => newPage(columns));
}
