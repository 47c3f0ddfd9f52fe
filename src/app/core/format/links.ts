/** Decides which links may leave the app. */

const scheme = /^(https?:\/\/|mailto:)/i;

/** A link without one of these schemes counts as a web address. Nothing for what is no address. */
export function checkedLink(text: string): string | undefined {
  const trimmed = text.trim();
  const url = scheme.test(trimmed) ? trimmed : `https://${trimmed}`;
  return URL.canParse(url) ? url : undefined;
}
