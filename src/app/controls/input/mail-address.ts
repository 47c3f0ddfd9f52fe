/** The address syntax of RFC 822. Each piece of it may be followed by blanks. */
const blanks = '(?:(?:\\r\\n)?[ \\t])*';
const sign = (mark: string) => mark + blanks;
/** One or more of a piece, with a mark between them. */
const list = (piece: string, mark: string) => `${piece}(?:${sign(mark)}${piece})*`;

const atom = "[!#-'*+\\-/-9=?A-Z^-~]+";
const word = `(?:${atom}|"(?:[^"\\\\\\r\\x80-\\uffff]|\\\\[\\0-\\x7f])*")`;
const domain = list(
  `(?:${atom}|\\[(?:[^\\[\\]\\\\\\r\\x80-\\uffff]|\\\\[\\0-\\x7f])*\\])${blanks}`,
  '\\.',
);
const address = `${list(word + blanks, '\\.')}${sign('@')}${domain}`;
const phrase = `${word}(?:(?:\\r\\n)?[ \\t]${blanks}${word})*${blanks}`;
const route = `${list(sign('@') + domain, ',')}${sign(':')}`;
const mailbox = `(?:${address}|${phrase}${sign('<')}(?:${route})?${address}${sign('>')})`;
const group = `${phrase}${sign(':')}(?:${list(mailbox, ',')})?${sign(';')}`;

const whole = new RegExp(`^${blanks}(?:${mailbox}|${group})$`);

export function isMailAddress(text: string): boolean {
  return whole.test(text);
}
