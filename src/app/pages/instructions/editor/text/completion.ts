/** What authors have written before, and may want to write again. */
import type {
  SopComponent,
  SopStep,
  SopTextValue,
} from '../../../../areas/instructions/sop-records';
import { SopPartType } from '../../../../areas/instructions/sop-words';

/** What has a title or a text that may have been written before. */
export type Completed = SopStep | SopComponent;

export interface Suggestion {
  readonly part: Completed;
  readonly text: string;
  /** What completes the typed words. */
  readonly rest: string;
}

/** Icons and pictures have nothing that could be typed. */
export function writtenIn(part: Completed): SopTextValue | undefined {
  if (part.type === SopPartType.Icon || part.type === SopPartType.Media) return undefined;
  return 'text' in part ? part.text : part.title;
}

/** Something would be lost if all that is in an earlier one took its place. */
export function hasContent(part: Completed): boolean {
  if (part.type === SopPartType.Step) return Boolean(part.components?.length);
  if (part.type === SopPartType.UserInteraction) return Boolean(part.interactions?.length);
  if (part.type !== SopPartType.Warning || !part.media) return false;
  const { media } = part;
  return Boolean(media.type === SopPartType.Icon ? media.icon : media.remote_filename);
}

/**
 * Parts of the same kind that begin like the typed words. A slip of the pen does no harm: nine tenths of
 * a word's letters are enough, in whatever order.
 */
export function suggestionsFor(
  part: Completed,
  typed: string,
  collection: readonly Completed[],
  textOf: (text?: SopTextValue) => string,
): Suggestion[] {
  if (!typed) return [];
  const beginning = new RegExp(`^${typed.split(/\s+/).map(lettersOf).join('\\s+')}`, 'iu');
  const found = new Map<string, Suggestion>();
  for (const earlier of collection) {
    if (earlier.id === part.id || kindOf(earlier) !== kindOf(part)) continue;
    const text = textOf(writtenIn(earlier));
    const begin = beginning.exec(text)?.[0];
    const content = begin && contentOf(earlier);
    if (content && !found.has(content)) {
      found.set(content, { part: earlier, text, rest: text.slice(begin.length) });
    }
  }
  return [...found.values()];
}

function lettersOf(word: string): string {
  const least = Math.round([...word].length * 0.9);
  return word && `[${word.replace(/[\\\]^-]/g, '\\$&')}]{${least},}`;
}

/** What was written as a text can be a warning, too. */
const kindOf = ({ type }: Completed) => (type === SopPartType.Warning ? SopPartType.Text : type);

const places = new Set(['id', 'type', 'owner_id', 'sop_id', 'index', 'state', 'copy_id']);

/** The same in two manuals is offered once. */
const contentOf = (part: Completed) =>
  JSON.stringify(part, (name, value: unknown) => (places.has(name) ? undefined : value));
