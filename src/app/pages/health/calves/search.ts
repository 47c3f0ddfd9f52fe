/** What somebody types above the calves of the health check: a part of a tag, a word, or a pattern. */

/** A bracket without its partner is meant as it stands. */
function withLiteral(text: string, opening: string, closing: string): string {
  const first = text.indexOf(opening);
  const last = text.lastIndexOf(closing);
  const lone = first >= 0 && !text.includes(closing, first) ? first : undefined;
  const other = last >= 0 && !text.slice(0, last).includes(opening) ? last : undefined;
  return text
    .split('')
    .map((sign, at) => (at === lone || at === other ? `\\${sign}` : sign))
    .join('');
}

/** Nothing for a text that is no pattern. The blank in an ear tag may be left out. */
export function searchPattern(text: string): RegExp | undefined {
  const spaced = text.replace(/\s+/g, '\\s*');
  try {
    return new RegExp(withLiteral(withLiteral(spaced, '(', ')'), '[', ']'), 'imsu');
  } catch {
    return undefined;
  }
}
