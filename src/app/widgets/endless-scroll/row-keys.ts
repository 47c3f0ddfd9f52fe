/** Where the keyboard leads in a list of rows. */

interface Place {
  from: number;
  length: number;
  /** Rows that a page key goes. */
  page: number;
}

const steps: Partial<Record<string, (place: Place) => number>> = {
  ArrowDown: ({ from }) => from + 1,
  ArrowUp: ({ from }) => from - 1,
  PageDown: ({ from, page }) => from + page,
  PageUp: ({ from, page }) => from - page,
  Home: () => 0,
  End: ({ length }) => length - 1,
};

/** These keys mean something else in a field. */
const isField = (target: EventTarget | null) =>
  target instanceof Element && target.matches('input:not([type=checkbox]), select, textarea');

/** Index of the row that a key leads to; nothing for a key that moves nothing here. */
export function rowSteps(event: KeyboardEvent, place: Place): number | undefined {
  const { key, target, altKey, ctrlKey, metaKey, defaultPrevented } = event;
  const step = steps[key];
  if (!step || altKey || ctrlKey || metaKey || defaultPrevented || isField(target))
    return undefined;
  return Math.min(Math.max(step(place), 0), place.length - 1);
}
