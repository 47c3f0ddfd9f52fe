import { describe, expect, it, test } from 'vitest';
import type { ColumnPage, ListColumn } from './columns';
import { fitColumns, offsetsOf, stepColumn, type Room } from './fit-columns';

const column = (name: string, width: number | 'MAX', more: Partial<ListColumn> = {}) => ({
  name,
  width,
  ...more,
});
const number = column('A', 80, { always_visible: true });
const wide: Room = { width: 1000, size: 'lg' };
const small: Room = { width: 400, size: 'xs' };
const five: ColumnPage = {
  columns: [number, ...['B', 'C', 'D', 'E'].map((name) => column(name, 200))],
};

/** What one sees: names, range, and the px at both sides. */
function view(page: ColumnPage, room = wide) {
  const { left, right } = offsetsOf(page, room);
  return {
    shown: page.columns.filter(({ visible }) => visible).map(({ name }) => name),
    range: [page.column_start, page.column_end, page.column_length],
    sides: [left, right],
  };
}
const widths = ({ columns }: ColumnPage) => columns.map(({ calc_width }) => calc_width);

describe('five columns of which four fit', () => {
  const start = fitColumns(five, wide);

  it('leave room for the button that leads to the fifth', () => {
    const first = { shown: ['A', 'B', 'C', 'D'], range: [1, 4, 5], sides: [57, 107] };
    expect(view(start)).toEqual(first);
    expect(view(fitColumns(start, wide))).toEqual(first);
  });

  it('move one by one, and end with the last', () => {
    const right = fitColumns(stepColumn(start, 1), wide);
    const last = { shown: ['A', 'C', 'D', 'E'], range: [2, 5, 5], sides: [107, 57] };
    expect(view(right)).toEqual(last);
    expect(view(fitColumns(stepColumn(right, 1), wide))).toEqual(last);
    expect(view(fitColumns(stepColumn(right, -1), wide))).toEqual(view(start));
    expect(view(fitColumns(stepColumn(start, -1), wide))).toEqual(view(start));
  });
});

test('an always visible column in the middle pushes the others right of it', () => {
  const columns = [number, column('B', 200), column('C', 200, { always_visible: true })];
  const fitted = fitColumns({ columns: [...columns, column('D', 400)] }, { ...wide, width: 900 });
  expect(view(fitted).shown).toEqual(['A', 'C', 'D']);
  expect(fitted).toMatchObject({ focused_column: 3, show_left_button: true });
});

test('a narrow column is still shown when a wider one between does not fit', () => {
  const columns = [column('A', 60), column('B', 500), column('C', 400), column('D', 300)];
  const fitted = fitColumns({ columns, focused_column: 2 }, wide);
  expect(view(fitted).shown).toEqual(['A', 'C', 'D']);
  expect(fitted).toMatchObject({ show_left_button: true, show_right_button: false });
});

test('a column that takes the rest keeps clear of the edge while the width changes', () => {
  const page = { columns: [number, column('history', 'MAX')] };
  expect(widths(fitColumns(page, { ...wide, isChanging: true }))).toEqual([80, 699]);
  expect(widths(fitColumns(page, wide))).toEqual([80, 774]);
});

test('columns are narrower on small windows, but not below their minimum', () => {
  const columns = [number, column('B', 125, { min_width: 100 }), column('C', 90)];
  const fitted = fitColumns({ columns }, small);
  expect(widths(fitted)).toEqual([40, 100, 45]);
  expect(view(fitted, small)).toEqual({ shown: ['A', 'B', 'C'], range: [1, 3, 3], sides: [0, 0] });
  expect(widths(fitColumns({ columns: [column('A', 65)] }, { ...small, size: 'sm' }))).toEqual([
    48.75,
  ]);
});

test('small windows keep the left side only where rows have a box in it', () => {
  const page = { ...five, show_left_button: true, show_right_button: true };
  expect(offsetsOf(page, { ...small, size: 'sm', keepsLeft: true })).toEqual({
    left: 102,
    right: 0,
  });
});

test.each([[[]], [[column('A', 2000)]]])('nothing that fits is shown of %j', (columns) => {
  const fitted = fitColumns({ columns }, wide);
  expect(view(fitted).shown).toEqual([]);
  expect(fitted).toMatchObject({ column_end: 1, show_left_button: false });
});
