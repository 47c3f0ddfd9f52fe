/** Reads and writes the saved filters of the list pages on the farm server. */
import type { Command } from '../../core/transport/ask';
import { isRecord, listOf, numbered, recordOf } from '../../core/values';
import type { SavedFilter } from '../../widgets/filters/filters';

/** Each list page has a type of its own. */
export type FilterLists = Readonly<Record<string, readonly SavedFilter[]>>;

const isSavedFilter = (value: unknown): value is SavedFilter =>
  isRecord(value) &&
  typeof value['filter_settings_name'] === 'string' &&
  Array.isArray(value['filter_instances']);

export const readSavedFilters = (value: unknown): SavedFilter[] =>
  listOf(value).filter(isSavedFilter);

export const getFilterSettings = (): Command<FilterLists> => ({
  message: { cmd: 'GET_FILTER_SETTINGS' },
  isDone: ({ data }) => numbered(data) !== undefined,
  read: (data) =>
    Object.fromEntries(
      Object.entries(recordOf(data)).map(([type, list]) => [type, readSavedFilters(list)]),
    ),
});

/** Replaces the whole list of a type. */
export const setFilterSettings = (
  filter_type: string,
  filter: readonly SavedFilter[],
): Command => ({
  message: { cmd: 'SET_FILTER_SETTINGS', data: { filter_type, filter } },
  isDone: ({ answer }) => answer === 'SUCCESS',
});
