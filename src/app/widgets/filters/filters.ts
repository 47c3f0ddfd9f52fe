/** The rows of a filter bar, the fields that they test, and what the farm server keeps of them. */
import type { ColumnType, MultiSortElement, SortOrder } from '../table-header/columns';

/** A field that a row of the bar can test; "CUSTOM" stands for a whole saved filter. */
export interface FilterField {
  /** Field of the records, or the name of a saved filter. */
  key?: string;
  type?: ColumnType | 'CUSTOM';
  /** Label key, and the text shown. */
  label: string;
  value: string;
  /** Key of the column's catalogue; without one the row is not kept in saved filters. */
  column_name?: string;
}

export type OperatorSign = '=' | '>' | '<';

export interface FilterOperator {
  key: OperatorSign;
  value: string;
}

export const operators: readonly FilterOperator[] = (['=', '>', '<'] as const).map((sign) => ({
  key: sign,
  value: sign,
}));

export interface FilterInstance {
  selected_filter: FilterField;
  selected_operator: FilterOperator;
  /** Text for numbers and texts, a whole number for dates, months and times; 0 until one is picked. */
  filter_value: string | number;
  /** The time as shown, such as "07:05". */
  filter_value_placeholder?: string;
}

/** The switches of a table page by name, such as "filter_multi_sort". */
export type Switches = Readonly<Record<string, boolean>>;

export interface FilterState {
  filter_instances: readonly FilterInstance[];
  filter: Switches;
  sort: SortOrder;
  multi_sort?: readonly MultiSortElement[];
}

/** What the dialog for saved filters is opened with: a copy of the page's filters and order. */
export interface SaveFilterContent {
  filter_type: string;
  filter: FilterState;
}

/** One row as the farm server keeps it. */
export interface SavedFilterRow {
  selected_operator: OperatorSign;
  /** Column name. */
  selected_filter?: string;
  filter_value: string | number;
}

export interface SavedFilter extends Partial<Omit<FilterState, 'filter_instances'>> {
  filter_settings_name: string;
  filter_instances: readonly SavedFilterRow[];
}

export function minimizeFilterInstances(rows: readonly FilterInstance[] = []): SavedFilterRow[] {
  return rows.map(({ selected_operator, selected_filter, filter_value }) => ({
    selected_operator: selected_operator.key,
    selected_filter: selected_filter.column_name,
    filter_value,
  }));
}

/**
 * The rows of a saved filter; those on a column that the page no longer offers are left out. One that
 * names no column looks in the page's own `first` field.
 */
export function restoreFilterInstances(
  { filter_instances }: SavedFilter,
  fieldByName: (name: string) => FilterField | undefined,
  first?: FilterField,
): FilterInstance[] {
  return filter_instances.flatMap(({ selected_filter, selected_operator: sign, filter_value }) => {
    const field = selected_filter === undefined ? first : fieldByName(selected_filter);
    if (!field) return [];
    return [
      { selected_filter: field, selected_operator: { key: sign, value: sign }, filter_value },
    ];
  });
}
