/** Small tools for texts that users type. */

/** Letters only, for the word that a user types to confirm what cannot be undone. */
export function randomLetters(length: number, letterCase = 'UPPERCASE'): string {
  const first = (letterCase === 'UPPERCASE' ? 'A' : 'a').charCodeAt(0);
  const letter = () => String.fromCharCode(first + Math.floor(Math.random() * 26));
  return Array.from({ length }, letter).join('');
}

/** Takes blanks off the end, but leaves one character. */
export function withoutTrailingBlanks(text: string): string {
  return text.slice(0, 1) + text.slice(1).replace(/ +$/, '');
}
