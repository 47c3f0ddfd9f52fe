/** What a slider can stand at: the multiples of its step between two limits. */
export interface Scale {
  readonly min: number;
  readonly max: number;
  /** As text: its decimals are those of every value. */
  readonly step: string;
}

/** A name for a value. Whoever marks what was seen gives also those that were not; others have no mark. */
export interface ValueName {
  readonly text: string;
  readonly visited?: boolean;
}

const pointWidth = 20;

/** Also of a text with its unit. */
export const toNumber = (value: number | string): number =>
  Number(String(value).replace(/[^\d.-]/g, ''));

const decimalsOf = (step: string) => step.split('.')[1]?.length ?? 0;
const written = (value: number, step: string) => Number(value.toFixed(decimalsOf(step)));

/** To the nearest multiple of the step; the middle belongs to the one nearer to zero. */
export function round(value: number, step: string): number {
  const size = toNumber(step);
  const rest = Math.abs(value) % size;
  const magnitude = Math.abs(value) + (rest > size / 2 ? size - rest : -rest);
  return written(Math.sign(value) * magnitude, step);
}

/** Limits between two steps give way to the step inside them. Fine steps keep their limits. */
export function scaleOf({ min, max, step }: Scale): Scale {
  const size = toNumber(step);
  if (size <= 0.25) return { min, max, step };
  // What a computer makes of 1.2 / 0.4 is a little less than 3.
  const little = 1e-9;
  return {
    min: written(Math.ceil(min / size - little) * size, step),
    max: written(Math.floor(max / size + little) * size, step),
    step,
  };
}

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);

/** Where on the line a value is, from 0 to 1. */
export const shareOf = (value: number, { min, max }: Scale): number =>
  max > min ? clamp((value - min) / (max - min), 0, 1) : 0;

/** The value under a finger, so many pixels from the left end of a slider so wide. */
export function valueAt(x: number, width: number, scale: Scale): number {
  const line = width - pointWidth;
  const share = line > 0 ? clamp(x - pointWidth / 2, 0, line) / line : 0;
  const value = round(share * (scale.max - scale.min) + scale.min, scale.step);
  return clamp(value, scale.min, scale.max);
}

export const stepsOf = ({ min, max, step }: Scale): number =>
  Math.round((max - min) / toNumber(step));

/** Each value has a dot where there is room for it. */
export function hasDots(width: number, scale: Scale): boolean {
  return width - pointWidth >= stepsOf(scale) * pointWidth;
}

export const fixLength = (text: string): string =>
  text.length > 40 ? `${text.slice(0, 36)} ...` : text;
