import type { LabelKey } from '../../../core/format/label-keys';
import type { FigureTable } from '../../../widgets/taxi-work/figure-tables.component';

const parts = [
  ['min', 'Menge_MIN'],
  ['max', 'Menge_MAX'],
  ['avg', 'Menge_AVG'],
] as const;

/** The rows for the least, the greatest and the average of something. */
export const spreadOf = (
  figures: Readonly<Record<string, number | undefined>>,
  name: string,
  label: (key: LabelKey) => string,
  write: (value: number | undefined) => string,
): FigureTable['rows'] =>
  parts.map(([part, key]) => [label(key), write(figures[`${name}_${part}`])] as const);
