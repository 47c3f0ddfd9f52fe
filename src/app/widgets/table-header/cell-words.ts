/** Writes the values of a table as its farm reads them. */
import { inject } from '@angular/core';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import type { Measures } from '../../core/format/measures';

export interface CellWords {
  label: (key: LabelKey) => string;
  /** With the decimal sign of the farm's language. */
  number: (value: string | number) => string;
  /** Empty for a day that is not known. */
  day: (seconds: unknown) => string;
  /** A value that is in the farm's unit already; empty when it is no number. */
  amount: (value: unknown, measure: keyof Measures) => string;
}

export function injectCellWords(): CellWords {
  const converters = inject(Converters);
  return {
    label: (key) => converters.getLabel(key),
    number: (value) => converters.writeDecimals(value),
    day: (seconds) => String(converters.calcDateTime(Number(seconds), 'shortdate') || ''),
    amount: (value, measure) =>
      typeof value !== 'number' || Number.isNaN(value)
        ? ''
        : `${converters.writeDecimals(value)} ${converters.measures[measure].unit}`,
  };
}
