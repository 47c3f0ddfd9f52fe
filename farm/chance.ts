/** Chance that repeats itself: the same seed and names always give the same numbers. */
export type Chance = () => number;

function hash(text: string): number {
  let value = 2166136261;
  for (let at = 0; at < text.length; at++) {
    value = Math.imul(value ^ text.charCodeAt(at), 16777619);
  }
  return value >>> 0;
}

/** Numbers from 0 up to 1, drawn for one purpose, so that one more calf changes no other. */
export function chance(...purpose: (string | number)[]): Chance {
  let state = hash(purpose.join('/'));
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

export const between = (draw: Chance, low: number, high: number) =>
  low + Math.floor(draw() * (high - low + 1));

export const pick = <T>(draw: Chance, choices: readonly T[]): T =>
  choices[Math.floor(draw() * choices.length)] as T;

/** A text of hexadecimal digits: tokens, MACs. */
export const digits = (draw: Chance, length: number) =>
  Array.from({ length }, () => between(draw, 0, 15).toString(16)).join('');
