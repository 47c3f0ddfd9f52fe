/** Two pages of columns for trying out tables, with every kind of head. */
import type { ColumnPage, FieldOf, ListColumn } from '../../widgets/table-header/columns';
import type { InventedCalf } from './invented-calves';

/** With the form of a day that filters compare. */
export interface Row extends InventedCalf {
  birth_day: number;
}

type Column = ListColumn<Row>;

/** Columns of numbers: name, title, width, and the place among the filters. */
const numbers = (...columns: [FieldOf<Row>, string, number, number][]): Column[] =>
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

const number: Column = {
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
const birth: Column = {
  name: 'birth',
  label: 'birth',
  icon: 'calendar',
  width: 110,
  sort: 'birth',
  filter_key: 'birth_day',
  filter_type: 'date',
  filter_order: 2,
  write: ({ birth }, converters) => converters.calcDateTime(birth, 'shortdate'),
};
const tag: Column = { name: 'ear_tag', label: 'eartag', width: 160 };
const drunk: Column = { name: 'drunk', label: 'today', width: 140, sort: 'drunk' };

const weight = numbers(['weight', 'Weight', 100, 9]).map((column) => ({
  ...column,
  write: (calf: Row) => `${calf.weight.toFixed(1)} kg`,
}));

/** Its head sorts by three fields, and names the bounds of a weight class. */
const weighing: Column = {
  name: 'weighing',
  text: 'Second weighing',
  width: 280,
  border_left: true,
  cluster_0: 60,
  cluster_1: 80,
  icons: [
    { icon: 'calendar', text: 'no. 2', tooltip: 'Age', sort: 'age', sort_type: 'number' },
    { icon: 'cow', tooltip: 'Weight', sort: 'weight', sort_type: 'number' },
    { icon: 'ascending', tooltip: 'Growth', sort: 'growth', sort_type: 'number' },
  ],
};

export const inventedPages: readonly ColumnPage<Row>[] = [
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
    columns: [number, ...weight, ...numbers(['growth', 'Growth', 100, 10]), weighing],
  },
];
