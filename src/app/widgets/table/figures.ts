/**
 * Figures of a column stand under each other by digit and decimal point, and together in its middle.
 * For that its cells have to know how long the longest one is: that of the greatest value.
 */
import type { Converters } from '../../core/format/converters';
import { textOf, type ListColumn } from '../table-header/columns';

/** In characters; nothing for a column of texts. */
export function figuresOf<Row extends object>(
  column: ListColumn<Row>,
  rows: readonly Row[],
  converters: Converters,
): number | undefined {
  const { figures, filter_type, sort } = column;
  if (figures !== undefined) return figures || undefined;
  if (filter_type !== 'number' || !sort) return undefined;
  let [most, greatest]: [number, Row | undefined] = [-Infinity, undefined];
  for (const row of rows) {
    const value = Number(row[sort]);
    if (value > most) [most, greatest] = [value, row];
  }
  return greatest && String(textOf(greatest, column, converters)).length;
}
