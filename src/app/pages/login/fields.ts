import type { Converters } from '../../core/format/converters';

/** The texts of a submitted form by the names of its fields. Phones add a blank to what they suggest. */
export function fieldsOf(event: Event, converters: Converters): Record<string, string> {
  const form = new FormData(event.target as HTMLFormElement);
  return Object.fromEntries(
    Array.from(form, ([name, text]) => [name, converters.checkForWhiteSpace(text as string)]),
  );
}
