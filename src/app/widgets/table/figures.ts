/**
 * Figures of a column stand under each other by digit and decimal point, and together in its middle.
 * For that its cells have to know how long the longest one is: that of the greatest value.
 */
import type { Converters } from '../../core/format/converters';
import { isText, textOf, type ListColumn } from '../table-header/columns';

/** In characters; nothing for a column of texts. */
export function figuresOf<Row extends object>(
  column: ListColumn<Row>,
  rows: readonly Row[],
  converters: Converters,
): number | undefined {
  const { figures, filter_type } = column;
  if (figures !== undefined) return figures || undefined;
  if (filter_type !== 'number') return undefined;
  const greatest = greatestOf(column, rows, converters);
  return greatest && String(textOf(greatest, column, converters)).length;
}

/** The row with a column's greatest value, or with its longest text. */
function greatestOf<Row extends object>(
  column: ListColumn<Row>,
  rows: readonly Row[],
  converters: Converters,
): Row | undefined {
  const { sort, filter_type } = column;
  if (!sort) return undefined;
  let [most, greatest]: [number, Row | undefined] = [-Infinity, undefined];
  for (const row of rows) {
    const size = isText(filter_type)
      ? String(textOf(row, column, converters)).length
      : Number(row[sort]);
    if (size > most) [most, greatest] = [size, row];
  }
  return greatest;
}

/** So many rows are looked at for their longest texts, … */
const looks = 300;
/** … and so many of these are measured. */
const few = 3;

/**
 * The longest few texts of a column, each with its row: one has the greatest value, the others stand
 * for all rows. In place of every digit is a 0, as these are all alike wide.
 */
export function longestOf<Row extends object>(
  column: ListColumn<Row>,
  rows: readonly Row[],
  converters: Converters,
): [text: string, row: Row][] {
  const step = Math.ceil(rows.length / looks);
  const some = Array.from({ length: Math.min(looks, rows.length) }, (_, at) => rows[at * step]);
  const texts = new Map<string, Row>();
  for (const row of [...some, greatestOf(column, rows, converters)]) {
    if (row) texts.set(String(textOf(row, column, converters)).replace(/\d/g, '0'), row);
  }
  return [...texts].sort(([a], [b]) => b.length - a.length).slice(0, few);
}
