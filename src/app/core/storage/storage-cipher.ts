/** The additive cipher of the stored login. It works on the 16-bit units of a text. */

/** Enciphers with direction 1 and deciphers with -1. */
export function shiftText(text: string, key: string, direction: 1 | -1): string {
  let shifted = '';
  for (let index = 0; index < text.length; index++) {
    // The first unit is shifted by a blank: no JSON text begins with the result.
    const by = index === 0 ? 32 : key.charCodeAt((index - 1) % key.length);
    shifted += String.fromCharCode(text.charCodeAt(index) + direction * by);
  }
  return shifted;
}
