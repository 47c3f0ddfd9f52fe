import { describe, expect, it, test } from 'vitest';
import type { ListColumn } from './columns';
import {
  fitColumns,
  fitTurned,
  turnColumns,
  type MeasuredText,
  type FittedPage,
  type Room,
} from './fit-columns';

type Column = ListColumn<object>;
const column = (name: string, width: number | 'MAX', more: Partial<Column> = {}): Column => ({
  name,
  width,
  ...more,
});
const number = column('A', 80, { always_visible: true });
const wide: Room = { width: 1000, size: 'lg' };
const small: Room = { width: 400, size: 'xs' };
const five = [number, ...['B', 'C', 'D', 'E'].map((name) => column(name, 200))];

/** What one sees: names, range, and the px at both sides. */
const view = (page: FittedPage<object>) => ({
  shown: page.shown.map((entry) => entry.column.name).join(''),
  range: [page.column_start, page.column_end, page.column_length],
  sides: [page.table_offset_left, page.table_offset_right],
});
const widths = ({ shown }: FittedPage<object>) => shown.map(({ calc_width }) => calc_width);

describe('five columns of which four fit', () => {
  const start = fitColumns(five, 0, wide);
  const turn = (page: FittedPage<object>, step: 1 | -1) => {
    const turned = turnColumns(five, page, step, wide);
    return turned ? fitTurned(five, turned, wide) : page;
  };
  const first = { shown: 'ABCD', range: [1, 4, 5], sides: [57, 107] };
  const last = { shown: 'ACDE', range: [2, 5, 5], sides: [107, 57] };

  it('leave room for the button that leads to the fifth', () => {
    expect(view(start)).toEqual(first);
  });

  it('are turned to the last one, and back', () => {
    const right = turn(start, 1);
    expect([view(right), view(turn(right, 1))]).toEqual([last, last]);
    expect([view(turn(right, -1)), view(turn(start, -1))]).toEqual([first, first]);
  });
});

test('a turn goes on until a column appears; one that is too wide has the room there is', () => {
  const columns = [number, ...['B', 'C', 'D'].map((name) => column(name, 90)), column('E', 500)];
  const start = fitColumns(columns, 0, small);
  expect(view(start).shown).toBe('ABCD');
  const turned = fitTurned(columns, turnColumns(columns, start, 1, small), small);
  expect([view(turned).shown, widths(turned)]).toEqual(['ACDE', [40, 45, 45, 250]]);
  const phone = { ...small, width: 200 };
  expect(widths(fitColumns(columns, 4, phone))).toEqual([40, 152]);
});

test('an always visible column in the middle pushes the others right of it', () => {
  const columns = [number, column('B', 200), column('C', 200, { always_visible: true })];
  const fitted = fitColumns([...columns, column('D', 400)], 0, { ...wide, width: 900 });
  expect(view(fitted).shown).toBe('ACD');
  expect(fitted).toMatchObject({ focused_column: 3, show_left_button: true });
});

test('a narrow column is still shown when a wider one between does not fit', () => {
  const columns = [column('A', 60), column('B', 500), column('C', 400), column('D', 300)];
  const fitted = fitColumns(columns, 2, wide);
  expect(view(fitted).shown).toBe('ACD');
  expect(fitted).toMatchObject({ show_left_button: true, show_right_button: false });
});

test('a column that takes the rest keeps clear of the edge while the width changes', () => {
  const columns = [number, column('history', 'MAX')];
  expect(widths(fitColumns(columns, 0, { ...wide, isChanging: true }))).toEqual([80, 699]);
  expect(widths(fitColumns(columns, 0, wide))).toEqual([80, 774]);
});

test('until their texts are measured, columns are narrower on small windows', () => {
  const columns = [number, column('B', 125, { needs: 100 }), column('C', 90)];
  const fitted = fitColumns(columns, 0, small);
  expect(widths(fitted)).toEqual([40, 100, 45]);
  expect(view(fitted)).toEqual({ shown: 'ABC', range: [1, 3, 3], sides: [0, 4] });
  expect(widths(fitColumns([column('A', 65)], 0, { ...small, size: 'sm' }))).toEqual([48.75]);
});

describe('with texts that were measured', () => {
  const cells = (column: string, least: number, whole = least): MeasuredText => ({
    column,
    part: 'cells',
    least,
    whole,
  });
  const texts: MeasuredText[] = [
    { column: 'A', part: 'title', least: 50, whole: 95 },
    ...[cells('A', 34), cells('T', 94, 132), cells('D', 80), cells('F', 18), cells('N', 70, 400)],
  ];
  const tag = column('T', 140, { breaks: 'between_words' });
  const feeder = column('F', 80);
  const at = (columns: readonly Column[], width: number, size: Room['size'] = 'xs') =>
    widths(fitColumns(columns, 0, { width, size, texts })).map(Math.round);

  it('a phone breaks an ear tag only where that brings another column into view', () => {
    expect(at([tag, feeder], 129)).toEqual([99, 22]);
    expect(at([tag, feeder], 300)).toEqual([136, 40]);
    expect(at([tag, feeder], 600, 'sm')).toEqual([136, 60]);
  });

  it('an ear tag stands closer to the next column before it breaks', () => {
    expect(at([tag, feeder], 160)).toEqual([134, 20]);
  });

  it('large text breaks where not even one column would fit beside those that stay', () => {
    const columns = [column('T', 140, { always_visible: true }), column('D', 90)];
    expect(at(columns, 230)).toEqual([136, 84]);
    expect(at(columns, 190)).toEqual([99, 83]);
  });

  it('texts stand closer only where a phone would show hardly any', () => {
    const alike = ['F', 'G', 'H', 'I', 'J'].map((name) => column(name, 30));
    const measured = alike.map(({ name }) => cells(name, 40));
    const on = (width: number) =>
      widths(fitColumns(alike, 0, { width, size: 'xs', texts: measured }));
    expect(on(185)).toEqual([42, 42, 42, 42]);
    expect(on(225)).toEqual([44, 44, 44, 44]);
  });

  it('larger texts stand further apart, and fields have more room', () => {
    const columns = [feeder, column('B', 10, { needs: 30 })];
    const room: Room = { width: 90, size: 'xs', texts };
    expect(widths(fitColumns(columns, 0, { ...room, scale: 1.5 }))).toEqual([34, 45]);
  });

  it('what is left over goes to the widths that columns like to have, then to titles', () => {
    expect(at([number, tag], 348, 'lg')).toEqual([80, 140]);
    expect(at([number, tag], 400, 'lg')).toEqual([95, 140]);
    expect(at([number, tag], 312, 'lg')).toEqual([52, 132]);
  });

  it('a long name breaks, also where it would have room', () => {
    expect(at([column('N', 120, { breaks: 'anywhere' })], 1000, 'lg')).toEqual([120]);
  });
});

test('small windows keep the left side only where rows have a box in it', () => {
  const room: Room = { ...small, size: 'sm', keepsLeft: true };
  expect(view(fitColumns(five, 4, room)).sides).toEqual([102, 4]);
});
