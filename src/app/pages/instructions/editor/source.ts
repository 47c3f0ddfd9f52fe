/** A piece of a text, and whether it is what somebody looks for. */
export interface Piece {
  readonly text: string;
  readonly isFound: boolean;
}

/** Cuts a text at every place where it has these words, in capitals or not. */
export function findIn(text: string, words: string): Piece[] {
  if (!words) return [{ text, isFound: false }];
  const literal = words.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return text
    .split(new RegExp(`(${literal})`, 'gi'))
    .map((piece, at) => ({ text: piece, isFound: at % 2 === 1 }))
    .filter((piece) => piece.text);
}
