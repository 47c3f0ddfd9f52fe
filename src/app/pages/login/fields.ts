import type { CustomPopover } from '../../controls/input/input-field';
import type { Converters } from '../../core/format/converters';

/** The texts of a submitted form by the names of its fields. Phones add a blank to what they suggest. */
export function fieldsOf(event: Event, converters: Converters): Record<string, string> {
  const form = new FormData(event.target as HTMLFormElement);
  return Object.fromEntries(
    Array.from(form, ([name, text]) => [name, converters.checkForWhiteSpace(text as string)]),
  );
}

/** What each field says when the form was submitted, by its name. */
export type Complaints = Readonly<Record<string, CustomPopover>>;

/** Each empty field says that it is needed, and the first takes the focus. Nothing when none is empty. */
export function complain(
  event: Event,
  fields: Record<string, string>,
  converters: Converters,
): Complaints | undefined {
  const [first] = Object.keys(fields).filter((name) => !fields[name]);
  if (!first) return undefined;
  (event.target as HTMLFormElement).querySelector<HTMLElement>(`input[name=${first}]`)?.focus();
  const needed = { text: converters.getLabel('entry_missing'), style: 'error' } as const;
  return Object.fromEntries(
    Object.entries(fields).map(([name, text]) => [name, text ? {} : needed]),
  );
}
