/** Two pages of columns for trying out tables, with every kind of head. */
import type { ColumnPage, ListColumn } from '../../widgets/table-header/columns';

/** Columns of numbers: name, title, width, and the place among the filters. */
const numbers = (...columns: [string, string, number, number][]): ListColumn[] =>
  columns.map(([name, text, width, filter_order]) => ({
    name,
    text,
    width,
    sort: name,
    align: 'center',
    filter_key: name,
    filter_type: 'number',
    filter_order,
  }));

const number: ListColumn = {
  name: 'number',
  label: 'calfnr',
  icon: 'cow',
  width: 80,
  sort: 'number',
  always_visible: true,
  filter_key: 'number',
  filter_type: 'number',
  filter_order: 1,
};
const birth: ListColumn = {
  name: 'birth',
  label: 'birth',
  icon: 'calendar',
  width: 110,
  min_width: 80,
  sort: 'birth',
  filter_key: 'birth_day',
  filter_type: 'date',
  filter_order: 2,
};
const tag: ListColumn = { name: 'ear_tag', label: 'eartag', width: 160, min_width: 130 };
const drunk: ListColumn = { name: 'drunk', label: 'today', width: 140, sort: 'drunk' };

/** Its head sorts by three fields, and names the bounds of a weight class. */
const weighing: ListColumn = {
  name: 'weighing',
  text: 'Second weighing',
  width: 280,
  min_width: 200,
  border_left: true,
  cluster_0: 60,
  cluster_1: 80,
  icons: [
    { icon: 'calendar', text: 'no. 2', tooltip: 'Age', sort: 'age', sort_type: 'number' },
    { icon: 'cow', tooltip: 'Weight', sort: 'weight', sort_type: 'number' },
    { icon: 'ascending', tooltip: 'Growth', sort: 'growth', sort_type: 'number' },
  ],
};

export const inventedPages: readonly ColumnPage[] = [
  {
    columns: [
      number,
      birth,
      tag,
      drunk,
      ...numbers(['age', 'Age', 80, 3], ['feeder', 'Feeder', 80, 4], ['pen', 'Pen', 80, 5]),
      ...numbers(['speed', 'Speed', 100, 6], ['aborted', 'Aborted', 90, 7]),
      ...numbers(['group', 'Group', 80, 8]),
    ],
  },
  {
    columns: [
      number,
      ...numbers(['weight', 'Weight', 100, 9], ['growth', 'Growth', 100, 10]),
      weighing,
    ],
  },
];
