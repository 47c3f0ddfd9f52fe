// How the bench sums up what it has measured.

export const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** Unmoved by the round in which another program had the processor. */
export const median = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

export const round = (value: number) => Number(value.toPrecision(3));
