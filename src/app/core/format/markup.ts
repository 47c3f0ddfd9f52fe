/** Formatted texts for dialogs, such as a list or a word in bold. */

export interface Markup {
  readonly html: string;
}

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/**
 * markup`<b>${name}</b>`: values are inserted as text, whatever they hold, and other markup as it is.
 */
export function markup(
  [start = '', ...rest]: TemplateStringsArray,
  ...values: (string | number | Markup | readonly Markup[])[]
): Markup {
  const inserted = values.map((value) => {
    if (typeof value !== 'object')
      return String(value).replace(/[&<>"]/g, (sign) => entities[sign] ?? '');
    return [value]
      .flat()
      .map(({ html }) => html)
      .join('');
  });
  return { html: rest.reduce((html, text, index) => html + (inserted[index] ?? '') + text, start) };
}
